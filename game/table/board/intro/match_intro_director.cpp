/*
 * Runs the intro as a chain of coroutines that move the yards, pawns, camera and nameplate in
 * step. `play` wraps the chosen style in `_steps`, which a press can cancel at any point. The
 * styles therefore needn't clean up after themselves: `play` puts the board back in place however
 * the steps end. `setup` must have been called before `play`.
 */
#include "game/table/board/intro/match_intro_director.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/interface/display/transition_manager.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/game_setup.h"
#include "game/table/board/input_order.h"
#include "game/table/board/intro/intro_nameplate.h"

static constexpr std::string_view OWNER = "match_intro";
static const Seats ALL_SEATS{0, 1, 2, 3};

void MatchIntroDirector::setup(
    BoardRoot& board, CameraRig& camera, Layer& interface_layer, BoardAssemblyDirector& assembly)
{
    _board = board;
    _camera = camera;
    _assembly = assembly;
    _nameplate = interface_layer.add<IntroNameplate>();
}

// Playing and skipping ------------------------------------------------------------------------------------------------

void MatchIntroDirector::enter()
{
    const auto skip_on = [this](const InputEvent& event) {
        if (!_may_skip(event))
            return false;
        skip();
        return true;
    };
    tree().input().listen(*this, Input::REST, skip_on, input_order::INTRO);
}

bool MatchIntroDirector::_may_skip(const InputEvent& event) const
{
    using Kind = InputEvent::Kind;
    // The repeats of a held key don't count, so a key that was already down when the intro began
    // doesn't end it.
    const bool is_press = event.kind == Kind::PRESS || event.kind == Kind::WHEEL || event.kind == Kind::PAD_DOWN
        || (event.kind == Kind::KEY_DOWN && !event.is_repeat);
    return is_press && is_playing() && service<GameSetup>().mode != GameSetup::ONLINE;
}

Task<> MatchIntroDirector::play(Seats seats, int local_seat)
{
    if (is_playing())
        co_return;
    // Comes before the early exit, so that the board is whole even when no intro is played.
    _assembly->restore_all();
    if (Motion::reduced() || seats.empty())
        co_return;
    _steps = _play_steps(seats, local_seat);
    // After a skip, `_introduce` never reaches its `end_cinematic`, so the camera has to be
    // released here.
    if (!co_await ended(_steps))
        _camera->reset_capture_shot();
    _assembly->restore_all();
    _nameplate->hide();
}

Task<> MatchIntroDirector::_play_steps(Seats seats, int local_seat)
{
    if (intro_style == EMERGE)
        co_return co_await _emerge();
    // The yards leave before the wait below, so that they are already gone when the transition
    // uncovers the board.
    _assembly->snap_offscreen(ALL_SEATS);
    if (auto* cover = find_service<TransitionManager>(); cover && cover->is_busy())
        co_await cover->transition_finished;
    // The yards of empty seats drop at once, as they introduce nobody.
    for (const int seat : ALL_SEATS)
        if (!seats.contains(seat))
            _assembly->drop_seat(seat);
    co_await (enabled ? _introduce(seats, local_seat) : _drop_yards(seats));
}

// Intro styles --------------------------------------------------------------------------------------------------------

Task<> MatchIntroDirector::_emerge()
{
    _assembly->sink_pawns(ALL_SEATS, emerge_depth);
    co_await frames(emerge_settle_frames);
    co_await seconds(_assembly->emerge_pawns(emerge_delay, emerge_duration));
}

Task<> MatchIntroDirector::_drop_yards(Seats seats)
{
    double pitch = 1;
    for (const int seat : seats) {
        // Yards overlap: with the default values each takes 0.34 s to land, but the next one
        // starts after 0.16 s. Pawns of a yard follow 0.39 s after its start.
        const double landing = _assembly->drop_seat(seat, pitch);
        _assembly->reveal_pawns(seat, landing + _assembly->pawn_reveal_lag);
        pitch += _assembly->landing_sfx_pitch_step;
        co_await seconds(_assembly->yard_stagger);
    }
    // The last yard has already had its stagger of 0.16 s, which covers the reveal lag of 0.05 s.
    // So 0.34 + 0.24 s more is enough for its pawns. A stagger shorter than the lag would end the
    // intro too early.
    co_await seconds(_assembly->yard_drop_duration + _assembly->pawn_reveal_duration);
}

/// Returns the seats with the device's own seat first.
static Seats _drop_order(const Seats& seats, int local_seat)
{
    Seats order;
    // With seats 0 to 3 and local seat 2, the order is 2, 0, 1, 3. A local seat of -1 leaves the
    // order as it is.
    if (seats.contains(local_seat))
        order.add(local_seat);
    for (const int seat : seats)
        if (seat != local_seat)
            order.add(seat);
    return order;
}

Task<> MatchIntroDirector::_introduce(Seats seats, int local_seat)
{
    double pitch = 1;
    const Seats order = _drop_order(seats, local_seat);
    for (const int seat : order) {
        // The camera arrives before the yard drops, so that the landing is seen. With `JUMP_CUT`
        // this wait is 0.
        co_await seconds(_play_hero_shot(seat));
        co_await seconds(_assembly->drop_seat(seat, pitch));
        pitch += _assembly->landing_sfx_pitch_step;
        co_await seconds(_play_custom_intro_if_any(seat));
        auto player = PlayerTagData::for_seat(seat);
        if (name_of)
            player.name = name_of(seat);
        _nameplate->show_for(player, _is_you(seat, local_seat), nameplate_fade);
        co_await seconds(hero_hold);
        _nameplate->fade_out(nameplate_fade);
        co_await seconds(settle_pause);
    }
    // All pawns pop up while the camera returns to the whole board.
    double delay = 0;
    // `exchange` hands out the old delay and stores the next. Four seats get 0, 0.08, 0.16 and
    // 0.24 s, and `delay` ends at 0.32.
    for (const int seat : order)
        _assembly->reveal_pawns(seat, std::exchange(delay, delay + pawn_reveal_stagger));
    const double length = _assembly->pawn_reveal_duration + delay;
    // The blend is capped at the length of the reveal, so the camera is back by the time the steps
    // end.
    _camera->end_cinematic(OWNER, std::min(hero_blend_out, length));
    co_await seconds(length);
}

/// Moves the camera to a yard. Returns the seconds until it is there.
double MatchIntroDirector::_play_hero_shot(int seat)
{
    const double blend_in = camera_transition == TRAVELLING ? hero_blend_in : 0;
    // The owner must be the same as in `end_cinematic`, which ends the shot by this name.
    _camera->play_cinematic({.owner = std::string(OWNER),
        .priority = 50,
        .focus = _assembly->get_yard_rest_world_position(seat),
        .style = ShotStyle::HERO_ARC,
        .distance = hero_distance,
        .pitch_deg = hero_pitch_deg,
        .fov = hero_fov,
        .orbit_speed_deg = hero_orbit_speed_deg,
        .blend_in = blend_in,
        .hold = 0});
    return blend_in;
}

double MatchIntroDirector::_play_custom_intro_if_any(int seat)
{
    auto* overlay = _board->yard_anchors_root.child(seat).at<CustomYardIntro>("YardOverlay");
    // A yard without an overlay adds no wait, and a negative length counts as none.
    return overlay ? std::max(overlay->play_custom_intro(), 0.0) : 0;
}

bool MatchIntroDirector::_is_you(int seat, int local_seat) const
{
    // Against the computer, each human seat is marked. In modes other than this and online, nobody
    // is, as `local_seat` says nothing there.
    const auto& setup = service<GameSetup>();
    return setup.mode == GameSetup::ONLINE ? seat == local_seat
                                           : setup.mode == GameSetup::VS_COMPUTER && !setup.is_ai(seat);
}
