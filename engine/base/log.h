#pragma once
#include <fmt/format.h>
#include <functional>
#include <string>

/// What the program tells its makers. Warnings carry the class's name and a French message; errors are for broken
/// invariants only; traces appear in debug builds.
enum class LogLevel { TRACE, INFO, WARNING, ERROR };

void log_line(LogLevel level, const std::string& line);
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
/// For what would be told again at every frame.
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

/// Sends every line to `sink` instead of the error stream, as long as the returned guard lives; what is told only once
/// is told to it anew. For tests.
class LogCapture {
public:
    explicit LogCapture(std::function<void(LogLevel, const std::string&)> sink);
    ~LogCapture();

private:
    std::function<void(LogLevel, const std::string&)> _previous;
};
