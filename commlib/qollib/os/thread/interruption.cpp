#include "commlib/qollib/os/thread/interruption.h"

#include <utility>

namespace QOL_OS {
namespace {

thread_local const std::atomic<bool>* threads_flag = nullptr;

}  // namespace

InterruptibleScope::InterruptibleScope(const std::atomic<bool>& flag)
    : outer_flag_(std::exchange(threads_flag, &flag)) {}

InterruptibleScope::~InterruptibleScope() { threads_flag = outer_flag_; }

bool is_interruptible() { return threads_flag != nullptr; }

bool interrupted() { return threads_flag && *threads_flag; }

}  // namespace QOL_OS
