#pragma once
#include "game/ludo/rules/board_config.h"
#include "game/table/arsenal/hud/item_glyph.h"
#include "game/table/arsenal/hud/veil.h"

class Camera;
class PawnController;

/// Shows where an item may go: all else is dark, the targets come alight one after the other, and the one that the
/// player aims at stands out. It also tells what a point of the screen means.
class ArsenalTargetOverlay : public Control {
public:
    enum Kind { CELL, PAWN };
    /// Where a pawn would arrive.
    struct Landing {
        int ring_index = -1;
        std::string label;
        bool capture = false;
    };

    ArsenalTargetOverlay();
    /// To be set before its first use.
    Weak<PawnController> pawns;

    /// Cells of the ring, or pawns by their ids. `hot`: the cells that are worth more. `lit_pawns` stay bright too.
    void begin(
        Kind kind, std::vector<int> targets, Color accent, std::vector<int> hot = {}, std::vector<int> lit_pawns = {});
    void clear();
    bool is_active() const { return _is_active; }

    /// What the player aims at; none when it is no target.
    void set_snap(int target);
    int snapped() const { return _snap; }
    /// Where it can't go.
    void set_bad_cell(int ring_index);
    void set_preview(std::vector<int> path, std::vector<Landing> landings);
    void clear_preview() { set_preview({}, {}); }
    /// The item hangs over what is aimed at.
    void set_ghost(ItemId item);
    /// The board shows it standing there.
    void set_ghost_3d(bool on);
    /// A cell that is chosen already, -1 for none.
    void set_anchor_cell(int ring_index, ItemId item = ItemId::NONE);
    int anchor_cell() const { return _anchor; }
    void set_frozen(std::vector<int> pawn_ids);
    /// Panels that stay bright: the dice, the bag.
    void set_bright(std::vector<Rect> places);

    // What a point of the screen means
    /// -1 for none. `factor`: how far beside a target it still counts.
    int nearest_target(Vec2 point, float factor = 1) const;
    int cell_at(Vec2 point);
    /// Infinitely far away when it is out of sight.
    Vec2 target_center(int target) const;
    /// About the width of a cell there; 0 when it is out of sight.
    float target_extent(int target) const;

private:
    struct SeenPawn {
        int id = -1;
        Vec2 foot{0}, head{0};
        std::vector<Vec2> ring; ///< on the ground
        bool operator==(const SeenPawn&) const = default;
        float extent() const;
    };

    void ready() override;
    void process(double seconds) override;
    void _follow_board();
    void _changed();
    const Camera* _eye() const;
    /// True when something has another place now.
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
