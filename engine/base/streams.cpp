#include "engine/base/streams.h"
#include <fcntl.h>
#include <unistd.h>

void keep_streams_open()
{
    while (true) { // a new file gets the lowest free number
        const int file = ::open("/dev/null", O_RDWR);
        if (file < 0 || file > 2) {
            ::close(file);
            return;
        }
    }
}
