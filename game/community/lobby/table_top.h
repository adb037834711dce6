#pragma once
#include "engine/ui/containers.h"
#include "game/community/lobby/lobby_seat_tag.h"

/// The table round which the players of a room sit: first those who are here, then those who were invited.
class TableTop : public Margin {
public:
    TableTop();
    void seat(const std::vector<LobbySeatTag::Occupant>& occupants, const std::vector<std::string>& invited, int places,
        bool can_invite);
    /// To be called again once other seats were shown.
    void lay_out(int columns, float pawn_height);
    /// His pawn stirs.
    void wake(const std::string& user_id);

    Signal<std::string> occupant_tapped;
    Signal<> invite_tapped;

protected:
    void arrange() override;
    void draw(Canvas& canvas) override;

private:
    Grid& _seats;
    std::vector<LobbySeatTag*> _tags;
    float _pawn_height = 0; ///< at least
};
