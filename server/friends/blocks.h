#pragma once
#include "server/friends/friends.h"
#include "server/matches/match_extra.h"

/// Keeps players apart if one has blocked the other: a private room is hidden from those whom its host has blocked, and
/// a quick match doesn't seat both. Opponents in a tournament still meet: nobody can get rid of theirs by blocking
/// them.
class Blocks final : public MatchExtra {
public:
    explicit Blocks(BackEnd& back_end) : _friends(back_end.part<Friends>()) { }

    std::string why_not(const MatchFacts& match, const std::string& user_id) override
    {
        const auto is_apart = [&](const MatchFacts::Player& player) {
            return !player.is_computer && _friends.is_blocked(player.user_id, user_id);
        };
        const bool is_hidden = match.mode == "private"
            ? _friends.relation(match.host_id, user_id) == Friends::BLOCKED
            : match.mode == "quick" && !match.is_arranged && std::ranges::any_of(match.players, is_apart);
        return is_hidden ? "match_not_found" : "";
    }

private:
    const Friends& _friends;
};
