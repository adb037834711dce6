#pragma once
#include "engine/base/json.h"
#include <functional>
#include <limits>

/// What a call was given, read into a struct. The first thing that is not as it should be refuses the call, with a
/// reason such as "invalid_name"; what is missing keeps the struct's value.
///
///     struct Rename {
///         std::string name;
///         void read(Given& given) { given.text("name", name, 1, 20); }
///     };
class Given {
public:
    explicit Given(const Json& values) : _values(values) { }

    /// Lengths count characters; blanks at both ends make none longer that is too short. Without line breaks, signs
    /// that turn the direction of writing, or other control characters.
    void text(const char* name, std::string& value, int least, int most);
    /// Stays nothing when it is not given.
    void text(const char* name, std::optional<std::string>& value, int least, int most);
    /// The same as a text, but lines may break.
    void lines(const char* name, std::string& value, int least, int most);
    /// The name of a thing: up to 64 letters, digits, "-", "_", "." and ":".
    void id(const char* name, std::string& value);
    void ids(const char* name, std::vector<std::string>& values, int most);
    /// `longest` counts characters.
    void texts(const char* name, std::vector<std::string>& values, int most, int longest);
    template <std::integral T>
    void number(const char* name, T& value, std::type_identity_t<T> least, std::type_identity_t<T> most)
    {
        value = T(_whole(name, value, least, most));
    }
    void flag(const char* name, bool& value);
    /// Stays nothing when it is not given.
    void flag(const char* name, std::optional<bool>& value);
    /// Whatever these two hold is for the call to check.
    void dictionary(const char* name, Json& value);
    void list(const char* name, Json& values, int most);
    /// One of these texts.
    void choice(const char* name, std::string& value, std::initializer_list<std::string_view> choices);

    /// Refuses the call for a reason of its own.
    void refuse(std::string reason);
    /// "" when all is well.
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
