#pragma once
#include <fmt/format.h>
#include <functional>
#include <string>

/// The severity of a log line. Warnings consist of the class's name and a message, which is French, or English where
/// the server logs it, too. Errors are only for broken invariants. Traces only appear in debug builds.
enum class LogLevel { TRACE, INFO, WARNING, ERROR };

void log_line(LogLevel level, const std::string& line);
/// Ignores lines that were already logged this way.
void log_line_once(LogLevel level, const std::string& line);

template <class... Arguments> void log_info(fmt::format_string<Arguments...> form, Arguments&&... arguments)
{
    log_line(LogLevel::INFO, fmt::format(form, std::forward<Arguments>(arguments)...));
}
template <class... Arguments> void log_warning(fmt::format_string<Arguments...> form, Arguments&&... arguments)
{
    log_line(LogLevel::WARNING, fmt::format(form, std::forward<Arguments>(arguments)...));
}
template <class... Arguments> void log_error(fmt::format_string<Arguments...> form, Arguments&&... arguments)
{
    log_line(LogLevel::ERROR, fmt::format(form, std::forward<Arguments>(arguments)...));
}
/// For errors that would otherwise be logged in every frame.
template <class... Arguments> void log_error_once(fmt::format_string<Arguments...> form, Arguments&&... arguments)
{
    log_line_once(LogLevel::ERROR, fmt::format(form, std::forward<Arguments>(arguments)...));
}
template <class... Arguments>
void log_trace([[maybe_unused]] fmt::format_string<Arguments...> form, [[maybe_unused]] Arguments&&... arguments)
{
#ifndef NDEBUG
    log_line(LogLevel::TRACE, fmt::format(form, std::forward<Arguments>(arguments)...));
#endif
}

/// Sends all log lines to `sink` instead of the error stream while this object lives. Lines that are logged only once
/// are logged once more. For tests.
class LogCapture {
public:
    explicit LogCapture(std::function<void(LogLevel, const std::string&)> sink);
    ~LogCapture();

private:
    std::function<void(LogLevel, const std::string&)> _previous;
};
