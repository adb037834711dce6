#include "engine/gpu/internal.h"
#include <ctime>
#include <dlfcn.h>
#include <pthread.h>

static thread_local bool _waits = false; // on the thread that draws with the software driver

void gpu::wait_for_locks()
{
    _waits = true;
}

#ifdef __GLIBC__
/// Replaces the C library's function for the whole program, as the dynamic linker finds the program's own first.
extern "C" int pthread_mutex_destroy(pthread_mutex_t* lock) noexcept
{
    static const auto destroy =
        reinterpret_cast<decltype(&pthread_mutex_destroy)>(dlsym(RTLD_NEXT, "pthread_mutex_destroy"));
    if (_waits) {
        timespec limit{};
        clock_gettime(CLOCK_REALTIME, &limit);
        limit.tv_sec++; // so that a thread that destroys its own locked mutex doesn't wait forever
        if (pthread_mutex_timedlock(lock, &limit) == 0)
            pthread_mutex_unlock(lock);
    }
    return destroy(lock);
}
#endif
