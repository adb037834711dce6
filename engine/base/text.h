#pragma once
#include <concepts>
#include <initializer_list>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// Texts are UTF-8. Lengths and positions count characters, not bytes.

int text_length(std::string_view text);
/// Returns `count` characters from position `from` on, or all that follow if `count` is negative.
std::string text_part(std::string_view text, int from, int count = -1);
std::string upper(std::string_view text);
std::string lower(std::string_view text);
/// The first letter in upper case, the rest as it is.
std::string capitalized(std::string_view text);
/// Removes white space and control characters at both ends.
std::string trimmed(std::string_view text);
/// Removes bytes that aren't valid UTF-8.
std::string readable(std::string_view text);
/// Removes case, accents and ligatures, for searching: "Éloïse" becomes "eloise", "Cœur" becomes "coeur".
std::string folded(std::string_view text);
std::string replaced(std::string_view text, std::string_view what, std::string_view with);
std::vector<std::string> split(std::string_view text, std::string_view separator);

/// A value to insert into a pattern.
class TextArgument {
public:
    template <std::integral T> TextArgument(T number) : _value(std::int64_t(number)) { }
    template <std::floating_point T> TextArgument(T number) : _value(double(number)) { }
    template <std::convertible_to<std::string_view> T> TextArgument(const T& text) : _value(std::string_view(text)) { }

    const std::variant<std::int64_t, double, std::string_view>& value() const { return _value; }

private:
    std::variant<std::int64_t, double, std::string_view> _value;
};

namespace detail {
std::string fill(std::string_view pattern, std::initializer_list<TextArgument> arguments);
}

/// Replaces "%s", "%d" and "%f" by the arguments in order, with widths and signs as in "%02d", "%+d", "%-11s", "%.1f";
/// "%%" becomes "%".
///
/// Anything else stays as it is, and so does a placeholder without an argument. Arguments of the wrong type are
/// converted. Inserted texts are never read as a pattern. A French "de" before a vowel becomes "d'".
template <class... Arguments> std::string filled(std::string_view pattern, const Arguments&... arguments)
{
    return detail::fill(pattern, {TextArgument(arguments)...});
}
