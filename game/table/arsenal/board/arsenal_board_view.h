#pragma once
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "game/table/arsenal/board/item_box.h"
#include "game/table/arsenal/board/shown_mine.h"
#include "game/table/variant_marks/lively_node.h"
#include <set>

class ArsenalDeviceView;
class BoardManager;
class MatchScene;
class PawnController;
class PawnFigure;

/// Draws the objects and effects of a match with items: boxes, the mines that the player may see, marks on pawns, and,
/// in a child node, devices. Only reads the match.
///
/// The match is ahead of the animations on the board. An object that the match has removed stays visible until the
/// event arrives that says what happened to it, but at most for `PENDING_TIMEOUT` seconds.
class ArsenalBoardView : public LivelyNode {
public:
    static constexpr double PENDING_TIMEOUT = 4;

    ArsenalBoardView();
    /// Adds a view to the match's board. Returns null if the match is played without items.
    static ArsenalBoardView* add_to(MatchScene& match);

    /// Must be set before the view is added to the tree.
    Weak<BoardManager> board_manager;
    Weak<PawnController> pawn_controller;

    // World positions, for overlays above the board. Ring indices wrap around.
    Vec3 ring_world_position(int ring_index) const;
    /// The far left, far right, near right and near left corner, as seen from seat 0; empty without a board.
    std::vector<Vec3> ring_cell_corners(int ring_index) const;
    float cell_pitch_world() const { return marks::CELL_PITCH; }
    /// The middle of the pawn.
    Vec3 pawn_world_position(int pawn_id) const;
    Vec3 pawn_foot_position(int pawn_id) const;

    /// Updates everything to the state of the match.
    void refresh();

    // Preview of an item at its target
    /// Replaces the preview. `target` is a ring cell for a mine and a pawn for a shield. Returns false if nothing is
    /// shown: for all other items, and for "" and -1, which only remove the preview.
    bool show_ghost(std::string_view item_id, int target);
    void clear_ghost();
    bool has_ghost() const { return bool(_ghost); }

    /// Null if there is no such pawn.
    PawnFigure* pawn(int pawn_id) const;
    void each_pawn(const std::function<void(PawnFigure&)>& visit) const;
    ArsenalDeviceView& devices() const { return _device_view; }

private:
    void ready() override;
    void move(double time, double seconds) override;

    void _on_event(const Json& event);
    void _clear_all();
    /// True if an object has waited for its event for too long.
    bool _is_overdue(double pending_since) const
    {
        return pending_since >= 0 && _time - pending_since > PENDING_TIMEOUT;
    }

    void _sync_boxes(const ArsenalSession& session);
    void _finish_box_open(ItemBox& box, bool celebrate);
    void _move_boxes(double time, double seconds, const std::vector<Vec3>& pawn_feet);

    bool _viewer_sees_mine(int owner) const;
    void _sync_mines(const ArsenalSession& session);
    /// Removes a pending mine from `_mines` and returns it; null if there is none on that cell.
    ShownMine* _take_pending_mine(int ring_index);
    void _move_mines(double time);

    void _sync_pawn_marks(const ArsenalSession& session);
    void _sync_shield(PawnFigure& pawn, bool is_shielded);
    void _break_shield(int pawn_id);
    void _move_marks(PawnFigure& pawn, double time);
    void _move_ghost(double time);

    std::map<int, ItemBox*> _boxes; ///< by ring cell
    std::map<int, ShownMine*> _mines; ///< by ring cell
    std::set<std::pair<int, int>> _seen_mines; ///< owners and cells of mines that have already dropped in
    Weak<Node3D> _ghost;
    std::string _ghost_key;
    ArsenalDeviceView& _device_view;
    double _time = 0; ///< seconds of animation so far
};
