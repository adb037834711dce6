#pragma once
#include "game/ludo/rules/board_config.h"
#include "game/table/arsenal/hud/item_glyph.h"
#include "game/table/arsenal/hud/veil.h"

class Camera;
class PawnController;

/// Shows where an item can be used: everything else is dimmed, the targets light up one after the other, and the one
/// that the player aims at is highlighted. Also finds what is at a point of the screen.
class ArsenalTargetOverlay : public Control {
public:
    enum Kind { CELL, PAWN };
    /// A cell where a pawn would arrive.
    struct Landing {
        int ring_index = -1;
        std::string label; ///< shown above the cell
        bool capture = false; ///< the pawn would capture another there
    };

    ArsenalTargetOverlay();
    /// Must be set before the first use.
    Weak<PawnController> pawns;

    /// `targets` are ring cells or pawn ids. `hot` are the best cells among them. `lit_pawns` aren't dimmed either.
    void begin(
        Kind kind, std::vector<int> targets, Color accent, std::vector<int> hot = {}, std::vector<int> lit_pawns = {});
    void clear();
    bool is_active() const { return _is_active; }

    /// Highlights what the player aims at; nothing if it isn't a target.
    void set_snap(int target);
    int snapped() const { return _snap; }
    /// Marks a cell where the item can't go; -1 for none.
    void set_bad_cell(int ring_index);
    /// Shows the ring cells that a pawn would pass, and those where it could arrive.
    void set_preview(std::vector<int> path, std::vector<Landing> landings);
    void clear_preview() { set_preview({}, {}); }
    /// Shows the item's icon above the highlighted target.
    void set_ghost(ItemId item);
    /// Call with true if the board shows a 3D preview on the highlighted target.
    void set_ghost_3d(bool on);
    /// Marks a cell that is already chosen; -1 for none.
    void set_anchor_cell(int ring_index, ItemId item = ItemId::NONE);
    int anchor_cell() const { return _anchor; }
    /// Marks pawns that can't move because they are frozen.
    void set_frozen(std::vector<int> pawn_ids);
    /// Sets the panels that aren't dimmed: the dice, the bag.
    void set_bright(std::vector<Rect> places);

    // Points on the screen
    /// Returns the target at or near a point, or -1. `factor` scales how far beside a target a point still counts.
    int nearest_target(Vec2 point, float factor = 1) const;
    /// Returns the ring cell at a point, or -1.
    int cell_at(Vec2 point);
    /// Infinitely far away if the target isn't visible.
    Vec2 target_center(int target) const;
    /// About the width of a cell at the target; 0 if the target isn't visible.
    float target_extent(int target) const;

private:
    struct SeenPawn {
        int id = -1;
        Vec2 foot{0}, head{0};
        std::vector<Vec2> ring; ///< a circle on the ground
        bool operator==(const SeenPawn&) const = default;
        float extent() const;
    };

    void ready() override;
    void process(double seconds) override;
    void _follow_board();
    void _changed();
    const Camera* _eye() const;
    /// These return true if any position has changed.
    bool _project_cells();
    bool _project_pawns();
    const SeenPawn* _pawn(int id) const;
    void _place_parts();
    void _raise_above_others(std::size_t label);
    void _light();

    // target_marks.cpp
    void _draw_marks(Canvas& canvas) const;
    float _appearance(std::size_t rank) const;
    bool _is_behind_pawn(const Quad& cell) const;
    void _draw_target_cell(Canvas& canvas, int cell, float appearance) const;
    void _draw_target_pawn(Canvas& canvas, const SeenPawn& pawn, float appearance) const;
    void _draw_anchor(Canvas& canvas) const;
    void _draw_bad_cell(Canvas& canvas) const;
    void _draw_snapped_cell(Canvas& canvas) const;
    float _wave(float speed, float phase = 0) const;

    bool _is_active = false;
    Kind _kind = CELL;
    std::vector<int> _targets, _hot, _lit_pawns, _frozen, _path;
    std::vector<Landing> _landings;
    std::vector<Rect> _bright;
    Color _accent;
    int _snap = -1, _bad = -1, _anchor = -1;
    double _clock = 0, _snapped_at = 0, _changed_at = 0;

    std::array<std::optional<Quad>, BoardConfig::RING_SIZE> _cells;
    std::vector<SeenPawn> _pawns;

    Veil& _veil;
    Control& _marks;
    ItemGlyph& _ghost;
    ItemGlyph& _anchor_glyph;
    std::vector<Control*> _labels;
    bool _has_ghost = false, _has_ghost_3d = false, _has_anchor_glyph = false;
};
