#pragma once
#include "game/table/runner/controller/runner_controller.h"
#include "game/table/variant_marks/lively_node.h"
#include "game/table/variant_marks/mine_figure.h"

class BoardManager;
class Camera;
class PawnController;

/// Draws everything of a race on the board except the pawns: mines, bonuses, waves and the cells that they will reach
/// next, shields, and the targets of the player's moves. Only reads the race.
class RunnerBoardView : public LivelyNode {
public:
    RunnerBoardView() { set_name("RunnerBoardView"); }

    // Must be set before the view is added to the tree
    Weak<BoardManager> board_manager;
    Weak<PawnController> pawn_controller; ///< for shields, which are attached to its pawns
    Weak<RunnerController> controller;
    int viewer_seat = -1; ///< the seat for which mines and waves are shown as a danger; -1 for all

    /// Updates mines, bonuses, waves and shields to the state of the race.
    void refresh();

    // Possible moves and mines
    /// Marks the targets of a seat's moves and the cells on the way. An empty list removes the marks.
    void show_targets(std::span<const RunnerMove> moves, int seat);
    /// Shows or hides the cells on which a mine can be placed.
    void show_mine_cells(bool shown);
    /// The move whose target is at that point of the screen, within a finger's width.
    std::optional<RunnerMove> target_at_screen(Vec2 point, const Camera* camera) const;
    /// The free ring cell at that point, or -1.
    int free_cell_at_screen(Vec2 point, const Camera* camera) const;

    // World positions
    Vec3 progress_world_position(int seat, int progress) const;
    Vec3 ring_world_position(int cell) const { return marks::place_on_ring(cell); }

    /// True if the mine is a danger to the viewer.
    bool is_mine_shown_active(int cell) const;
    int mine_node_count() const { return int(_mines.size()); }
    int bonus_node_count() const { return int(_bonuses.size()); }
    int wave_node_count() const;
    /// The progress of each marked target.
    std::vector<int> targets() const;
    int mine_cell_count() const { return int(_mine_cells.size()); }

private:
    void ready() override;
    void move(double time, double seconds) override;

    void _sync_mines();
    void _sync_bonuses();
    void _sync_waves();
    void _show_danger(int seat, int front);
    void _sync_shields();
    void _add_target(const RunnerMove& move, int seat);
    void _add_path(const RunnerMove& move, int seat, Color color);
    bool _is_viewers(int seat) const { return viewer_seat < 0 || viewer_seat == seat; }

    // runner_board_effects.cpp: short effects
    void _connect_effects();
    void _spread_ring(Vec3 place, Color color, float to, double seconds);
    void _burst(BonusType type, Vec3 place);
    void _splash(int seat, bool is_shielded, Vec3 place);
    void _welcome(Vec3 place);

    struct ShownMine {
        MineFigure* figure;
        int owner;
    };
    struct ShownBonus {
        Node3D* root;
        Node3D* icon;
        BonusType type;
    };
    struct Target {
        RunnerMove move;
        Vec3 world;
        Node3D* node;
        Node3D* chevron;
        MeshInstance* ring;
    };
    std::map<int, ShownMine> _mines; ///< by ring cell
    std::map<int, ShownBonus> _bonuses; ///< by ring cell
    std::array<Node3D*, BoardConfig::PLAYER_COUNT> _waves{};
    std::vector<Node3D*> _wave_marks;
    std::string _wave_key; ///< the state for which the waves were last drawn
    std::vector<Node3D*> _mine_cells;
    std::vector<Target> _targets;
    std::vector<Node3D*> _path_dots;
};
