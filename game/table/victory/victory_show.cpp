/*
 * Plays the result of a match as a staged show of slow motion, impact, podium, highlights, rewards
 * and buttons. The coroutine `_play_sequence` resets the parts and then awaits one stage after
 * another, while a tween started at the impact fires the confetti at offsets from the landing of
 * the title. Landing callbacks add sounds, waves and shakes, but only while the sequence is
 * running. `_snap_to_result` can jump to the final picture at any moment, so whatever the stages
 * animate has to be cancelled and finished there too. The time scale and the board's update mode
 * reach beyond this screen, so `_cancel_sequence` gives both back.
 */
#include "engine/base/random.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/interface.h"
#include "engine/world/world_view.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/sound/audio_manager.h"
#include "game/table/victory/victory_pawn.h"
#include "game/table/victory/victory_screen.h"

// The show of the victory screen. `_sequence` runs from the slow motion to the rewards, `_timeline` through the effects
// that start with the title. Both end when the player skips the show or another match is over.

static constexpr float SCRIM_ALPHA = 0.85f, SPOTLIGHT_ALPHA = 0.6f;
static constexpr float SPOTLIGHT_FROM = 1.1f, SPOTLIGHT_TO = 0.26f, NO_SPOTLIGHT = -1;
static constexpr double SCROLL_SECONDS = 0.4;
static constexpr Color GOLD{1, 0.82f, 0.3f};

static float _any(double from, double to)
{
    return float(chance().between(from, to));
}

// Silent if the sound is empty or no audio manager is registered, so callers needn't check either.
static void _play(const std::string& sound, double pitch = 1)
{
    if (auto* audio = find_service<AudioManager>(); audio && !sound.empty())
        audio->play_sfx(sound, pitch);
}

static void _play_jingle(const std::string& sound, double pitch = 1)
{
    if (auto* audio = find_service<AudioManager>(); audio && !sound.empty())
        audio->play_jingle(sound, pitch);
}

/// The light shade of the winner's colour.
Color VictoryScreen::_camp_light() const
{
    // A negative winner means that no seat has won, and seats can't be looked up in the palette by
    // it.
    return _result.winner() >= 0 ? PlayerPalette::shared().light(_result.winner()) : GOLD;
}

// Starts the cascade and polls it once per frame. Cancelling this task ends only the waiting: the
// cascade itself has to be finished separately, as `_snap_to_result` does.
static Task<> _run_cascade(ContainerCascade& cascade)
{
    for (cascade.play(); cascade.is_running();)
        co_await next_frame();
}

Task<> VictoryScreen::_play_sequence()
{
    constexpr double IMPACT_HOLD = 0.45;
    _prepare_sequence();
    co_await BoundTask(_hold_breath());
    _play_impact();
    // `_play_impact` only starts its effects and returns, so this pause lets the title have the
    // stage before the podium follows.
    co_await seconds(IMPACT_HOLD);
    co_await BoundTask(_run_cascade(_podium.cascade));
    if (_highlights.is_visible()) {
        _lead_to(_highlights, _highlights);
        co_await BoundTask(_run_cascade(_highlights_cascade));
    }
    co_await BoundTask(_play_rewards());
    // Usually the timeline has already done this; the second call then changes nothing.
    _reveal_actions();
    constexpr double READING = 1.2;
    // Only a page that was scrolled during the show returns to the top, after a pause for reading.
    // The sequence ends as soon as this scrolling starts, without waiting for it.
    if (_scroll.offset().y > 0) {
        co_await seconds(READING);
        _scroll_to(0);
    }
}

/// If the page is longer than the screen, scrolls down to `last`, but no further than `first`, so that the player can
/// follow the show.
void VictoryScreen::_lead_to(const Control& first, const Control& last)
{
    const float top = _scroll.place_in_content(first).y - PANEL_GUTTER;
    const float end = _scroll.place_in_content(last).y + last.size().y + PANEL_GUTTER;
    // With a page of 600, a `top` of 500 and an `end` of 900, this scrolls to 300, just enough to
    // show the end. With a page of 300 the end would need 600, so the scroll stops at 500 and
    // `first` stays in view. The outer maximum prevents scrolling back up, also when everything
    // fits and the difference is negative.
    _scroll_to(std::max(_scroll.offset().y, std::min(top, end - _scroll.page().y)));
}

void VictoryScreen::_scroll_to(float offset)
{
    // Two tweens must not move the same offset. If the target is already reached, none is started,
    // and `_play_rewards` relies on that to tell whether it must wait.
    _scrolling.kill();
    if (offset != _scroll.offset().y)
        _scrolling = tween(_scroll)
                         .value(_scroll.offset().y, offset, [this](double y) { _scroll.set_offset({0, float(y)}); })
                         .over(SCROLL_SECONDS)
                         .curve(SINE_IN_OUT);
}

// Undoes the final picture that an earlier show may have left: visible stage, dark scrim, unfurled
// banner, revealed buttons. It has to run before `_hold_breath`, because `_dim` animates the hole
// from its current value.
void VictoryScreen::_prepare_sequence()
{
    _are_actions_revealed = false;
    _stage.set_opacity(0);
    _stage.set_scale(1);
    _scroll.set_offset({});
    _header.banner.snap(false);
    _fx_back.clear();
    _fx_front.clear();
    _scrim.set_opacity(0);
    _scrim.set_hole(SPOTLIGHT_FROM);
    for (ContainerCascade* cascade : _cascades())
        cascade->prepare();
    if (_podium.pawn())
        _podium.pawn()->settle();
}

// Used both to prepare the show and to finish it early. A cascade that is missing here would be
// neither reset nor completed by a skip.
std::array<ContainerCascade*, 6> VictoryScreen::_cascades()
{
    return {&_header.cascade, &_podium.cascade, &_highlights_cascade, &_reward_cascade, &_reward_card.stamps_cascade,
        &_tail_cascade};
}

// Slow motion ---------------------------------------------------------------------------------------------------------

/// Slows down the whole game, including the board, while a spotlight closes in on the winner.
Task<> VictoryScreen::_hold_breath()
{
    constexpr double FROZEN = 0.02;
    const auto& profile = _profile();
    _play(sfx_anticipation, _any(0.9, 1));
    _dim(SPOTLIGHT_ALPHA, 0.6 * profile.breath_seconds, SPOTLIGHT_TO, profile.breath_seconds, CUBIC_IN_OUT);
    if (profile.hit_stop > 0) {
        _set_pace(FROZEN);
        // Waits in real time: at a pace of 0.02, a stop of 0.1 game seconds would last 5 real
        // ones.
        co_await seconds(profile.hit_stop, Pace::REAL);
    }
    _set_pace(profile.slow_scale);
    // The hit stop is part of the breath, not added to it, so slow motion and spotlight end
    // together with or without one.
    co_await seconds(profile.breath_seconds - profile.hit_stop, Pace::REAL);
    _set_pace(1);
}

void VictoryScreen::_set_pace(double pace)
{
    // `_cancel_sequence` asks for normal pace whether or not this screen has slowed the game, so
    // the request counts only if the flag says it has.
    if (pace == 1 && !_is_time_dilated)
        return; // another module may have changed the pace
    tree().time_scale = pace;
    _is_time_dilated = pace != 1;
}

/// Runs in real time, even in slow motion.
void VictoryScreen::_dim(float opacity, double opacity_seconds, float hole, double hole_seconds, Curve hole_curve)
{
    // The new tween starts from the hole as it is now, so the impact can take over from the slow
    // motion without a jump.
    _scrim_tween.kill();
    _scrim_tween = tween(_scrim)
                       .opacity(opacity)
                       .over(opacity_seconds)
                       .curve(SINE_OUT)
                       .value(double(_scrim.hole()), double(hole), [this](double k) { _scrim.set_hole(float(k)); })
                       .over(hole_seconds)
                       .curve(hole_curve)
                       .real_time();
}

// The impact ----------------------------------------------------------------------------------------------------------

void VictoryScreen::_play_impact()
{
    constexpr double CLOSING = 0.2, ACTIONS_DEADLINE = 1.3;
    const auto& profile = _profile();
    // The hole shrinks from 0.26 to -1 and passes zero on the way. With the quadratic curve that
    // happens after about 0.09 of the 0.2 seconds, so the spotlight is gone well before the scrim
    // is at its darkest.
    _dim(SCRIM_ALPHA, CLOSING, NO_SPOTLIGHT, CLOSING, QUAD_IN);
    _enter_panel();
    if (profile.flash)
        _flash.flash(_camp_light(), 0.4f);

    using Presets = MotionPresets;
    _header.title_tween.show_effect = profile.title_effect;
    _header.title_tween.show_tilt_deg = Presets::rotates(profile.title_effect) ? Presets::random_tilt(3, 7) : 0;
    _header.title_tween.play_show();
    _header.cascade.play();
    const auto row = Presets::celebration_row(profile.title_effect);
    // Effects without a celebration row count as landed at once. With a row of 1.5 seconds and a
    // ratio of 0.4, the title lands at 0.6, the side bursts follow at 0.72, the shower at 1.1 and
    // the cannons at 1.55.
    const double landing = row ? Presets::seconds(*row) * Presets::landing_ratio(profile.title_effect) : 0;
    _timeline = tween(this)
                    .at(CLOSING, [this] { _rest_board(); })
                    .at(landing, [this] { _on_title_landed(); })
                    .at(landing + 0.12, [this] { _burst_from_sides(); })
                    .at(landing + 0.5, [this] { _shower(); })
                    .at(landing + 0.7, [this] { _sparkle(); })
                    .at(landing + 0.95, [this] { _fire_cannons(); })
                    .at(ACTIONS_DEADLINE, [this] { _reveal_actions(); });
}

/// The board is hardly visible behind the result, so it is drawn only once.
void VictoryScreen::_rest_board()
{
    _is_board_at_rest = true;
    if (auto* board = find_service<WorldView>())
        board->set_update(WorldView::Update::ONCE);
}

void VictoryScreen::_wake_board()
{
    // Clearing the flag makes repeated calls harmless, and a board that this screen hasn't put to
    // rest keeps its update mode.
    if (auto* board = std::exchange(_is_board_at_rest, false) ? find_service<WorldView>() : nullptr)
        board->set_update(WorldView::Update::ALWAYS);
}

void VictoryScreen::_enter_panel()
{
    constexpr float FROM_SCALE = 0.92f;
    _stage.set_scale(FROM_SCALE);
    // `BACK_OUT` overshoots, so the stage grows slightly beyond its full size before it settles.
    _panel_tween = tween(_stage).opacity(1).over(0.14).scale(1).over(0.36).curve(BACK_OUT);
}

void VictoryScreen::_on_title_landed()
{
    const auto& profile = _profile();
    if (profile.shockwave)
        _header.wave.play(_camp_light().with_alpha(0.85f), 24, 230, 0.45, 12);
    if (profile.rays)
        _header.rays.play(_camp_light().with_alpha(0.22f), 300, 3.6);
    if (_header.has_banner)
        _header.banner.play_unfurl();
    _burst_from_title();
    MotionPresets::impact_shake(_stage, profile.shake, 0.5);
    // A place on the podium without a win gets the normal jingle at a slightly lower pitch; lower
    // results get the defeat sound.
    if (_result.is_win()) {
        _play_jingle(profile.long_jingle ? sfx_jingle_long : sfx_jingle);
        _play(profile.crowd ? sfx_crowd : "");
    } else if (_result.level == VictoryIntensity::PODIUM)
        _play_jingle(sfx_jingle, 0.94);
    else
        _play(sfx_defeat);
}

// Confetti ------------------------------------------------------------------------------------------------------------

/// The colours of the confetti: gold, cream, the winner's and those of two random seats.
void VictoryScreen::_mix_palette()
{
    const auto& palette = PlayerPalette::shared();
    std::vector<Color> colors{{1, 0.82f, 0.2f}, {1, 0.95f, 0.84f}};
    if (_result.winner() >= 0)
        colors.insert(colors.end(), {palette.main(_result.winner()), palette.light(_result.winner())});
    // Adding 1 to 3 modulo 4 can't lead back to the same seat: 2 + 2 gives 0, for example. Either
    // seat may still be the winner's, whose colour then appears more often.
    const int first = chance().between(0, 3), second = (first + chance().between(1, 3)) % 4;
    colors.insert(colors.end(), {palette.main(first), palette.main(second)});
    _fx_back.palette = _fx_front.palette = colors;
}

void VictoryScreen::_burst_from_title()
{
    const auto& profile = _profile();
    if (profile.confetti == 0)
        return;
    // Has to precede the first confetti; the later bursts of the timeline use the palette that is
    // set here.
    _mix_palette();
    const Vec2 title = _header.title.center(), size = _header.title.size();
    _fx_back.confetti(title, profile.confetti, -90, 160, {.speed = {240, 680}, .radius = 22, .stars = 0.1f});
    _fx_back.glints(title, profile.glints, size * Vec2(0.45f, 0.9f), 0.5f);
}

void VictoryScreen::_burst_from_sides()
{
    const auto& profile = _profile();
    if (!profile.side_bursts)
        return;
    const Label& title = _header.title;
    // Bursts start at the ends of the text, not of the label: a text 200 wide in a label of 380
    // gives 100 to each side. A text that is too long is limited to the label.
    const Vec2 half{std::min(title.natural_width(), title.size().x) / 2, 0};
    const int count = std::max(profile.confetti / 3, 6);
    const CelebrationFx::Confetti paper{.speed = {280, 600}, .drag = 3.4f, .stagger = 0.05f, .size = 0.9f, .radius = 6};
    // Angles are in degrees with y pointing down, so -90 is straight up. -148 and -32 mirror each
    // other around it, as do the angles of the cannons.
    _fx_front.confetti(title.center() - half, count, -148, 36, paper);
    _fx_front.confetti(title.center() + half, count, -32, 36, paper);
}

void VictoryScreen::_shower()
{
    // The shower is centred and reaches 75 beyond each side of the layout, if the screen is wide
    // enough. On a screen of 800 with a layout of 400, it falls between 125 and 675.
    const float half = std::min(size().x, _layout.interface_rect().size.x + 150) / 2;
    _fx_back.shower(size().x / 2 - half, size().x / 2 + half, -12, _profile().shower, 1.1);
}

void VictoryScreen::_sparkle()
{
    if (_profile().sparks)
        _fx_front.glints(_header.title.center(), 12, _header.title.size() * Vec2(0.6f, 1.6f), 0.6f, 0.85f);
}

void VictoryScreen::_fire_cannons()
{
    const int count = _profile().cannons;
    const CelebrationFx::Confetti paper{
        .speed = {760, 1180}, .life = {1.9f, 2.7f}, .drag = 2.5f, .gravity = 560, .stagger = 0.12f, .radius = 8};
    _fx_front.confetti({0, size().y}, count, -62, 22, paper);
    _fx_front.confetti(size(), count, -118, 22, paper);
}

// Landing parts -------------------------------------------------------------------------------------------------------

void VictoryScreen::_wave_at(Vec2 place, Color color, float radius)
{
    // All landings share one ring, so a new wave takes it away from the previous place.
    _impact_wave.set_visual_offset(place);
    _impact_wave.play(color.with_alpha(0.8f), 12, radius, 0.38, 9);
}

void VictoryScreen::_on_podium_item_landed(int index, Control* item)
{
    if (!is_sequence_running())
        return;
    // Items before the last only click, each higher than the one before: around 0.85, 0.95, 1.05.
    // The rest of the method belongs to the last item, and only if the cascade has a finale.
    if (!_podium.cascade.use_finale_effect || index + 1 < int(_podium.cascade.items.size()))
        return _play(sfx_step, 0.85 + 0.1 * index + _any(-0.03, 0.03));
    _wave_at(item->center() + Vec2(0, 0.45f * item->size().y), _camp_light(), 160);
    _play(sfx_land, _any(0.95, 1.05));
    if (_podium.pawn() == item)
        _podium.pawn()->land();
    if (_result.is_win()) {
        MotionPresets::impact_shake(_stage, _profile().shake / 2, 0.3);
        _celebrate_winner_landing();
    }
}

void VictoryScreen::_celebrate_winner_landing()
{
    if (_podium.crown())
        MotionPresets::pop(*_podium.crown(), {.amount = 0.45f, .rotation_deg = 14});
    const Rect place = _podium.winners_place()->interface_rect();
    const Vec2 top{place.center().x, place.position.y + 16};
    _fx_front.confetti(top, 16, -90, 110, {.speed = {180, 420}, .life = {1.2f, 1.9f}, .stagger = 0.04f, .size = 0.8f});
    _fx_front.glints(top + Vec2(0, 8), 6, {44, 26}, 0.3f);
}

void VictoryScreen::_on_highlight_landed(int index, Control* item)
{
    if (!is_sequence_running())
        return;
    _play(sfx_stamp, 0.9 + 0.08 * index + _any(-0.02, 0.02));
    // The cards are ordered by importance, so the last one gets the wave.
    if (!_highlights_cascade.use_finale_effect || item != highlight_cards().back())
        return;
    _wave_at(item->center(), _camp_light(), 140);
    if (_result.is_win())
        MotionPresets::impact_shake(_stage, 5, 0.25);
}

void VictoryScreen::_on_stamp_landed(int index, Control* item)
{
    if (!is_sequence_running())
        return;
    _play(sfx_stamp, 1 + 0.1 * index);
    _wave_at(item->center(), {1, 0.85f, 0.3f}, 120);
}

// Rewards -------------------------------------------------------------------------------------------------------------

Task<> VictoryScreen::_play_rewards()
{
    // Comes before the check below because the cascade belongs to the whole column, which also
    // holds the opponents and is needed without a reward card.
    _reward_cascade.play();
    if (!_reward_card.is_visible())
        co_return;
    _lead_to(_reward_card, _rest);
    // The flight of the coins is aimed at the icon's position, which is read below, so the page
    // must have stopped scrolling by then.
    co_await seconds(_scrolling.is_running() ? SCROLL_SECONDS + 0.05 : 0.18);
    const int coins = _reward_card.rewards().coins;
    double counting = MotionPresets::COUNT_SECONDS;
    if (coins > 0)
        counting = _token_spawner.spawn({.from = _podium.center(),
            .to = _reward_card.main_icon()->center(),
            .icon = "coin",
            .amount = coins,
            .trail = {1, 0.8f, 0.25f},
            .landed = [this, arrived = 0](int share) mutable {
                // Each token brings a share, and the card shows the running total: shares of 30,
                // 30 and 40 show 30, 60 and 100. Tokens that land after a skip must not lower the
                // full amount already shown.
                arrived += share;
                if (is_sequence_running())
                    _reward_card.show_coins(arrived);
            }});
    _reward_card.count_others();
    if (Control* icon = _reward_card.main_icon()) {
        co_await seconds(counting);
        _reward_card.show_coins(_reward_card.rewards().coins); // the player may have doubled them in the meantime
        MotionPresets::pop(*icon, {.amount = 0.35f, .rotation_deg = 12});
        _fx_front.glints(icon->center(), 7, {46, 18}, 0.2f, 0.9f);
    }
    if (_reward_card.has_stamps())
        co_await BoundTask(_run_cascade(_reward_card.stamps_cascade));
}

/// Used when more coins are earned after the show.
void VictoryScreen::_celebrate_reward()
{
    Control* icon = _reward_card.main_icon();
    if (!icon || !is_shown())
        return;
    _mix_palette();
    const Vec2 place = icon->center();
    _fx_front.confetti(
        place, 22, -90, 120, {.speed = {200, 460}, .life = {1.2f, 1.9f}, .stagger = 0.05f, .size = 0.85f});
    _fx_front.glints(place, 6, {50, 18}, 0.25f);
    MotionPresets::pop(*icon, {.amount = 0.35f, .rotation_deg = 12});
}

// End -----------------------------------------------------------------------------------------------------------------

void VictoryScreen::_reveal_actions()
{
    // Both the timeline and the end of the sequence call this; whichever comes first starts the
    // animations.
    if (std::exchange(_are_actions_revealed, true))
        return;
    _tail_cascade.play();
    _cta_pop.play();
    _cta_halo.set_active(true);
}

// Also runs when the screen leaves, so that the game doesn't stay in slow motion or the board
// frozen. It doesn't complete anything: parts stay as they are until `_snap_to_result` or the next
// show sets them.
void VictoryScreen::_cancel_sequence()
{
    _sequence.cancel();
    for (Tween* running : {&_timeline, &_scrim_tween, &_scrolling})
        running->kill();
    _set_pace(1);
    _wake_board();
}

void VictoryScreen::skip_to_end()
{
    if (is_sequence_running())
        _snap_to_result();
}

/// Shows the end of the show immediately. Flying confetti continues to fall.
void VictoryScreen::_snap_to_result()
{
    // Must come first: the landing callbacks stay quiet once the sequence has stopped, and no
    // tween can overwrite the values set below. It also wakes the board, which is why
    // `_rest_board` follows later.
    _cancel_sequence();
    // `_cancel_sequence` leaves this tween running, and it would go on changing the opacity and
    // scale.
    _panel_tween.kill();
    MotionPresets::cancel_impact_shake(_stage);
    _stage.set_opacity(1);
    _stage.set_scale(1);
    _scrim.set_opacity(SCRIM_ALPHA);
    _scrim.set_hole(NO_SPOTLIGHT);
    _rest_board();
    _header.banner.snap(_header.has_banner);
    _header.title_tween.stop();
    for (ContainerCascade* cascade : _cascades())
        cascade->finish_now();
    _flash.stop();
    _impact_wave.stop();
    _header.wave.stop();
    _header.rays.stop();
    if (_podium.pawn())
        _podium.pawn()->settle();
    _reward_card.show_all();
    _scroll.set_offset({});
    // Set directly, since `_reveal_actions` would start the entrance animations that have just
    // been finished.
    _are_actions_revealed = true;
    _cta_halo.set_active(true);
    // Both times start now, so a press right after the skip is still ignored.
    _finished_at = _pressed_at = tree().clock().milliseconds();
}

/// Players who tap fast during the match often continue when the result suddenly appears. Returns true as long as such
/// presses must be ignored, so that they don't hit the buttons.
bool VictoryScreen::_is_catching_presses()
{
    constexpr int REST_MS = 900, LONGEST_MS = 2500;
    const std::int64_t now = tree().clock().milliseconds(), rested_since = std::exchange(_pressed_at, now);
    // Presses pass after a pause of 900 ms, and each press, even an ignored one, restarts that
    // pause. If the show ended at 10000, presses at 10500 and 11200 are ignored and one at 12300
    // passes. Continuous tapping is ignored only until 12500.
    return now < std::min(rested_since + REST_MS, _finished_at + LONGEST_MS);
}

/// Receives all presses first, so that a press that skips the show doesn't press a button, too. Controls above the
/// screen keep their presses.
bool VictoryScreen::_on_press(const InputEvent& event)
{
    if (!is_shown() || !event.is_tap_down())
        return false;
    if (const Control* pressed = interface().control_at(event.position); pressed && !is_ancestor_of(*pressed))
        return false;
    // Asked only after the checks above, because asking records the press: taps on controls above
    // the screen must not prolong the pause.
    if (_is_catching_presses())
        return true;
    const auto is_on = [&](const Control& part) {
        // A part that is still fading in doesn't count as a button yet, so a press on it skips the
        // show.
        return part.is_visible() && part.opacity() == 1 && part.covers(event.position);
    };
    const bool is_on_button = _are_actions_revealed && (is_on(_actions) || is_on(_opponents) || is_on(_double_button));
    if (!is_sequence_running() || is_on_button)
        return false;
    skip_to_end();
    return true;
}
