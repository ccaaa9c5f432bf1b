#include "commlib/qollib/thread/thread_own.h"

#include <new>
#include <utility>

#include "commlib/qollib/os/thread/thread_key.h"

namespace QOL_LIB {
namespace {

// A destructor may call thread_own() again. The new object then starts another list, and the system
// calls this function once more for that list.
void delete_belongings(void* newest) {
  auto* belonging = static_cast<ThreadsBelonging*>(newest);
  while (belonging) delete std::exchange(belonging, belonging->older);
}

QOL_OS::ThreadKey make_key() {
  QOL_OS::ThreadKey key;
  if (QOL_OS::pthread_key_create(&key, delete_belongings) != 0) throw std::bad_alloc();
  return key;
}

}  // namespace

void keep_until_thread_ends(std::unique_ptr<ThreadsBelonging> belonging) {
  static const QOL_OS::ThreadKey key = make_key();  // after a failure the next call tries again
  belonging->older = static_cast<ThreadsBelonging*>(QOL_OS::pthread_getspecific(key));
  if (QOL_OS::pthread_setspecific(key, belonging.get()) != 0) throw std::bad_alloc();
  belonging.release();
}

}  // namespace QOL_LIB
