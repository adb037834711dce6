#pragma once
#include "engine/ui/containers.h"
#include "game/connections/online/calls/records.h"

class Avatar;
class Drawn;

/// Three blocks of the toy box, on which the faces of the first three stand.
class Podium : public Row {
public:
    Podium();
    /// With the places that they have among all; nobody stands on what is left over.
    void show_standings(std::span<const LeaderboardRecord> standings);
    /// Stands there instead of a face: what is ranked are no players.
    void put_on(std::size_t place, std::unique_ptr<Control> thing);
    /// In landscape it stands on the stage beside the list, otherwise above the rows.
    void find_place(Control& stage, Control& rows);

private:
    struct Step {
        Avatar* face;
        Drawn* block;
        Control* thing = nullptr;
        std::string rank = {};
    };
    /// For screens with room to spare.
    void _set_large(bool large);
    void _draw_block(Canvas& canvas, int place) const;

    std::array<Step, 3> _steps; ///< by place
    Control& _crown;
    bool _is_large = false;
};
