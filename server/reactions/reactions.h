#pragma once
#include "game/shared/identity/reaction_pace.h"
#include "server/base/back_end.h"
#include "server/matches/match_extra.h"

/// Passes on what players throw, show and have their pawns do, if they own it and don't do it too often. Phrases and
/// emoji belong to the chat of a match.
class Reactions final : public MatchExtra {
public:
    explicit Reactions(BackEnd& back_end) : _back_end(back_end) { }

private:
    void begins(const MatchFacts& match) override { _tables[match.id]; }
    void ended(const MatchFacts& match) override { _tables.erase(match.id); }
    std::optional<std::string> take(MatchAudience& audience, const MatchFacts& match, const std::string& user_id,
        MatchOp op, const Json& data) override;
    void _show_sticker(
        MatchAudience& audience, const MatchFacts::Player& player, ReactionPace& pace, const std::string& id);
    std::string _react(MatchAudience& audience, const MatchFacts& match, const MatchFacts::Player& player,
        ReactionPace& pace, const Json& data);

    BackEnd& _back_end;
    std::unordered_map<std::string, std::map<int, ReactionPace>> _tables; ///< by match, while it is played, and seat
};
