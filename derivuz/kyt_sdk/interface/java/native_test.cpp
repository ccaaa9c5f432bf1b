// All that needs a JVM is tested in library/java/.
#include <gtest/gtest.h>
#include <jni.h>

extern "C" {
// JAVA_NATIVE defines these exports without a header. C linkage ignores parameter types, so a
// wrong list here would still link.
jint Java_kytsdk_jni_KytSdk_Init(JNIEnv*, jobject, jobject);
jint Java_yufsdk_jni_YufSdk_SendWlax(JNIEnv*, jobject, jobject);
jint Java_yufsdk_jni_YufVajSdk_LoadAndInit(JNIEnv*, jobject, jobject);
jint Java_yufsdk_YufSdkServerImpl__1_1yuf_1sdk_1server_1deinit(JNIEnv*, jobject);
}

// A null environment must give an error code, not a crash. The code depends on the entry point.
TEST(JavaNatives, RefuseACallWithoutAnEnvironment) {
  EXPECT_EQ(Java_kytsdk_jni_KytSdk_Init(nullptr, nullptr, nullptr), -10001);
  EXPECT_EQ(Java_yufsdk_jni_YufSdk_SendWlax(nullptr, nullptr, nullptr), 2);
  EXPECT_EQ(Java_yufsdk_jni_YufVajSdk_LoadAndInit(nullptr, nullptr, nullptr), -10001);
  EXPECT_EQ(Java_yufsdk_YufSdkServerImpl__1_1yuf_1sdk_1server_1deinit(nullptr, nullptr), 20002);
}
