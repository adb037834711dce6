#pragma once
#include <csignal>
#include <sys/resource.h>

/// The system grants less than usual: the size of a file, or how many may be open.
class Shortage {
public:
    Shortage(decltype(RLIMIT_FSIZE) what, rlim_t most) : _what(what)
    {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(what, &_former);
        const rlimit small{most, _former.rlim_max};
        setrlimit(what, &small);
    }
    ~Shortage() { setrlimit(_what, &_former); }

private:
    const decltype(RLIMIT_FSIZE) _what;
    rlimit _former{};
};
