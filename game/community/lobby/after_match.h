#pragma once
#include "engine/scene/node.h"
#include "game/table/victory/match_company.h"

/// A service for the end of an online match: the player can play again with the same players or with others, or go
/// home.
class AfterMatch final : public Node, public MatchCompany, public OpponentFriends {
public:
    std::vector<MatchOpponent> opponents() const override { return _opponents; }
    std::vector<MatchOpponent> rematch_candidates() const override;
    void offer_rematch() override;
    void play_again() override;
    void leave_match() override;

    std::string why_not(const std::string& user_id) const override;
    Task<bool> add(std::string user_id) override;

private:
    void ready() override;
    void _remember();
    void _forget();

    /// The opponents of the last match, with and without computer players. They are kept when the player leaves the
    /// match for a rematch, since the new room may be full or gone.
    std::vector<MatchOpponent> _opponents, _human_opponents;
    std::string _room_code; ///< the code of the private room in which the match was played, or ""
};
