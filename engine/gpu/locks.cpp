#include "engine/gpu/internal.h"
#include <ctime>
#include <dlfcn.h>
#include <pthread.h>

static thread_local bool _waits = false;

void gpu::wait_for_locks()
{
    _waits = true;
}

#ifdef __GLIBC__
/// Libraries find this function before that of the C library.
extern "C" int pthread_mutex_destroy(pthread_mutex_t* lock) noexcept
{
    static const auto destroy =
        reinterpret_cast<decltype(&pthread_mutex_destroy)>(dlsym(RTLD_NEXT, "pthread_mutex_destroy"));
    if (_waits) {
        timespec limit{};
        clock_gettime(CLOCK_REALTIME, &limit);
        limit.tv_sec++; // else whoever destroys one that he holds himself would wait for ever
        if (pthread_mutex_timedlock(lock, &limit) == 0)
            pthread_mutex_unlock(lock);
    }
    return destroy(lock);
}
#endif
