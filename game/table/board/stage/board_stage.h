#pragma once
#include "engine/scene/timer.h"
#include "game/interface/navigation/match_launcher.h"
#include "game/table/board/stage/stage_view.h"
#include "game/table/board/stage/stage_world.h"

class Control;

/// Shows the board behind the menus, and has it glide into the match that is begun there.
///
/// It is built when the first of these screens opens, rests while others are shown, and is dropped when memory is
/// short. A screen's child "Background" is hidden while the board takes its place. Where nothing is drawn, or without a
/// board, the menus keep their background.
class BoardStage : public Node, public MatchLauncher {
public:
    using Pose = StageView::Pose;

    /// The board can be seen behind the current screen, or no longer. Not told between two such screens.
    Signal<bool> presented_changed;
    bool is_presented() const { return _is_presented; }
    /// It can be seen, or will be in a moment: screens keep its place free.
    bool is_expected() const { return _is_presented || _is_building; }

    // How it is seen, until the screen changes; it glides there
    void set_pose(Pose pose);
    /// The part of the screen that is free for it; all of it when empty.
    void set_focus_rect(const Rect& rect);
    /// Something that is hidden with the screen's background.
    void claim_backdrop(Control* item);

    bool can_launch() const override { return _is_presented && !_is_launching; }
    bool is_launching() const override { return _is_launching; }
    void launch_match(const std::string& scene_path) override;

private:
    void ready() override;
    void process(double) override { _advance(); }

    // On which screen it stands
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

    // Into the match
    Task<> _launch(std::string scene_path);
    Task<std::unique_ptr<Node>> _glide_until_ready(std::string scene_path);
    void _stay_here();

    std::unique_ptr<Node> _resting; ///< the world while it is not shown
    Weak<StageWorld> _world;
    StageView _view;
    Timer _next_picture, _next_hop;
    std::int64_t _advanced_at = 0; ///< by the clock, in microseconds
    std::vector<Weak<Control>> _backdrops;
    bool _is_still = false;
    bool _is_building = false;
    bool _is_presented = false;
    bool _is_fresh = false; ///< no picture has been drawn since
    bool _was_ever_presented = false;
    bool _is_launching = false;
};
