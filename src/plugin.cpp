// Nothing in the plug-in is destroyed when the process exits: it is never unloaded, and a worker
// that was left behind uses it to the end. The compiler registers the destructors of static objects
// with this function of the runtime. Within the plug-in this one takes its place, and forgets them.
//
// So <iostream> stays out of the plug-in: it counts its users, and the host's std::cout loses its
// last words when one of them isn't destroyed.
extern "C" int __cxa_atexit(void (*)(void*), void*, void*) {
  return 0;
}
