/*
 * Turns match events into notices and keeps their column, at the top right, clear of other parts
 * of the table. ready() connects the events to handlers that push notices. Most changes that
 * affect the layout go through _place_soon, which defers to _place_column, and that asks
 * _free_from for a height. Tutorial praise has its own queue, whose front is the text now on the
 * screen.
 */
#include "game/table/feedback/game_toast_layer.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/match_people.h"
#include "game/ludo/match/match_tips.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/dice/board_dice_3d.h"
#include "game/table/feedback/departure.h"
#include "game/table/feedback/ordinal.h"
#include "game/table/feedback/voice_notices.h"

static constexpr std::string_view SELECT_PAWN_HINT = "select_pawn_hint";

GameToastLayer::GameToastLayer()
{
    set_name("GameToastLayer");
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
}

void GameToastLayer::ready()
{
    auto& events = service<GameEvents>();
    // Builds a handler with its own copy of the text, because it runs long after ready() has
    // returned. The icon is only a view, so it must be a literal.
    const auto tell = [this](std::string text, std::string_view icon, GameToast::Variant variant) {
        return [this, text, icon, variant] { _toasts.push(text, icon, variant); };
    };
    events.barrier_formed.connect(this, [say = tell("Barrière formée", "ic_block", GameToast::INFO)] {
        const auto* tips = find_service<MatchTips>();
        if (!tips || !tips->is_showing("barrier_formed_tip")) // which says the same
            say();
    });
    events.player_finished_ranked.connect(this, &GameToastLayer::_player_finished);
    events.game_saved.connect(this, [this](const std::string& name) {
        Sounds::play("sfx_ui_confirm");
        _toasts.push(tr("Partie sauvegardée : %s", name), "ic_save", GameToast::SUCCES);
    });
    events.player_left.connect(this, &GameToastLayer::_player_left);
    events.connection_lost.connect(this, tell("Connexion perdue — retour au menu", "ic_alert", GameToast::ERREUR));
    events.ejected_from_match.connect(
        this, tell("Éjecté pour inactivité répétée — retour au menu", "ic_alert", GameToast::ERREUR));
    events.seat_look_changed.connect(this, &GameToastLayer::_look_changed);
    events.tutorial_congrats.connect(this, [this](const std::string& text) {
        // The text stays in the queue while it is shown. A size of 1 therefore means that nothing
        // else was showing, and later texts wait for _show_praise to reach them.
        _praises.push_back(text);
        if (_praises.size() == 1)
            _show_praise();
    });
    events.pawn_selection_required.connect(this, &GameToastLayer::_pawn_needed);
    // These events can change how tall the column is or whether the dice must stay free.
    events.turn_state_changed.connect(this, &GameToastLayer::_place_soon);
    _toasts.minimum_size_changed.connect(this, &GameToastLayer::_place_soon);
    events.presentation_busy_changed.connect(this, &GameToastLayer::_place_soon);
    if (auto* tips = find_service<MatchTips>())
        tips->lower_edge_changed.connect(this, &GameToastLayer::_place_column);
    if (auto* voice = find_service<VoiceNotices>())
        voice->notice_raised.connect(this, [this](const std::string& text, int level) {
            // Limits the level to 0 to 3 before the cast, so 7 becomes 3.
            _toasts.push(text, "ic_mic", GameToast::Variant(std::clamp(level, 0, 3)));
        });
}

/// The winner gets no notice, but a whole screen.
void GameToastLayer::_player_finished(int seat, int place)
{
    if (place != 1)
        _toasts.push(tr("%s termine %s", PlayerPalette::shared().player_name(seat), ordinal(place)), "ic_leaderboard",
            GameToast::SUCCES);
}

void GameToastLayer::_player_left(int seat, const std::string& reason)
{
    _toasts.push(
        departure_text(seat, reason), "ic_profile", reason == "timeout_ejected" ? GameToast::ALERTE : GameToast::INFO);
}

void GameToastLayer::_look_changed(int seat)
{
    _toasts.push(tr("%s a changé de look", name_of_seat(seat)), "ic_profile");
}

/// Shows only one hint, however often the dice are tapped.
void GameToastLayer::_pawn_needed()
{
    // A hint that is already dismissed does not count, so a new tap can bring up the next one
    // while the old one is still in the column.
    for (const GameToast* toast : _toasts.all<GameToast>())
        if (toast->has_mark(SELECT_PAWN_HINT) && !toast->is_dismissed())
            return;
    _toasts.push(std::string(SELECT_PAWN_FIRST_TEXT), "ic_alert").set_mark(SELECT_PAWN_HINT);
}

/// Shows them one after the other. They are long, and two can come at once.
void GameToastLayer::_show_praise()
{
    // The front is removed only on dismissal, and the next text follows from there.
    _toasts.push(_praises.front(), "ic_check", GameToast::SUCCES).dismissed.connect(this, [this] {
        _praises.pop_front();
        if (!_praises.empty())
            _show_praise();
    });
}

void GameToastLayer::dismiss_all()
{
    // The waiting texts must go, or dismissing the current one would bring up the next. The first
    // must stay, because its dismissal handler still removes the front of the queue.
    _praises.resize(std::min<std::size_t>(_praises.size(), 1)); // the one on the screen
    for (GameToast* toast : _toasts.all<GameToast>())
        toast->dismiss();
}

void GameToastLayer::follow(CameraRig& camera)
{
    _camera = camera;
    camera.framing_changed.connect(this, &GameToastLayer::_place_column);
    // The signal reports only later changes, so the present framing is applied here.
    _place_column();
}

// Adds to the parts named in earlier calls. It does not move the column itself: the parts count
// from the next placement on.
void GameToastLayer::leave_free(std::initializer_list<std::reference_wrapper<Control>> parts)
{
    for (Control& part : parts) {
        _kept_free.emplace_back(part);
        part.shown_changed.connect(this, &GameToastLayer::_place_soon);
    }
}

/// Waits until the dice and the banner have their new places.
void GameToastLayer::_place_soon()
{
    // Requests made before the deferred call runs share one key and lead to a single placement.
    tree().defer_once(*this, "place", [this] { _place_column(); });
}

void GameToastLayer::_place_column()
{
    constexpr float GUTTER = GameToast::SIDE_GUTTER / 2;
    const Sides safe = Responsive::safe_insets();
    const auto* tips = find_service<MatchTips>();
    // The search starts at the lowest of three limits: the camera's inset, the safe area and the
    // lower edge of a tip. With 60, 36 and 90 it starts at 90.
    const float top = _free_from(std::max({_camera ? _camera->get_view_insets().top : 0, safe.top + GUTTER,
        tips && tips->lower_edge() > 0 ? tips->lower_edge() + GUTTER / 2 : 0}));
    // Offsets count from the right edge, so they are negative.
    const float right = -safe.right - GUTTER;
    _toasts.place(anchors::TOP_RIGHT, {right - std::min(GameToast::MAX_WIDTH, size().x - 2 * GUTTER), top, right, top});
}

/// Returns the first free position from `top` downwards, so that notices never cover dice that the player can roll.
float GameToastLayer::_free_from(float top) const
{
    constexpr float GAP = 8;
    std::vector<Rect> occupied;
    for (const auto& part : _kept_free)
        if (part && part->is_shown())
            occupied.push_back(part->interface_rect());
    const auto* turns = find_service<TurnManager>();
    // The dice are looked up through the tree, so they are left out while the layer is not in one.
    const auto* dice = is_in_tree() ? BoardDice3D::find_active(tree()) : nullptr;
    if (turns && dice && turns->can_local_player_roll())
        occupied.push_back(dice->resting_rect());
    // The loop below passes once from top to bottom and only ever moves the column down. Unsorted,
    // it could push the column onto a rectangle that it has already checked.
    std::ranges::sort(occupied, {}, [](const Rect& rect) { return rect.position.y; });
    // Width and left edge must match those in _place_column, where twice GUTTER equals
    // SIDE_GUTTER.
    const float width = std::min(GameToast::MAX_WIDTH, size().x - GameToast::SIDE_GUTTER);
    const float left = size().x - Responsive::safe_insets().right - GameToast::SIDE_GUTTER / 2 - width;
    // Even an empty column reserves the height of one notice, so that the next one has room.
    const float height = std::max(_toasts.minimum_size().y, GameToast::MIN_HEIGHT);
    float free = top;
    // With the column at 40, 60 high, a rectangle from 50 to 120 overlaps it and moves it to 128.
    // If the column would not fit below the rectangle, it keeps its position.
    for (const Rect& rect : occupied)
        if (const float below = rect.end().y + GAP;
            below + height < size().y && !rect.intersection({{left, free}, {width, height}}).is_empty())
            free = below;
    return free;
}
