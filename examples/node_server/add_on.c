// The add-on through which Node.js calls the library. It needs no header of Node's;
// node_server.js says how it is built.
#include <kyt_sdk/host_languages.h>
#include <stddef.h>

// The part of Node-API that we use. It is the same in every version. Each function returns 0 for
// success.
typedef struct Env* Env;
typedef struct Value* Value;
typedef struct Call* Call;
typedef Value (*Function)(Env, Call);
int napi_create_function(Env, const char* name, size_t length, Function, void* data, Value* result);
int napi_set_named_property(Env, Value object, const char* name, Value value);
int napi_get_cb_info(Env, Call, size_t* count, Value* arguments, Value* self, void** data);
int napi_get_value_uint32(Env, Value, uint32_t* result);
int napi_get_value_string_utf8(Env, Value, char* text, size_t capacity, size_t* length);
int napi_create_int32(Env, int32_t number, Value* result);

static Value number(Env env, int32_t given) {
  Value result = NULL;
  napi_create_int32(env, given, &result);
  return result;
}

// Returns -1 if the arguments aren't a number and a text.
static Value start(Env env, Call call, int32_t (*init)(uint32_t, const char*)) {
  Value arguments[2];
  size_t count = 2;
  uint32_t game_id;
  char folder[4096];
  if (napi_get_cb_info(env, call, &count, arguments, NULL, NULL) != 0 ||
      napi_get_value_uint32(env, arguments[0], &game_id) != 0 ||
      napi_get_value_string_utf8(env, arguments[1], folder, sizeof(folder), NULL) != 0)
    return number(env, -1);
  return number(env, init(game_id, folder));
}

static Value init(Env env, Call call) { return start(env, call, js_yufsdk_vaj_init); }
static Value init_asia(Env env, Call call) { return start(env, call, js_yufsdk_vaj_init_asia); }

static Value unload(Env env, Call call) {
  (void)call;
  return number(env, js_yufsdk_vaj_unload());
}

static void offer(Env env, Value exports, const char* name, Function function) {
  Value value;
  if (napi_create_function(env, NULL, 0, function, NULL, &value) == 0)
    napi_set_named_property(env, exports, name, value);
}

__attribute__((visibility("default"))) Value napi_register_module_v1(Env env, Value exports) {
  offer(env, exports, "init", init);
  offer(env, exports, "initAsia", init_asia);
  offer(env, exports, "unload", unload);
  return exports;
}
