#pragma once
#include <string_view>

/// The variants that a match can be played in, by the names that messages and set-ups carry.
struct FreestyleVariant {
    static constexpr std::string_view NONE = "";
    static constexpr std::string_view ARSENAL = "arsenal";
    static constexpr std::string_view RUNNER = "runner";

    static constexpr bool is_known(std::string_view id) { return id == ARSENAL || id == RUNNER; }
    /// A race without turns.
    static constexpr bool is_realtime(std::string_view id) { return id == RUNNER; }
};
