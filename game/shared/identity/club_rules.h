#pragma once
#include <string_view>

/// The constants and limits of clubs.
struct ClubRules {
    static constexpr char ROLE_OWNER[] = "OWNER", ROLE_ADMIN[] = "ADMIN", ROLE_MEMBER[] = "MEMBER";
    static constexpr char MODE_OPEN[] = "open", MODE_REQUEST[] = "request", MODE_CLOSED[] = "closed";

    // In characters
    static constexpr int TAG_MIN = 3, TAG_MAX = 4;
    static constexpr int SHORTEST_NAME = 3, LONGEST_NAME = 24; ///< not NAME_MAX, which is a macro of the system
    static constexpr int MOTTO_MAX = 60, ANNOUNCEMENT_MAX = 140;
    static constexpr int MAX_MESSAGE_LENGTH = 500;

    static constexpr int MAX_MEMBERS = 30, MAX_LIEUTENANTS = 3;

    /// A member who has played this many counted matches in a week is active.
    static constexpr int ACTIVE_MIN_MATCHES = 5;
    static constexpr char CHIEF_TIER[] = "chief"; ///< the id of the owner's reward, next to the chests

    // Recruiting new members
    static constexpr int RECRUIT_GAMES_NEEDED = 10, RECRUIT_OPPONENTS_NEEDED = 5, RECRUITER_WEEKLY_CAP = 10;
    /// The code that each member gives to friends. It has no characters that look alike.
    static constexpr std::string_view REF_ALPHABET = "23456789ABCDEFGHJKMNPQRSTUVWXYZ";
    static constexpr std::size_t REF_LENGTH = 5;

    /// True for 3 or 4 capitals and digits, at least two of them letters.
    static bool is_valid_tag(std::string_view tag);
};
