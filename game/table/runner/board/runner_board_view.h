#pragma once
#include "game/table/runner/controller/runner_controller.h"
#include "game/table/variant_marks/lively_node.h"
#include "game/table/variant_marks/mine_figure.h"

class BoardManager;
class Camera;
class PawnController;

/// Draws on the board all of a race that is no pawn: mines, bonuses, waves and what they will sweep next, shields, and
/// where the player's moves lead. It reads the race and never changes it.
class RunnerBoardView : public LivelyNode {
public:
    RunnerBoardView() { set_name("RunnerBoardView"); }

    // To be set before it comes into the tree
    Weak<BoardManager> board_manager;
    Weak<PawnController> pawn_controller; ///< shields follow its pawns; without it, their places
    Weak<RunnerController> controller;
    int viewer_seat = -1; ///< whom mines and waves threaten; -1: all

    /// Brings mines, bonuses and waves in line with the race.
    void refresh();

    // What the player may do
    /// Where these moves of a seat lead, and the cells between; none clears them.
    void show_targets(std::span<const RunnerMove> moves, int seat);
    /// The cells on which a mine can be laid.
    void show_mine_cells(bool shown);
    /// The move whose target is at that point of the screen, within a finger's width.
    std::optional<RunnerMove> target_at_screen(Vec2 point, const Camera* camera) const;
    /// The free cell of the ring there, -1 for none.
    int free_cell_at_screen(Vec2 point, const Camera* camera) const;

    // Places in the world
    Vec3 progress_world_position(int seat, int progress) const;
    Vec3 ring_world_position(int cell) const { return marks::place_on_ring(cell); }

    /// It threatens the viewer.
    bool is_mine_shown_active(int cell) const;
    int mine_node_count() const { return int(_mines.size()); }
    int bonus_node_count() const { return int(_bonuses.size()); }
    int wave_node_count() const;
    /// The progress at each target that shines.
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

    // runner_board_effects.cpp: what happens and is gone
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
    std::string _wave_key; ///< what the waves were last drawn by
    std::vector<Node3D*> _mine_cells;
    std::vector<Target> _targets;
    std::vector<Node3D*> _path_dots;
};
