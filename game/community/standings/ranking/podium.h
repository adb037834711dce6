#pragma once
#include "engine/ui/containers.h"
#include "game/connections/online/calls/records.h"

class Avatar;
class Drawn;

/// Three toy blocks with the pictures of the first three players.
class Podium : public Row {
public:
    Podium();
    /// Shows players with their rank in the whole list. If there are fewer than three, the other blocks are empty.
    void show_standings(std::span<const LeaderboardRecord> standings);
    /// Puts a control on a block instead of a player's picture, for rankings of something else. `place` 0 is the
    /// winner's.
    void put_on(std::size_t place, std::unique_ptr<Control> content);
    /// Moves the podium to the stage beside the list in landscape, or above the rows in portrait.
    void find_place(Control& stage, Control& rows);

private:
    struct Step {
        Avatar* face;
        Drawn* block;
        Control* content = nullptr;
        std::string rank = {};
    };
    /// For screens with enough room.
    void _set_large(bool large);
    void _draw_block(Canvas& canvas, int place) const;

    std::array<Step, 3> _steps; ///< by place
    Control& _crown;
    bool _is_large = false;
};
