#pragma once
#include <string_view>

/// What clubs go by.
struct ClubRules {
    static constexpr char ROLE_OWNER[] = "OWNER", ROLE_ADMIN[] = "ADMIN", ROLE_MEMBER[] = "MEMBER";
    static constexpr char MODE_OPEN[] = "open", MODE_REQUEST[] = "request", MODE_CLOSED[] = "closed";

    // In characters
    static constexpr int TAG_MIN = 3, TAG_MAX = 4;
    static constexpr int SHORTEST_NAME = 3, LONGEST_NAME = 24; ///< the system has a macro NAME_MAX
    static constexpr int MOTTO_MAX = 60, ANNOUNCEMENT_MAX = 140;
    static constexpr int MAX_MESSAGE_LENGTH = 500;

    static constexpr int MAX_MEMBERS = 30, MAX_LIEUTENANTS = 3;

    /// This many counted matches in a week make a member active.
    static constexpr int ACTIVE_MIN_MATCHES = 5;
    static constexpr char CHIEF_TIER[] = "chief"; ///< what the owner has beside the chests

    // Bringing somebody new
    static constexpr int RECRUIT_GAMES_NEEDED = 10, RECRUIT_OPPONENTS_NEEDED = 5, RECRUITER_WEEKLY_CAP = 10;
    /// Of the code that each member gives his friends: without signs that look alike.
    static constexpr std::string_view REF_ALPHABET = "23456789ABCDEFGHJKMNPQRSTUVWXYZ";
    static constexpr std::size_t REF_LENGTH = 5;

    /// Capitals and digits, at least two of them letters.
    static bool is_valid_tag(std::string_view tag);
};
