/*
 * Keeps the item part of the match display in step with the match for one seat, the viewer. ready
 * builds the small bags and connects panels and game events; many handlers only call
 * _refresh_soon, which defers one _refresh. _refresh copies the match's bags into _bags, unless
 * the board is still presenting, and then shows them, the pass button, the sheet and the guiding
 * text, in that order. It lays out the interface before placing panels, as their positions depend
 * on finished sizes. _viewer changes only in _copy_bags, so handlers that run earlier can still
 * see the former viewer.
 */
#include "game/table/arsenal/hud/arsenal_hud.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/ludo/match/match_intents.h"
#include "game/ludo/match/match_tips.h"
#include "game/table/arsenal/hud/item_words.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/input_order.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/feedback/game_toast_layer.h"
#include "game/table/hud/player_hud.h"

// _targeting gets the overlay, aim, hint and bag here, so the class must declare those before it:
// members are built in the order of their declaration, whatever the order of this list.
ArsenalHud::ArsenalHud(PlayerHUD& player_hud, PawnController& pawns, CameraRig& camera)
    : _turns(service<TurnManager>()),
      _setup(service<GameSetup>()),
      _player_hud(player_hud),
      _camera(camera),
      _targeting(add<ItemTargeting>(ItemTargeting::Tools{_overlay, _aim, _hint, _bag, _player_hud}))
{
    set_name("ArsenalHud");
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    _hint_place.set_pointer_mode(PointerMode::IGNORE);
    _overlay.pawns = pawns;
    _badges.pawns = pawns;
    // Has to be connected before ready sets the number of slots, since cards added earlier would
    // never get their press handlers.
    _bag.card_added.connect(this, &ArsenalHud::_connect_card);
    camera.framing_changed.connect(this, &ArsenalHud::_place_notices);
    ButtonJuice::attach(*this);
}

// Needs a match that already has its arsenal session and board manager, as both are used here
// without a check. _refresh does check them.
void ArsenalHud::ready()
{
    _bag.set_slot_count(_session()->config.slot_count);
    _player_hud.stand_by_dice(_bag, _pass);
    for (const int seat : _turns.board_manager()->active_players) {
        auto bag = std::make_unique<MiniBag>(_session()->config.slot_count);
        // Taken before the move, which hands the bag over to the player display. _minis then only
        // holds plain pointers and owns nothing.
        MiniBag& mini = *bag;
        _player_hud.hang_below_chip(seat, std::move(bag));
        // While an item is being aimed, a press on another player's bag must not open a sheet over
        // the targets.
        mini.slot_pressed.connect(this, [this, seat](int slot) {
            if (_targeting.mode() == ItemTargeting::NONE)
                open_sheet(seat, slot);
        });
        _minis[seat] = &mini;
    }
    _follow_events();
    _sheet.use_pressed.connect(this, &ArsenalHud::_use_from_sheet);
    _targeting.changed.connect(this, &ArsenalHud::_refresh);
    _pass.pressed.connect(this, [this] { _turns.freestyle_pass_turn(); });
    _choice.refused.connect(this, [this] { _resolve_pickup("refuse"); });
    // A drop counts for a card within 14 units of the finger. Off the cards, or on an empty one,
    // there is nothing to replace, so the new item returns to the panel and the question stays
    // open.
    _choice.dropped.connect(this, [this](Vec2 place) {
        constexpr float REACH = 14;
        const ItemCard* card = _bag.card_at(place, REACH);
        if (card && card->state() != ItemCard::EMPTY)
            return _resolve_pickup("replace", card->slot());
        _choice.take_back();
    });
    // Closes the panel before the match hears the answer. If the match then reports the portal as
    // resolved, _close_portal finds the panel hidden and does nothing.
    _portal.answered.connect(this, [this](bool traverses) {
        _close_portal();
        _turns.freestyle_resolve_portal(traverses);
    });
    _player_hud.resized.connect(this, &ArsenalHud::_refresh_soon);
    Responsive::bind(this, &ArsenalHud::_refresh_soon); // the bag also moves if the camera is on the other side
    _player_hud.turn_banner().shown_changed.connect(
        this, [this] { tree().defer_once(*this, "notices", [this] { _place_notices(); }); });
    if (auto* tips = find_service<MatchTips>())
        tips->lower_edge_changed.connect(this, &ArsenalHud::_place_notices);
    if (const GameToastLayer* toasts = _toasts())
        toasts->column().resized.connect(this, &ArsenalHud::_place_notices);
    // Returns true only for a tap that really closed the sheet; for any other input it reports
    // that nothing was done.
    const auto close_sheet = [this](const InputEvent& event) {
        const bool closes = event.is_tap_down() && _sheet.is_open();
        if (closes)
            _sheet.close();
        return closes;
    };
    tree().input().listen(*this, Input::REST, close_sheet, input_order::BESIDE_SHEET);
    _refresh();
}

void ArsenalHud::_follow_events()
{
    auto& events = service<GameEvents>();
    events.freestyle_state_changed.connect(this, &ArsenalHud::_refresh_soon);
    events.freestyle_stuck.connect(this, &ArsenalHud::_refresh_soon);
    events.dice_pool_changed.connect(this, &ArsenalHud::_refresh_soon);
    events.presentation_busy_changed.connect(this, &ArsenalHud::_refresh_soon);
    events.seat_handed_to_ai.connect(this, &ArsenalHud::_refresh_soon);
    events.seat_reclaimed_from_ai.connect(this, &ArsenalHud::_refresh_soon);
    events.freestyle_event.connect(this, &ArsenalHud::_on_event);
    events.freestyle_choice_requested.connect(
        this, [this](int seat, const std::string& item, int) { _ask_for_room(seat, item_named(item)); });
    events.freestyle_choice_resolved.connect(this, &ArsenalHud::_close_choice);
    events.freestyle_portal_requested.connect(this, &ArsenalHud::_ask_about_portal);
    events.freestyle_portal_resolved.connect(this, &ArsenalHud::_close_portal);
    // The comparison with the former state prevents a second warning if the same state is
    // announced again.
    events.turn_state_changed.connect(this, [this](TurnState former, TurnState state) {
        if (state == TurnState::WAITING_FOR_ROLL && former != state)
            _warn_of_frozen();
        _refresh_soon();
    });
    // Only the viewer's own sheet closes at the end of their turn. A sheet about another player's
    // item stays open, as does the viewer's when someone else's turn ends.
    events.turn_ended.connect(this, [this](int previous) {
        if (previous == _sheet_seat && previous == _viewer)
            _sheet.close();
    });
    events.net_intent_rejected.connect(this, [this](const std::string& reason, int op, int) {
        const bool is_answered = reason == "item_no_choice_pending"; // by the server, as the time was up
        if (MatchIntents::is_item_intent(op) && !is_answered)
            _hint.flash(reason_text(reason), true);
    });
    events.game_over.connect(this, [this] {
        _targeting.cancel_targeting();
        for (Control* part : std::initializer_list<Control*>{this, &_bag, &_pass})
            part->hide();
        for (const auto& [seat, mini] : std::exchange(_minis, {})) // so that no later refresh shows them again
            mini->hide();
    });
}

void ArsenalHud::_connect_card(ItemCard& card)
{
    card.pressed_down.connect(this, &ArsenalHud::_press_card);
    card.press_moved.connect(this, &ArsenalHud::_move_press);
    card.press_ended.connect(this, &ArsenalHud::_end_press);
}

// Viewer --------------------------------------------------------------------------------------------------------------

ArsenalSession* ArsenalHud::_session() const
{
    // Null if the match has no arsenal or one of another type, so callers that can run at such a
    // time have to check it.
    return dynamic_cast<ArsenalSession*>(_turns.arsenal());
}

/// Returns the seat of the person at the screen. Online it never changes. Otherwise it is the active player, or, while
/// computers play, the person who played last.
int ArsenalHud::_find_viewer()
{
    if (_setup.mode == GameSetup::ONLINE && !_setup.spectating && _setup.local_seat >= 0)
        return _setup.local_seat;
    const int active = _turns.active_player();
    if (!_setup.is_ai(active))
        _last_person = active;
    // Nobody has played yet, so the first person in seat order is taken. If a computer on seat 0
    // begins and people sit on 1 and 2, the viewer is 1 until seat 2 has its turn. With computers
    // only, _last_person stays -1 and the active seat is shown.
    if (_last_person < 0)
        for (const int seat : _session()->active_seats())
            if (_last_person < 0 && !_setup.is_ai(seat))
                _last_person = seat;
    return _last_person >= 0 ? _last_person : active;
}

// True only during the seat's own turn and if it is played on this device. The -1 of a viewer not
// yet known gives false.
bool ArsenalHud::_may_act(int seat) const
{
    return seat >= 0 && seat == _turns.active_player() && _setup.is_played_here(seat);
}

// Turns the match's reason for a refusal into a look. Without a reason the card is READY; missing
// dice give WAIT; a matter of turn or phase gives IDLE, as the item itself is not at fault; any
// other reason gives LOCKED. The match is asked by slot alone, without a seat, so _may_act has to
// come first.
ItemCard::State ArsenalHud::_state_of(int slot) const
{
    if (!_may_act(_viewer))
        return ItemCard::IDLE;
    const std::string reason = _turns.freestyle_check_activation(slot);
    if (reason == "turbo_needs_dice")
        return ItemCard::WAIT;
    if (reason == "wrong_phase" || reason == "not_your_turn")
        return ItemCard::IDLE;
    return reason.empty() ? ItemCard::READY : ItemCard::LOCKED;
}

// Display -------------------------------------------------------------------------------------------------------------

void ArsenalHud::_refresh_soon()
{
    // All callers share the key "refresh", so a burst of events needs just one refresh, which runs
    // after the handlers have returned.
    tree().defer_once(*this, "refresh", [this] { _refresh(); });
}

void ArsenalHud::_refresh()
{
    if (!_session() || !_turns.board_manager())
        return;
    // While the board presents, both the bags and the viewer stay as they were; the other steps
    // still run with the old copy.
    if (!_turns.is_presenting())
        _copy_bags();
    // Has to run after the copy and before the steps below, which read the targeting's mode and
    // slot. If the aim ended later, its card would still be shown as taken out and the pass button
    // would stay hidden.
    _targeting.check_again();
    _show_bags();
    _show_stuck();
    _fill_sheet();
    // Comes after _show_stuck, because the text depends on whether the pass button is visible.
    _guide();
    interface().lay_out(); // the guidance may have changed its number of lines
    _place_panels();
}

void ArsenalHud::_copy_bags()
{
    const ArsenalSession& session = *_session();
    // Stores the new viewer and compares it with the former one in a single step, so the block
    // runs only when the seat changes.
    if (const int viewer = _find_viewer(); std::exchange(_viewer, viewer) != viewer) {
        // The former player's press and aim must not use an item of the next player.
        if (const auto press = std::exchange(_press, {}))
            _bag.card(press->slot)->set_lifted(false);
        _targeting.cancel_targeting();
    }
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        _bags[std::size_t(seat)] = session.inventory.items_of(seat);
    std::vector<int> frozen;
    for (const auto& freeze : session.pawn_effects.frozen)
        frozen.push_back(freeze.pawn_id);
    _badges.show_frozen(frozen);
    // The question can lose its ground without an answer from this panel, so it closes as soon as
    // the session has no pending portal.
    if (_portal.is_visible() && !session.pending_portal(_turns.board_manager()->all_pawns))
        _close_portal();
}

void ArsenalHud::_show_bags()
{
    // Returns a seat's items with NONE in each slot whose item is still in flight. The size of the
    // list before the push is the slot's number: with (2, 1) in _in_flight, seat 2's second item
    // is left out, and the later ones keep their slots.
    const auto shown_items = [&](int seat) {
        std::vector<ItemId> items;
        for (const ItemId item : _bags[std::size_t(seat)]) {
            const std::pair place(seat, int(items.size()));
            items.push_back(std::ranges::find(_in_flight, place) == _in_flight.end() ? item : ItemId::NONE);
        }
        return items;
    };
    // Beside a yard, the bag limits the size of the dice, so the bag's size can't depend on them.
    if (_player_hud.dice_in_bottom_bar())
        _bag.set_card_height(_player_hud.dice_die_size());
    _bag.set_seat(_viewer);
    _pass.set_seat(std::max(_viewer, 0));
    const std::vector<ItemId> own = _viewer >= 0 ? shown_items(_viewer) : std::vector<ItemId>();
    for (std::size_t slot = 0; slot < _bag.cards().size(); slot++) {
        ItemCard& card = *_bag.cards()[slot];
        // The bag can have more cards than the viewer has items, and there are none at all if the
        // viewer is -1. The remaining cards are shown empty.
        const ItemId item = slot < own.size() ? own[slot] : ItemId::NONE;
        card.show_item(_viewer, int(slot), item, _state_of(int(slot)));
        card.set_out(_targeting.slot() == int(slot));
    }
    for (const auto& [seat, mini] : _minis) {
        mini->set_visible(seat != _viewer);
        mini->show_items(shown_items(seat));
    }
}

void ArsenalHud::_show_stuck()
{
    const bool is_stuck = _may_act(_viewer) && !_turns.is_presenting() && _turns.is_freestyle_stuck();
    // Outside a dead end the list is empty, so the loop also removes marks left from an earlier
    // one.
    const std::vector<int> rescue = is_stuck ? _turns.freestyle_rescue_slots() : std::vector<int>();
    for (ItemCard* card : _bag.cards())
        card->set_rescue(std::ranges::find(rescue, card->slot()) != rescue.end());
    // Hidden while the player aims a rescuing item, so that the turn isn't passed by mistake.
    _pass.set_visible(is_stuck && _targeting.mode() == ItemTargeting::NONE);
}

/// Shows only one text: about the item that the player aims, else the open question, else what is still possible.
void ArsenalHud::_guide()
{
    std::string text = _targeting.guidance();
    if (text.empty() && _portal.is_visible())
        text = "Traverser le portail ?";
    if (text.empty() && _pass.is_visible())
        text = _turns.freestyle_rescue_slots().empty() ? "Aucun coup · passe ton tour"
                                                       : "Aucun coup · un objet peut t'aider, ou passe";
    _player_hud.set_helper_override(std::move(text));
}

// Layout --------------------------------------------------------------------------------------------------------------

void ArsenalHud::resize()
{
    // Notices follow the new size at once; everything else waits for the deferred refresh.
    _place_notices();
    _refresh_soon();
}

GameToastLayer* ArsenalHud::_toasts() const
{
    return parent()->find<GameToastLayer>("GameToastLayer");
}

/// Returns the lower edge of tips, toasts and the banner that announces the turn. In landscape, only tips are above the
/// board.
float ArsenalHud::_end_of_notices() const
{
    const auto* tips = find_service<MatchTips>();
    float end = tips ? tips->lower_edge() : 0;
    if (Responsive::is_landscape())
        return end;
    // An empty column is ignored, so its rectangle can't push the notices down.
    if (const GameToastLayer* toasts = _toasts(); toasts && toasts->column().child_count() > 0)
        end = std::max(end, toasts->column().interface_rect().end().y);
    if (const Control& banner = _player_hud.turn_banner(); banner.is_shown())
        end = std::max(end, banner.interface_rect().end().y);
    return end;
}

/// Hints, which can have buttons, go above the bag, near the thumb. In landscape they are only as wide as the room
/// beside the board. Events go above the board or beside it.
void ArsenalHud::_place_notices()
{
    constexpr float EDGE = 8, LANDSCAPE_SHARE = 0.25f, NARROWEST_HINT = 220, WIDEST_HINT = 264;
    // Notices start at 60 or lower. If the tips end at 40, 48 is too high and 60 is used; if they
    // end at 90, the result is 98.
    float top = std::max(60.f, _end_of_notices() + EDGE);
    // Reckons with a bag below each chip, even the viewer's hidden one, so the notices don't jump
    // when the viewer changes.
    for (const auto& [seat, mini] : _minis)
        top = std::max(top, _player_hud.chip_global_rect(seat).end().y + MiniBag::SIDE + 2 * MiniBag::GAP);
    const Sides insets = Responsive::safe_insets();
    const bool is_wide = Responsive::is_landscape();
    const float left = insets.left + EDGE, right = insets.right + EDGE;
    _hint_place.set_packing(Align::END);
    _feed.set_side(is_wide ? Align::START : Align::CENTER);
    // A short screen has no room for both, so the hint covers the text about the turn.
    constexpr float SHORT = 700;
    const Rect text = _player_hud.turn_text_global_rect(), bag = _bag.interface_rect();
    // If the bag begins at 600 and the text about the turn at 560, the hint ends at 556. On a
    // screen 640 high, or without a text, it ends at 596.
    const float above_text =
        (size().y < SHORT || text.is_empty() ? bag.position.y : std::min(text.position.y, bag.position.y)) - 4;
    if (!is_wide) {
        _hint.fit(size().x - left - right);
        _hint.set_horizontal(Align::CENTER);
        _hint_place.place(anchors::TOP_WIDE, {left, top, -right, above_text});
        return _feed.place(anchors::TOP_WIDE, {left, top, -right, top});
    }
    const Rect board = _camera.board_rect_at_rest();
    const bool is_left = bag.center().x < size().x / 2;
    const float room = is_left ? board.position.x - left : size().x - right - board.end().x;
    // The free room is measured on the bag's side of the board. Room of 240 is used as it is; 180
    // becomes 220, which may reach over the board, and 400 becomes 264.
    const float width = std::clamp(room, NARROWEST_HINT, WIDEST_HINT);
    _hint.fit(width);
    _hint.set_horizontal(is_left ? Align::START : Align::END);
    if (is_left)
        _hint_place.place(anchors::TOP_LEFT, {left, 0, left + width, above_text});
    else
        _hint_place.place(anchors::TOP_RIGHT, {-right - width, 0, -right, above_text});
    // A quarter of the width, but at least 210: a width of 1000 gives 250, while 800 would give
    // 200 and so gets 210.
    _feed.place(anchors::TOP_LEFT, {left, top, left + std::max(LANDSCAPE_SHARE * size().x, 210.f), top});
}

/// The bag and the dice stay bright while the player aims or chooses.
void ArsenalHud::_keep_bright()
{
    const bool is_aiming = _targeting.mode() != ItemTargeting::NONE;
    std::vector<Rect> places;
    if (is_aiming || _choice.is_visible())
        places.push_back(_bag.interface_rect());
    // The tray stays dark if the pool is empty, as there are no dice to look at or aim at.
    if (is_aiming && !_turns.dice_pool().empty())
        places.push_back(_player_hud.dice_tray_global_rect());
    _overlay.set_bright(std::move(places));
}

void ArsenalHud::_place_panels()
{
    _keep_bright();
    _place_notices();
    // In landscape, the bags below the plates touch the board. A pawn on its farthest row, which is about one cell
    // high, has to remain selectable.
    const Rect board = _camera.board_rect_at_rest();
    // The board's upper edge, less one cell. With the edge at 100 and cells of 20, this is 80: a
    // bag that ends at 70 may reach 10 further, up to MAX_REACH, and one that ends at 90 gets 0.
    const float pawns = board.position.y - board.size.y / LudoBoardLayout::SIZE;
    for (const auto& [seat, mini] : _minis)
        mini->reach = std::clamp(pawns - mini->interface_rect().end().y, 0.f, MiniBag::MAX_REACH);
    const Rect bag = _bag.interface_rect();
    // So close that no part of the text about the turn is left between the panel and the bag.
    const Vec2 above_bag{bag.end().x, bag.position.y - 4};
    // Has to come before the panels are placed, since the direction of the answers changes the
    // panel's size and so whether it fits above the bag.
    _portal.fit();
    for (ItemPanel* panel : std::initializer_list<ItemPanel*>{&_choice, &_portal})
        panel->stand_above(panel->fits_above(above_bag) ? above_bag : Vec2(bag.position.x - 12, bag.end().y));
    if (!_sheet.is_visible())
        return;
    const Vec2 beside_bag{bag.end().x + 12, bag.end().y};
    // The check for the seat is needed because [] on a map would insert a null pointer for an
    // unknown seat, which the next line would use.
    if (_sheet_seat != _viewer && _minis.contains(_sheet_seat)) {
        const Rect mini = _minis[_sheet_seat]->interface_rect();
        _sheet.stand_below({mini.end().x, mini.end().y + 8});
    } else if (Responsive::is_landscape() && _sheet.fits_beside(beside_bag))
        _sheet.stand_beside(beside_bag);
    else
        _sheet.stand_above(above_bag);
}
