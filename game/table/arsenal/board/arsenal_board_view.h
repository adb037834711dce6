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

/// Draws on the board what the arsenal holds: boxes, the mines that the player may see, what was done to pawns, and by
/// its child the devices. It reads the match and never changes it.
///
/// The match is ahead of what the board has shown. What it has taken away stays until the event comes that tells how,
/// but no longer than `PENDING_TIMEOUT`.
class ArsenalBoardView : public LivelyNode {
public:
    static constexpr double PENDING_TIMEOUT = 4;

    ArsenalBoardView();
    /// For a match that is played with the arsenal; nothing for all others.
    static ArsenalBoardView* add_to(MatchScene& match);

    /// To be set before it comes into the tree.
    Weak<BoardManager> board_manager;
    Weak<PawnController> pawn_controller;

    // Where things are in the world, for whatever is drawn over the board. Cells of the ring go round.
    Vec3 ring_world_position(int ring_index) const;
    /// Far left, far right, near right, near left, as seat 0 sees them; empty without a board.
    std::vector<Vec3> ring_cell_corners(int ring_index) const;
    float cell_pitch_world() const { return marks::PITCH; }
    /// The middle of the pawn.
    Vec3 pawn_world_position(int pawn_id) const;
    Vec3 pawn_foot_position(int pawn_id) const;

    /// Brings everything in line with the match.
    void refresh();

    // What an item would do where the player aims it
    /// `target`: a ring cell for a mine, a pawn for a shield. False when nothing is shown: for all other items, and for
    /// "" and -1, which clear it.
    bool show_ghost(std::string_view item_id, int target);
    void clear_ghost();
    bool has_ghost() const { return bool(_ghost); }

    /// Nothing when there is none.
    PawnFigure* pawn(int pawn_id) const;
    void each_pawn(const std::function<void(PawnFigure&)>& visit) const;
    ArsenalDeviceView& devices() const { return _device_view; }

private:
    void ready() override;
    void move(double time, double seconds) override;

    void _on_event(const Json& event);
    void _clear_all();
    /// No event has come for what has waited since then.
    bool _is_overdue(double pending_since) const
    {
        return pending_since >= 0 && _time - pending_since > PENDING_TIMEOUT;
    }

    void _sync_boxes(const ArsenalSession& session);
    void _finish_box_open(ItemBox& box, bool celebrate);
    void _move_boxes(double time, double seconds, const std::vector<Vec3>& pawn_feet);

    bool _viewer_sees_mine(int owner) const;
    void _sync_mines(const ArsenalSession& session);
    /// No longer among those shown; nothing when none on that cell waits for its event.
    ShownMine* _take_pending_mine(int ring_index);
    void _move_mines(double time);

    void _sync_pawn_marks(const ArsenalSession& session);
    void _sync_shield(PawnFigure& pawn, bool is_shielded);
    void _break_shield(int pawn_id);
    void _move_marks(PawnFigure& pawn, double time);
    void _move_ghost(double time);

    std::map<int, ItemBox*> _boxes; ///< by ring cell
    std::map<int, ShownMine*> _mines; ///< by ring cell
    std::set<std::pair<int, int>> _seen_mines; ///< owners and cells: those do not drop in again
    Weak<Node3D> _ghost;
    std::string _ghost_key;
    ArsenalDeviceView& _device_view;
    double _time = 0; ///< seconds in which anything could change
};
