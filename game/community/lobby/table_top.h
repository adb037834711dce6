#pragma once
#include "engine/ui/containers.h"
#include "game/community/lobby/lobby_seat_tag.h"

/// Shows the table of a room with its seats: first the players who are there, then those who have been invited.
class TableTop : public Margin {
public:
    TableTop();
    void seat(const std::vector<LobbySeatTag::Occupant>& occupants, const std::vector<std::string>& invited, int places,
        bool can_invite);
    /// Has to be called again after `seat`.
    void lay_out(int columns, float pawn_height);
    /// Makes the player's pawn move briefly.
    void wake(const std::string& user_id);

    Signal<std::string> occupant_tapped;
    Signal<> invite_tapped;

protected:
    void arrange() override;
    void draw(Canvas& canvas) override;

private:
    Grid& _seats;
    std::vector<LobbySeatTag*> _tags;
    float _pawn_height = 0; ///< the minimum
};
