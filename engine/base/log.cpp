#include "engine/base/log.h"
#include <cstdio>
#include <mutex>

static std::mutex _mutex;
static std::function<void(LogLevel, const std::string&)> _sink;

void log_line(LogLevel level, const std::string& line)
{
    static const char* const NAMES[] = {"trace", "info", "warning", "error"};
    const std::lock_guard lock(_mutex);
    if (_sink)
        _sink(level, line);
    else
        fmt::print(stderr, "{}: {}\n", NAMES[int(level)], line);
}

LogCapture::LogCapture(std::function<void(LogLevel, const std::string&)> sink) : _previous(std::move(sink))
{
    const std::lock_guard lock(_mutex);
    _sink.swap(_previous);
}

LogCapture::~LogCapture()
{
    const std::lock_guard lock(_mutex);
    _sink.swap(_previous);
}
