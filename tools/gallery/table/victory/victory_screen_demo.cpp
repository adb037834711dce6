/*
 * Runs the victory screen without a match: play() fills the shared GameSetup for the chosen case,
 * then emits the events that end a match. The screen lives in a view that is scaled to look like a
 * phone, next to a panel of controls. Taps and keys pass through _gate() first, which serves the
 * panel and the shortcuts and lets the rest through to the screen. As the setup and the settings
 * are shared services, ready() saves them before changing them and leave() puts them back.
 */
#include "tools/gallery/table/victory/victory_screen_demo.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/check_box.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/rules/player_palette.h"
#include "tools/gallery/table/victory/made_up_company.h"

// In the order of Case, whose values are the indices.
static constexpr const char* CASE_LABELS[] = {"Défaite", "2e place", "3e place", "Victoire", "Grande victoire",
    "Remontada", "Partie locale", "En ligne + pièces"};
// Indexed by the screen's intensity level, so the order counts here too.
static constexpr const char* LEVEL_NAMES[] = {
    "DÉFAITE (I-1)", "PODIUM (I-2)", "VICTOIRE (I-3)", "GRANDE VICTOIRE (I-4)"};

// _press_key compares these letters before it looks at S and H, so a frame with one of those would
// hide that shortcut.
const VictoryScreenDemo::Frame VictoryScreenDemo::FRAMES[] = {
    {'P', "Portrait", {412, 892}}, {'L', "Paysage", {892, 412}}, {'N', "360 dp", {360, 760}}, {'F', "Fenêtre", {0, 0}}};

// ---------------------------------------------------------------------------------------------------------------------
// Appearance

VictoryScreenDemo::VictoryScreenDemo() : _frame(&FRAMES[0])
{
    place(anchors::FULL);
    _ground.place(anchors::FULL);
    _ground.set_pointer_mode(PointerMode::IGNORE);
    _bezel.set_pointer_mode(PointerMode::IGNORE);
    _bezel.override_theme("panel", StyleBox::flat({0.02f, 0.02f, 0.03f}, 18));
    _add_panel();
}

Button& VictoryScreenDemo::_add_button(Container& row, std::string text, std::function<void()> pressed)
{
    auto& button = row.add<Button>(std::move(text));
    button.pressed.connect(this, std::move(pressed));
    return button;
}

Button& VictoryScreenDemo::_add_switch(std::string text, bool is_on, std::function<void(bool)> toggled)
{
    auto& box = _body.add<CheckBox>(std::move(text));
    // Comes before the connection, so that the first value can't call play() while the panel is
    // still being built.
    box.set_on(is_on);
    box.toggled.connect(this, std::move(toggled));
    return box;
}

void VictoryScreenDemo::_add_panel()
{
    _panel.place(anchors::TOP_LEFT, {8, 8, 8, 8});
    StyleBox box = StyleBox::flat({0.05f, 0.06f, 0.09f, 0.88f}, 10);
    box.margin = Sides::all(8);
    _panel.override_theme("panel", box);
    // With the pivot in the corner, the panel shrinks towards the top left and keeps its margin
    // there.
    _panel.set_pivot({0, 0});
    _panel.set_scale(0.7f);

    // The visibility now is the fold wanted next: a visible body gets folded, a hidden one opened.
    _header.pressed.connect(this, [this] { _fold(_body.is_visible()); });
    auto& cases = _body.add<Grid>(2, Vec2(4));
    // The captions count from 1, to match the digit keys.
    for (int i = DEFEAT; i <= ONLINE; i++)
        _add_button(cases, fmt::format("{} · {}", i + 1, CASE_LABELS[i]), [this, i] {
            _fold(true);
            play(Case(i));
        });
    auto& seats = _body.add<Row>(4);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        auto& button = _add_button(
            seats, PlayerPalette::shared().player_names[std::size_t(seat)], [this, seat] { _choose_seat(seat); });
        button.set_toggle(true);
        // The position in this list must be the seat, as _choose_seat relies on it.
        _seat_buttons.push_back(&button);
    }
    auto& again = _body.add<Row>(4);
    _add_button(again, "Rejouer", [this] {
        _fold(true);
        play(_last);
    });
    _add_button(again, "Passer", [this] { _screen.skip_to_end(); });
    auto& frames = _body.add<Row>(4);
    // The handlers keep references to the frames, which is fine for a static array but would not
    // be for copies.
    for (const Frame& frame : FRAMES)
        _add_button(frames, frame.caption, [this, &frame] { _choose_frame(frame); });
    _add_switch("Réduire les animations", service<SettingsManager>().reduce_motion_enabled, [this](bool is_on) {
        service<SettingsManager>().reduce_motion_enabled = is_on;
        play(_last);
    });
    _add_switch("Pion 3D du gagnant", _has_pawn, [this](bool is_on) {
        _has_pawn = is_on;
        play(_last);
    });

    _status.set_wrap(true);
    // At the panel's scale of 0.7 this takes 245, within the column that _lay_out reserves.
    _status.set_minimum_size({350, 0});
    _status.override_theme("text", Color(0.75f, 0.85f, 1));
    // Comes last, since it reaches only the controls already added. Without focus, a key that
    // _press_key ignores can't press a button of the panel.
    for (Control* control : _panel.all<Control>()) {
        control->set_translated(false);
        control->set_focus_mode(FocusMode::NONE);
    }
    _fold(false);
}

void VictoryScreenDemo::_fold(bool is_folded)
{
    _body.set_visible(!is_folded);
    _header.set_text(fmt::format("DÉMO ÉCRANS DE FIN  {}", is_folded ? "▸ ouvrir" : "▾ replier"));
}

void VictoryScreenDemo::_choose_frame(const Frame& frame)
{
    _frame = &frame;
    _lay_out();
}

/// Places the phone beside the panel if there is room for both.
void VictoryScreenDemo::_lay_out()
{
    constexpr float PANEL_COLUMN = 350, SIDE_BY_SIDE_MIN_WIDTH = 760, STAGE_MARGIN = 12, BEZEL = 6, LEAST = 50;
    // In a narrower window the phone takes the whole width and the panel lies over it.
    const float left = size().x >= SIDE_BY_SIDE_MIN_WIDTH ? PANEL_COLUMN : 0;
    // For a window of 1000 × 700, the area starts at (362, 12) and measures 626 × 676.
    const Rect area{{left + STAGE_MARGIN, STAGE_MARGIN}, size() - Vec2(left + 2 * STAGE_MARGIN, 2 * STAGE_MARGIN)};
    // Keeps the last layout when the window is tiny, where the sizes below could become zero or
    // negative.
    if (area.size.x < LEAST || area.size.y < LEAST)
        return;
    const bool has_frame = _frame->size.x > 0;
    const Vec2 phone = has_frame ? _frame->size : glm::floor(area.size);
    // The bezel takes 6 on each side. In an area of 626 × 676, the portrait phone of 412 × 892
    // gets the ratios 614 / 412 = 1.49 and 664 / 892 = 0.74. The smaller one applies to both
    // sides, so the phone is shown at about 307 × 664.
    const Vec2 ratio = (area.size - Vec2(has_frame ? 2 * BEZEL : 0)) / phone;
    const Vec2 shown = phone * (has_frame ? std::min(ratio.x, ratio.y) : 1);
    const Vec2 place = glm::round(area.center() - shown / 2.f);
    _phone.place(anchors::TOP_LEFT, {place.x, place.y, place.x + shown.x, place.y + shown.y});
    // The content keeps the size of the phone while the view is scaled, so the screen lays itself
    // out as it would on the phone, whatever the window.
    _phone.set_content_size(phone);
    _bezel.set_visible(has_frame);
    _bezel.place(
        anchors::TOP_LEFT, {place.x - BEZEL, place.y - BEZEL, place.x + shown.x + BEZEL, place.y + shown.y + BEZEL});
}

// ---------------------------------------------------------------------------------------------------------------------
// Behaviour

void VictoryScreenDemo::ready()
{
    const auto& setup = service<GameSetup>();
    auto& settings = service<SettingsManager>();
    // Filled by position, so the values must stay in the order of the fields of Before, and be
    // read before the changes below.
    _before = {setup.mode, setup.player_count, setup.local_seat, setup.win_mode(), setup.player_types,
        setup.ai_difficulties, setup.spectating, settings.reduce_motion_enabled, settings.camera_shake_enabled};
    settings.camera_shake_enabled = true;
    _unplug("MenuButton", "MENU");
    _unplug("PrimaryCta", "REJOUER / REVANCHE");
    _unplug("ChatButton", "REVOIR LE CHAT");
    _unplug("DoubleButton", "DOUBLER (pub)");
    // A request to leave also comes through this signal, without a button of the screen, so it is
    // cut separately.
    service<NavStack>().leave_victory_requested.disconnect(&_screen);
    constexpr int BEFORE_ALL = 1000;
    // Goes ahead of the screen's own handling. An event for which _gate returns true is meant to
    // stop there.
    tree().input().listen(*this, Input::FIRST, [this](const InputEvent& event) { return _gate(event); }, BEFORE_ALL);
    set_process(true);
    // Must come before play(), which builds the ranking around the chosen seat.
    _choose_seat(0);
    play(VICTORY);
}

void VictoryScreenDemo::leave()
{
    // Empty if ready() has not run, and then there is nothing to restore.
    if (_before)
        _restore_settings();
    _before.reset();
}

void VictoryScreenDemo::_restore_settings()
{
    auto& setup = service<GameSetup>();
    setup.mode = _before->mode;
    setup.player_count = _before->player_count;
    setup.local_seat = _before->local_seat;
    setup.set_win_mode(_before->win_mode);
    setup.player_types = _before->player_types;
    setup.ai_difficulties = _before->ai_difficulties;
    setup.spectating = _before->spectating;
    auto& settings = service<SettingsManager>();
    if (settings.reduce_motion_enabled != _before->reduces_motion)
        settings.reduce_motion_enabled = _before->reduces_motion;
    if (settings.camera_shake_enabled != _before->shakes)
        settings.camera_shake_enabled = _before->shakes;
    // Not among the saved values: it goes back to 1, whatever it was before.
    tree().time_scale = 1;
}

/// Replaces the button's action by a note in the panel.
void VictoryScreenDemo::_unplug(const char* button, const char* caption)
{
    auto& pressed = _screen.find<Button>(button)->pressed;
    // Removes only what is connected for the screen; other listeners of the button stay.
    pressed.disconnect(&_screen);
    // The handler keeps the pointer, so the caption must last as long as the connection. String
    // literals do.
    pressed.connect(
        this, [this, caption] { _note = fmt::format("bouton « {} » touché (débranché dans la démo)", caption); });
}

void VictoryScreenDemo::_choose_seat(int seat)
{
    // Takes effect at the next play(); the result on display stays.
    _seat = seat;
    for (int other = 0; other < int(_seat_buttons.size()); other++) {
        const bool is_on = other == seat;
        // Set for each button, since a toggle button may have switched itself off when the chosen
        // seat was pressed again.
        _seat_buttons[std::size_t(other)]->set_on(is_on);
        _seat_buttons[std::size_t(other)]->set_tint(is_on ? Color(1, 1, 1) : PlayerPalette::shared().light(other));
    }
}

/// Sets up a match that has ended this way, and returns its ranking.
Seats VictoryScreenDemo::_set_up(Case ending)
{
    using enum GameSetup::WinMode;
    // ONLINE has no short name here, as it would clash with the Case of that name.
    constexpr auto LOCAL = GameSetup::LOCAL, VS_COMPUTER = GameSetup::VS_COMPUTER;
    auto& setup = service<GameSetup>();
    // Writes all these fields for each case, so that nothing remains of the case before.
    const auto fill = [&](GameSetup::Mode mode, int players, GameSetup::WinMode win_mode = FIRST_WINNER,
                          AiDifficulty difficulty = AiDifficulty::RANDOM) {
        setup.mode = mode;
        setup.player_count = players;
        setup.set_win_mode(win_mode);
        setup.ai_difficulties.fill(difficulty);
        setup.player_types.fill(mode == VS_COMPUTER ? GameSetup::AI : GameSetup::HUMAN);
        // Comes after the fill, so that the chosen seat is a person even against the computer.
        setup.player_types[std::size_t(_seat)] = GameSetup::HUMAN;
        setup.spectating = false;
        setup.local_seat = mode == GameSetup::ONLINE ? _seat : -1;
    };
    // The other seats in rising order. For seat 2 they are 0, 1 and 3, so second place gives the
    // ranking 0, 2, 1, 3 and third place 0, 1, 2, 3.
    Seats others{0, 1, 2, 3};
    others.remove(_seat);
    const bool is_last_seat = _seat == BoardConfig::PLAYER_COUNT - 1; // empty in matches of three players
    switch (ending) {
    case DEFEAT:
        fill(VS_COMPUTER, 4);
        return {others[0]};
    case PODIUM_2:
        fill(VS_COMPUTER, 4, FULL_RANKING);
        return {others[0], _seat, others[1], others[2]};
    case PODIUM_3:
        fill(VS_COMPUTER, 4, FULL_RANKING);
        return {others[0], others[1], _seat, others[2]};
    case VICTORY:
        fill(is_last_seat ? LOCAL : VS_COMPUTER, 3);
        return {_seat};
    case GRAND:
        fill(VS_COMPUTER, 4, FIRST_WINNER, AiDifficulty::HEURISTIC);
        return {_seat};
    case COMEBACK:
        // The last seat needs a fourth player to be part of the match.
        fill(VS_COMPUTER, is_last_seat ? 4 : 3);
        return {_seat};
    case HOTSEAT:
        fill(LOCAL, 3);
        return {_seat, others[0], others[1]};
    case ONLINE:
        fill(GameSetup::ONLINE, 4, FULL_RANKING);
        return {_seat, others[0], others[1], others[2]};
    }
    return {};
}

void VictoryScreenDemo::play(Case ending)
{
    // Remembered for replays, for the switches that play again and for the label in the status.
    _last = ending;
    _note.clear();
    // Removed whatever comes next, so that only the online case has made-up players. The pointer
    // is weak because the tree owns the node.
    if (_company)
        _company->queue_free();
    // Must come before the events, since the first one already carries the mode and the number of
    // players written here.
    const Seats ranking = _set_up(ending);
    if (ending == ONLINE)
        _company = add<MadeUpCompany>(); // provides other players, and coins to collect
    auto& setup = service<GameSetup>();
    auto& events = service<GameEvents>();
    // Opens the match to which the captures below belong, so it has to be emitted before them.
    events.match_context_started.emit(setup.mode, setup.win_mode(), setup.player_count, {}, {});
    if (ending == COMEBACK) {
        const int rival = _seat == 0 ? 1 : 0;
        // The first argument is the pawn captured, the second the one that captures. The chosen
        // seat loses five pawns, then takes three from its rival.
        for (int i = 0; i < 5; i++)
            events.pawn_captured.emit({.player = _seat}, {.player = rival});
        for (int i = 0; i < 3; i++)
            events.pawn_captured.emit({.player = rival}, {.player = _seat});
        events.barrier_set_changed.emit(_seat, {0, 1}, {});
    }
    // Set before the victory event, so that the screen has it, or knows it has none, when it
    // reacts.
    _screen.pawn_controller = _has_pawn ? Weak<PawnController>(_table.pawns) : Weak<PawnController>();
    events.victory.emit(ranking[0]);
    events.game_over.emit(ranking);
}

void VictoryScreenDemo::process(double seconds)
{
    constexpr double SMOOTH = 0.05;
    // Dividing by the time scale gives back real time: at a scale of 0.25, a step of 0.004 s
    // stands for 0.016 s. The floor of 0.01 prevents a division by zero when time is stopped. Each
    // frame then counts for 5 % of the average, which keeps the figure readable.
    _frame_seconds = std::lerp(_frame_seconds, seconds / std::max(tree().time_scale, 0.01), SMOOTH);
    const auto pieces = [this](const char* layer) { return _screen.find<CelebrationFx>(layer)->live_count(); };
    _status.set_text(fmt::format("{} · {}\nparticules {} + {} · {} FPS · {}{}{}", CASE_LABELS[_last],
        LEVEL_NAMES[_screen.intensity_level()], pieces("FxBack"), pieces("FxFront"),
        std::lround(1 / std::max(_frame_seconds, 0.001)), _screen.is_sequence_running() ? "séquence…" : "au repos",
        _note.empty() ? "" : "\n", _note));
}

bool VictoryScreenDemo::_gate(const InputEvent& event)
{
    // Repeats are left out, so that holding a key doesn't restart the sequence over and over.
    if (event.kind == InputEvent::Kind::KEY_DOWN && !event.is_repeat)
        return _press_key(event.key);
    if (!event.is_tap_down())
        return false;
    // Tested before the phone, because the panel may lie over it.
    if (_panel.covers(event.position))
        return _press_panel(event.position);
    // Leads from the window back into the content of the phone, undoing its place and its scale.
    // With a phone at (400, 10) shown at half size, the point (500, 110) becomes (200, 200).
    const Vec2 on_phone = (_phone.to_interface() * _phone.from_content()).inverse() * event.position;
    for (const OpponentList* list : _screen.all<OpponentList>())
        if (list->is_shown() && list->covers(on_phone)) {
            // The tap stops here, so the row does not act on it, but it still skips the sequence.
            _screen.skip_to_end();
            _note = "ligne d'adversaire touchée (profil / ami débranchés)";
            return true;
        }
    return false;
}

/// Returns true, as the screen would otherwise skip to its end.
bool VictoryScreenDemo::_press_panel(Vec2 point)
{
    for (Button* button : _panel.all<Button>())
        if (button->is_shown() && button->covers(point)) {
            button->press();
            // One tap presses one button at most. Going on would also test the panel after the
            // handler has changed it, for instance by folding it.
            break;
        }
    return true;
}

bool VictoryScreenDemo::_press_key(Key key)
{
    // Relies on consecutive digit keys: 1 gives 0, which is DEFEAT, and 8 gives 7, which is
    // ONLINE.
    const int number = int(key) - int(Key::DIGIT_1);
    if (number >= DEFEAT && number <= ONLINE)
        return play(Case(number)), true;
    // Both sides are distances from A, so the key codes need not be those of the characters, only
    // consecutive. P is 15 on both sides.
    for (const Frame& frame : FRAMES)
        if (int(key) - int(Key::A) == frame.key - 'A')
            return _choose_frame(frame), true;
    switch (key) {
    case Key::SPACE:
        return play(_last), true;
    case Key::S:
        return _screen.skip_to_end(), true;
    case Key::H:
        return _fold(_body.is_visible()), true;
    default:
        // Leaves other keys to the listeners that come after.
        return false;
    }
}
