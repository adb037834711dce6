#pragma once
#include "engine/scene/node.h"
#include "game/ludo/match/match_people.h"

/// The names of an online match's players, as the back end knows them.
class SeatNames : public Node, public MatchPeople {
public:
    std::string display_name(int seat) const override;
    std::string user_id(int seat) const override;
    std::string club_tag(int seat) const override;
    std::string name_of_user(const std::string& user_id) const override;
    void open_card(int) override { }
    bool has_cards() const override { return false; }

private:
    void ready() override;
};
