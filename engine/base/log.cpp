#include "engine/base/log.h"
#include <cstdio>
#include <mutex>
#include <set>

static std::mutex _mutex;
static std::function<void(LogLevel, const std::string&)> _sink;
static std::set<std::string> _told_once;

void log_line(LogLevel level, const std::string& line)
{
    static const char* const NAMES[] = {"trace", "info", "warning", "error"};
    const std::lock_guard lock(_mutex);
    if (_sink)
        _sink(level, line);
    else // whoever started the program may have closed it, or its disk is full: fmt::print would throw
        std::fputs(fmt::format("{}: {}\n", NAMES[int(level)], line).c_str(), stderr);
}

void log_line_once(LogLevel level, const std::string& line)
{
    {
        const std::lock_guard lock(_mutex);
        if (!_told_once.insert(line).second)
            return;
    }
    log_line(level, line);
}

LogCapture::LogCapture(std::function<void(LogLevel, const std::string&)> sink) : _previous(std::move(sink))
{
    const std::lock_guard lock(_mutex);
    _sink.swap(_previous);
    _told_once.clear();
}

LogCapture::~LogCapture()
{
    const std::lock_guard lock(_mutex);
    _sink.swap(_previous);
}
