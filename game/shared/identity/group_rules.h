/*
 * Holds compile-time limits and text constants only, with no state or functions.
 */
#pragma once
#include <array>
#include <string_view>

/// The constants and limits of groups.
struct GroupRules {
    static constexpr char ROLE_OWNER[] = "OWNER", ROLE_ADMIN[] = "ADMIN", ROLE_MEMBER[] = "MEMBER";

    // In characters
    static constexpr int MIN_GROUP_NAME_LENGTH = 2, MAX_GROUP_NAME_LENGTH = 30;
    static constexpr int MAX_MESSAGE_LENGTH = 500;
    static constexpr int MAX_GROUP_MEMBERS = 20; ///< including the owner
    static constexpr int MAX_GROUPS_PER_USER = 10;

    static constexpr std::array<std::string_view, 10> AVATAR_PRESETS{
        "🎮", "🎲", "🔥", "🏆", "⭐", "👑", "🚀", "🎯", "🍀", "💎"};
    // Repeats the first entry of AVATAR_PRESETS as a separate literal, so the two have to be
    // changed together.
    static constexpr char DEFAULT_AVATAR[] = "🎮";
};
