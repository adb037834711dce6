#pragma once
#include "engine/ui/widgets/button.h"
#include "game/table/hud/match_feed.h"
#include "game/table/runner/hud/runner_choice.h"
#include "game/table/runner/hud/runner_console.h"
#include "game/table/runner/hud/runner_hint.h"
#include "game/table/runner/hud/runner_mine_hand.h"

class CameraRig;
class CelebrationFx;
class PlayerHUD;
class RunnerMedal;
class ScreenFlash;
class ShockwaveRing;

/// The race's part of the match display: the player's console, hints, and messages about what happens to the racers.
class RunnerHud : public Control {
public:
    static constexpr double FEED_SECONDS = 2.6;

    RunnerHud(RunnerController& controller, PawnController& pawns, RunnerBoardView& board_view, PlayerHUD& player_hud,
        CameraRig& camera_rig);

    int selected_die() const { return _choice.die(); }
    int active_pawn() const { return _choice.pawn(); }
    RunnerDieTile& tile(int index) const { return *_console.tiles[std::size_t(index)]; }
    Rect console_rect() const { return _console.interface_rect(); }
    std::string hint_text() const { return _hint.is_visible() ? _hint.text() : ""; }
    const MatchFeed& feed() const { return _feed; }
    /// Selects a die, as a tap does.
    void select_die(int index);
    bool is_mine_dragging() const { return _mine_hand.carried_die() >= 0; }

private:
    void ready() override;
    void leave() override;
    void process(double seconds) override;
    void resize() override { _lay_out(); }
    void _lay_out();

    // Display
    void _refresh_soon();
    void _refresh();
    RunnerDieTile::State _state_of(int die) const;
    void _show_dice();
    void _show_race();
    void _show_medal(const RunnerController::Row& row);
    void _remove_medals();
    void _guide();
    void _warn_of_wave();
    void _hold_race();
    void _speed_up(bool is_fast);

    // Input
    void _tap_die(int index);
    void _explain_pawn(int pawn_id);
    void _lay_mine(int die, int cell);
    void _tell_mine(const RunnerMineRecord& mine);
    void _refuse(const std::string& reason);
    void _buzz();

    // Events: toasts about the player, messages in the feed about the others
    void _follow_cycles();
    void _open_cycle(int cycle);
    void _close_cycle();
    void _follow_pawns();
    void _hit(std::string text, Color fill, Color light, float trauma);
    void _welcome(int seat, int pawn_id, Vec3 place);
    bool _is_own(int seat) const { return seat == _race.local_seat; }
    std::optional<Vec2> _on_screen(Vec3 place) const;

    RunnerController& _race;
    PawnController& _pawns;
    PlayerHUD& _player_hud;
    CameraRig& _camera;

    RunnerChoice& _choice;
    MatchFeed& _feed;
    RunnerConsole& _console;
    Column& _hint_place; ///< above the console also in drawing order, as a low screen has no room for both
    RunnerHint& _hint;
    Button& _result; ///< skips to the end of the race
    RunnerMineHand& _mine_hand;
    ScreenFlash& _flash;
    ShockwaveRing& _shockwave;
    CelebrationFx& _confetti;
    std::map<int, Weak<RunnerMedal>> _medals; ///< by seat
    int _last_cycle_seen = -1;
    bool _has_warned_of_wave = false;
    std::int64_t _longest_wait = 1; ///< milliseconds before the first cycle
    Timer _celebrating; ///< until the rest of the race is sped up
    bool _is_fast = false;
};
