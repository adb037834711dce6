#pragma once
#include "game/table/rulebook/content/rulebook_simulator.h"

/// The layout of an example's drawing: the dice, a strip of cells between the viewer's yard and sanctuary, and below
/// the strip the yards and prisons of the other players involved.
class RuleBoardLayout {
public:
    static constexpr float MIN_CELL = 16, MAX_CELL = 52;

    struct Box {
        bool is_prison; ///< else a yard
        int seat;
        Rect rect = {};
    };

    RuleBoardLayout() = default;
    /// Includes the boxes that any frame needs, so that nothing moves from one frame to the next.
    RuleBoardLayout(const RulebookExample& example, const std::vector<RulebookFrame>& frames);
    void fit(float width);

    /// Converts a seat's progress to a cell of the strip, which is counted from the viewer's start; -1 if it isn't
    /// shown.
    int cell_of(int seat, int progress) const;
    Rect cell_rect(int cell) const;
    Rect die_rect(int index) const;
    /// Returns nothing if the pawn isn't shown. Pawns that share a cell are side by side.
    std::optional<Vec2> place_of(const Pawn& pawn, const PawnList& pawns) const;
    static std::string label_of(const Box& box);

    int viewer = 0;
    int strip_from = 0, strip_to = 0;
    bool has_yard = false, has_sanctuary = false;
    std::vector<Box> boxes;

    // Set by `fit`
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
