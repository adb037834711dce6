#pragma once
#include "engine/scene/timer.h"
#include "game/interface/navigation/match_launcher.h"
#include "game/table/board/stage/stage_view.h"
#include "game/table/board/stage/stage_world.h"

class Control;

/// Shows the board behind some of the menus, from where the camera glides into a match.
///
/// The board is built when the first of these menus opens, put aside while other screens are shown, and deleted if
/// memory runs low. A screen's child "Background" is hidden while the board replaces it. If nothing is drawn, or there
/// is no board, the menus keep their background.
class BoardStage : public Node, public MatchLauncher {
public:
    using Pose = StageView::Pose;

    /// The board appears behind the current screen, or disappears. Not emitted between two screens that both show it.
    Signal<bool> presented_changed;
    bool is_presented() const { return _is_presented; }
    /// True if the board is visible, or will be in a moment: screens then keep its place free.
    bool is_expected() const { return _is_presented || _is_building; }

    // How the menu sees the board, until the screen changes. The camera glides to each new view
    void set_pose(Pose pose);
    /// Sets the part of the screen that is free for the board; the whole screen if empty.
    void set_focus_rect(const Rect& rect);
    /// Adds a control that is hidden together with the screen's background.
    void claim_backdrop(Control* item);

    bool can_launch() const override { return _is_presented && !_is_launching; }
    bool is_launching() const override { return _is_launching; }
    void launch_match(const std::string& scene_path) override;

private:
    void ready() override;
    void process(double) override { _advance(); }

    // Following the screens
    void _follow_screen();
    Task<> _build();
    void _attach();
    void _detach();
    void _release();
    void _hide_backdrops(bool at_once);

    // Motion
    void _wake();
    void _advance();
    void _plan_next_picture(bool is_hopping);
    void _hop();

    // Launching the match
    Task<> _launch(std::string scene_path);
    Task<std::unique_ptr<Node>> _glide_until_ready(std::string scene_path);
    void _abort_launch();

    std::unique_ptr<Node> _resting; ///< the world while it is put aside
    Weak<StageWorld> _world;
    StageView _view;
    Timer _next_picture, _next_hop;
    std::int64_t _advanced_at = 0; ///< clock time in microseconds
    std::vector<Weak<Control>> _backdrops;
    bool _is_still = false;
    bool _is_building = false;
    bool _is_presented = false;
    bool _is_fresh = false; ///< nothing has been drawn since the board appeared
    bool _was_ever_presented = false;
    bool _is_launching = false;
};
