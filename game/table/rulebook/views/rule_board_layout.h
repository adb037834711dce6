#pragma once
#include "game/table/rulebook/content/rulebook_simulator.h"

/// Where everything stands in the drawing of an example: the dice, a strip of cells as the viewer sees them between his
/// yard and his sanctuary, and below it the yards and prisons of whoever else takes part.
class RuleBoardLayout {
public:
    static constexpr float MIN_CELL = 16, MAX_CELL = 52;

    struct Box {
        bool is_prison; ///< else a yard
        int seat;
        Rect rect = {};
    };

    RuleBoardLayout() = default;
    /// The boxes are those that any of the frames needs, so that nothing moves from one to the next.
    RuleBoardLayout(const RulebookExample& example, const std::vector<RulebookFrame>& frames);
    void fit(float width);

    /// Of the strip, counted by the viewer's steps, for a seat's pawn that has gone that far; -1 when it is not shown.
    int cell_of(int seat, int progress) const;
    Rect cell_rect(int cell) const;
    Rect die_rect(int index) const;
    /// Nothing for a pawn that is not shown. Those who share a cell stand beside one another.
    std::optional<Vec2> place_of(const Pawn& pawn, const PawnList& pawns) const;
    static std::string label_of(const Box& box);

    int viewer = 0;
    int strip_from = 0, strip_to = 0;
    bool has_yard = false, has_sanctuary = false;
    std::vector<Box> boxes;

    // For the width that it was fitted to last
    float cell = 0;
    float letters = 0; ///< size of the small texts
    float height = 0;
    Rect yard, sanctuary;

private:
    void _add_box(bool is_prison, int seat);
    void _place_boxes(float top);

    float _die = 0;
    float _left = 0;
    Vec2 _strip{0}; ///< upper left corner of the first cell
};
