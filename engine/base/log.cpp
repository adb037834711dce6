/*
 * Writes log lines to the error stream or to a sink that a capture has installed. One mutex guards
 * the sink and the set of lines already logged once.
 */
#include "engine/base/log.h"
#include <cstdio>
#include <mutex>
#include <set>

static std::mutex _mutex;
static std::function<void(LogLevel, const std::string&)> _sink;
static std::set<std::string> _logged_once;

void log_line(LogLevel level, const std::string& line)
{
    static const char* const NAMES[] = {"trace", "info", "warning", "error"};
    // The sink runs while the lock is held, so it must not log anything itself.
    const std::lock_guard lock(_mutex);
    if (_sink)
        _sink(level, line);
    else // fmt::print would throw if the stream is closed or its disk is full
        std::fputs(fmt::format("{}: {}\n", NAMES[int(level)], line).c_str(), stderr);
}

void log_line_once(LogLevel level, const std::string& line)
{
    {
        // The inner block releases the mutex before `log_line` locks it again; it isn't recursive.
        const std::lock_guard lock(_mutex);
        if (!_logged_once.insert(line).second)
            return;
    }
    log_line(level, line);
}

LogCapture::LogCapture(std::function<void(LogLevel, const std::string&)> sink) : _previous(std::move(sink))
{
    const std::lock_guard lock(_mutex);
    // `_previous` now holds the former sink for the destructor, so nested captures must end in
    // reverse order.
    _sink.swap(_previous);
    _logged_once.clear();
}

LogCapture::~LogCapture()
{
    const std::lock_guard lock(_mutex);
    _sink.swap(_previous);
}
