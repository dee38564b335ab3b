// Replaces the function of the runtime with which the compiler registers the destructors of static
// objects. This one registers nothing, so that no static object of the plug-in is destroyed when
// the process exits: the plug-in is never unloaded, and a worker that was left behind uses its
// objects to the end.
//
// Don't include <iostream> in the plug-in. It counts its users, and flushes the host's std::cout
// when the last of them is destroyed. The plug-in's would never be, and the host's last words would
// be lost.
extern "C" int __cxa_atexit(void (*)(void*), void*, void*) {
  return 0;
}
