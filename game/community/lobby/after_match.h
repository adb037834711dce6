#pragma once
#include "engine/scene/node.h"
#include "game/table/victory/match_company.h"

/// Leads on from an online match that is over: to its players once more, to others, or home. A service.
class AfterMatch final : public Node, public MatchCompany, public OpponentFriends {
public:
    std::vector<MatchOpponent> opponents() const override { return _met; }
    std::vector<MatchOpponent> rematch_candidates() const override;
    void offer_rematch() override;
    void play_again() override;
    void leave_match() override;

    bool can_add(const std::string& user_id) const override;
    Task<bool> add(std::string user_id) override;

private:
    void ready() override;
    void _remember();
    void _forget();

    /// Also known when the match is left, for a room that was full or gone.
    std::vector<MatchOpponent> _met, _people_met;
    std::string _room_code; ///< of the private room where it was played
};
