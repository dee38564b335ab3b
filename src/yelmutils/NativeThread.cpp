#include "yelmutils/NativeThread.h"

#include <memory>

#include "platform/Threads.h"

namespace YELMUtils {
namespace {

struct NativeThreadData {
  void (*threadProc)(void*);
  void* threadArg;
};

void* threadProcHandlerMac(void* data) {
  const std::unique_ptr<NativeThreadData> thread(static_cast<NativeThreadData*>(data));
  thread->threadProc(thread->threadArg);
  return nullptr;
}

}  // namespace

bool NativeThread::createNativeThread(void (*proc)(void*), void* arg, pthread_t* outHandle) {
  if (proc == nullptr) return false;
  auto data = std::make_unique<NativeThreadData>(proc, arg);
  pthread_t handle;
  if (platform::startThread(&handle, threadProcHandlerMac, data.get()) != 0) return false;
  data.release();  // the thread deletes it
  threadHandle = handle;
  if (outHandle != nullptr) *outHandle = handle;
  return true;
}

bool NativeThread::waitForFinish(int* outError, bool cancel) {
  if (threadHandle == 0) return false;
  if (cancel && ::pthread_cancel(threadHandle) == 0) {
    threadHandle = 0;
    return true;
  }
  const int error = platform::joinThread(threadHandle);
  if (error == 0) threadHandle = 0;
  if (outError != nullptr) *outError = error;
  return error == 0;
}

}  // namespace YELMUtils
