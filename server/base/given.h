#pragma once
#include "engine/base/json.h"
#include <functional>
#include <limits>

/// The values that were given to a call, read into a struct. The first invalid value refuses the call, with a reason
/// such as "invalid_name"; a missing one leaves the struct's value as it is.
///
///     struct Rename {
///         std::string name;
///         void read(Given& given) { given.text("name", name, 1, 20); }
///     };
class Given {
public:
    explicit Given(const Json& values) : _values(values) { }

    /// `least` and `most` count characters; spaces at both ends don't count towards `least`. Line breaks, characters
    /// that change the direction of writing and other control characters are refused.
    void text(const char* name, std::string& value, int least, int most);
    /// Stays empty if it is not given.
    void text(const char* name, std::optional<std::string>& value, int least, int most);
    /// Like `text`, but line breaks and tabs are allowed.
    void lines(const char* name, std::string& value, int least, int most);
    /// An identifier: up to 64 letters, digits, "-", "_", "." and ":".
    void id(const char* name, std::string& value);
    /// Keeps each id once: a call does as much for a repeated one as for any other.
    void ids(const char* name, std::vector<std::string>& values, int most);
    /// `longest` counts characters.
    void texts(const char* name, std::vector<std::string>& values, int most, int longest);
    template <std::integral T>
    void number(const char* name, T& value, std::type_identity_t<T> least, std::type_identity_t<T> most)
    {
        value = T(_whole(name, value, least, most));
    }
    void flag(const char* name, bool& value);
    /// Stays empty if it is not given.
    void flag(const char* name, std::optional<bool>& value);
    /// The call has to check the contents of these two itself.
    void dictionary(const char* name, Json& value);
    void list(const char* name, Json& values, int most);
    /// Must be one of `choices`.
    void choice(const char* name, std::string& value, std::initializer_list<std::string_view> choices);

    /// Refuses the call for another reason.
    void refuse(std::string reason);
    /// Empty if all values are valid.
    const std::string& refusal() const { return _refusal; }

private:
    const Json* _find(const char* name, bool (Json::*is_right)() const noexcept);
    void _list(const char* name, std::vector<std::string>& values, int most,
        const std::function<bool(const std::string&)>& is_right);
    std::int64_t _whole(const char* name, std::int64_t value, std::int64_t least, std::int64_t most);
    void _text(const char* name, std::string& value, int least, int most, std::string_view allowed);

    const Json& _values;
    std::string _refusal;
};
