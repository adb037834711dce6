/*
 * Runs the item interface of a match: the viewer's bag, small bags below the other seats' chips,
 * the sheet of an item, targeting, and the questions about pickups and portals. Changes in the
 * game lead to `_refresh`, which copies the session into `_viewer` and `_bags` and redraws the
 * rest from there. That copy waits while the game is presenting, so the bags don't run ahead of
 * what is seen. A press on a card becomes either a drag that targets or, if released in place, the
 * opened sheet.
 */
#include "game/arsenal/hud/arsenal_hud.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/world/world_view.h"
#include "game/arsenal/hud/item_words.h"
#include "game/arsenal_rules/arsenal_events.h"
#include "game/board/pawns/pawn_controller.h"
#include "game/display/responsive.h"
#include "game/hud/player_hud.h"
#include "game/match/match_intents.h"
#include "game/rules/player_palette.h"
#include "game/widgets/motion/button_juice.h"
#include "game/widgets/motion/motion.h"
#include "game/widgets/motion/motion_presets.h"
#include "game/widgets/motion/sounds.h"
#include <glm/geometric.hpp>

ArsenalHud::ArsenalHud(PlayerHUD& player_hud, PawnController& pawns)
    : _turns(service<TurnManager>()),
      _setup(service<GameSetup>()),
      _player_hud(player_hud),
      _targeting(add<ItemTargeting>(ItemTargeting::Tools{_overlay, _aim, _hint, _bag, _player_hud}))
{
    set_name("ArsenalHud");
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    _hint_place.set_pointer_mode(PointerMode::IGNORE);
    _overlay.pawns = pawns;
    _badges.pawns = pawns;
    _bag.card_added.connect(this, &ArsenalHud::_connect_card);
    ButtonJuice::attach(*this);
}

void ArsenalHud::ready()
{
    // The slot count comes from the session's config, so the session has to exist before this
    // runs.
    _bag.set_slot_count(_session()->config.slot_count);
    _player_hud.stand_by_dice(_bag, _pass);
    for (const int seat : _turns.board_manager()->active_players) {
        // The player HUD takes ownership of the small bag; `_minis` only points to it.
        auto made = std::make_unique<MiniBag>(_session()->config.slot_count);
        MiniBag& mini = *made;
        _player_hud.hang_below_chip(seat, std::move(made));
        mini.slot_pressed.connect(this, [this, seat](int slot) {
            // During targeting a press on a small bag does nothing, since `_fill_sheet` would
            // close the sheet again at once.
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
    // The new item can be dropped on a card up to 14 units away, and only on one that holds an
    // item. With no card in reach, or an empty one, the question stays open.
    _choice.dropped.connect(this, [this](Vec2 place) {
        constexpr float REACH = 14;
        const ItemCard* card = _bag.card_at(place, REACH);
        if (card && card->state() != ItemCard::EMPTY)
            return _resolve_pickup("replace", card->slot());
        _choice.take_back();
    });
    _portal.answered.connect(this, [this](bool traverses) {
        // Closed before the answer is passed on, so events that the answer triggers already find
        // the question gone.
        _close_portal();
        _turns.freestyle_resolve_portal(traverses);
    });
    _player_hud.resized.connect(this, &ArsenalHud::_refresh_soon);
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
    events.freestyle_choice_resolved.connect(this, [this] {
        _choice.hide();
        _refresh();
    });
    events.freestyle_portal_requested.connect(this, &ArsenalHud::_ask_about_portal);
    events.freestyle_portal_resolved.connect(this, &ArsenalHud::_close_portal);
    events.turn_state_changed.connect(this, [this](TurnState former, TurnState state) {
        // Warns on entering the state; a repeated signal for the same state only refreshes.
        if (state == TurnState::WAITING_FOR_ROLL && former != state)
            _warn_of_frozen();
        _refresh_soon();
    });
    events.net_intent_rejected.connect(this, [this](const std::string& reason, int op, int) {
        if (MatchIntents::is_item_intent(op))
            _hint.flash(reason_text(reason), true);
    });
    events.game_over.connect(this, [this] {
        _targeting.cancel_targeting();
        // The bag and the pass button were handed to the player HUD, as were the small bags below,
        // so hiding this control alone would leave them on screen.
        for (Control* part : std::initializer_list<Control*>{this, &_bag, &_pass})
            part->hide();
        for (const auto& [seat, mini] : _minis)
            mini->hide();
    });
}

void ArsenalHud::_connect_card(ItemCard& card)
{
    card.pressed_down.connect(this, &ArsenalHud::_press_card);
    card.press_moved.connect(this, &ArsenalHud::_move_press);
    card.press_ended.connect(this, &ArsenalHud::_end_press);
}

// Whose bag it is -----------------------------------------------------------------------------------------------------

ArsenalSession* ArsenalHud::_session() const
{
    return dynamic_cast<ArsenalSession*>(_turns.arsenal());
}

/// Who holds the device: online always the same; else whose turn it is, and while computers play, who played last.
int ArsenalHud::_find_viewer()
{
    if (_setup.mode == GameSetup::ONLINE && !_setup.spectating && _setup.local_seat >= 0)
        return _setup.local_seat;
    const int active = _turns.active_player();
    // Example for a shared device with people at seats 0 and 2 and a computer at 1: the viewer is
    // 0, stays 0 while seat 1 plays, then becomes 2.
    if (!_setup.is_ai(active))
        _last_person = active;
    // If a computer starts, no person has played yet, so the first one among the active seats is
    // taken. With computers only, the view follows the active seat.
    if (_last_person < 0)
        for (const int seat : _session()->active_seats())
            if (_last_person < 0 && !_setup.is_ai(seat))
                _last_person = seat;
    return _last_person >= 0 ? _last_person : active;
}

bool ArsenalHud::_may_act(int seat) const
{
    return seat >= 0 && seat == _turns.active_player() && _setup.is_played_here(seat);
}

// Turns the reason for a refused activation into a look: no reason means READY, missing dice for
// turbo WAIT, and a wrong moment IDLE. Whatever else forbids the item makes it LOCKED.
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

// What is shown -------------------------------------------------------------------------------------------------------

void ArsenalHud::_refresh_soon()
{
    // The callers share one key, so that a burst of events needn't redraw everything each time.
    tree().defer_once(*this, "refresh", [this] { _refresh(); });
}

void ArsenalHud::_refresh()
{
    if (!_session() || !_turns.board_manager())
        return;
    // While something is being presented the old copy stays, and only `_fly` writes a granted item
    // into it.
    if (!_turns.is_presenting())
        _take_bags();
    // The order of these steps matters: `_show_stuck` sets the pass button that `_guide` asks
    // about, and `_fill_sheet` may close the sheet that `_place_panels` would otherwise place.
    _targeting.check_again();
    _show_bags();
    _show_stuck();
    _fill_sheet();
    _guide();
    _place_panels();
}

void ArsenalHud::_take_bags()
{
    const ArsenalSession& session = *_session();
    _viewer = _find_viewer();
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        _bags[std::size_t(seat)] = session.inventory.items_of(seat);
    std::vector<int> frozen;
    for (const auto& freeze : session.pawn_effects.frozen)
        frozen.push_back(freeze.pawn_id);
    _badges.show_frozen(frozen);
    // A question that the session no longer holds open would otherwise stay on screen.
    if (_portal.is_visible() && !session.pending_portal(_turns.board_manager()->all_pawns))
        _close_portal();
}

void ArsenalHud::_show_bags()
{
    const auto shown_items = [&](int seat) {
        std::vector<ItemId> items;
        for (const ItemId item : _bags[std::size_t(seat)]) {
            // `items.size()` is the slot now being filled. With slot 1 in flight, a bag of A and B
            // is shown as A and an empty slot until the item lands.
            const std::pair place(seat, int(items.size()));
            items.push_back(std::ranges::find(_in_flight, place) == _in_flight.end() ? item : ItemId::NONE);
        }
        return items;
    };
    _bag.set_card_height(_player_hud.dice_die_size());
    _bag.set_seat(_viewer);
    _pass.set_seat(std::max(_viewer, 0));
    const std::vector<ItemId> own = _viewer >= 0 ? shown_items(_viewer) : std::vector<ItemId>();
    for (std::size_t slot = 0; slot < _bag.cards().size(); slot++) {
        ItemCard& card = *_bag.cards()[slot];
        // The viewer's bag may hold fewer entries than there are cards; the remaining cards are
        // shown empty.
        const ItemId item = slot < own.size() ? own[slot] : ItemId::NONE;
        card.show_item(_viewer, int(slot), item, _state_of(int(slot)));
        card.set_out(_targeting.slot() == int(slot));
    }
    for (const auto& [seat, mini] : _minis) {
        // The viewer's items are already on the large cards, so his small bag is hidden. It
        // changes when the viewer does.
        mini->set_visible(seat != _viewer);
        mini->show_items(shown_items(seat));
    }
}

void ArsenalHud::_show_stuck()
{
    const bool is_stuck = _may_act(_viewer) && !_turns.is_presenting() && _turns.is_freestyle_stuck();
    // When the player isn't stuck, the empty list clears the rescue marks set earlier.
    const std::vector<int> rescue = is_stuck ? _turns.freestyle_rescue_slots() : std::vector<int>();
    for (ItemCard* card : _bag.cards())
        card->set_rescue(std::ranges::find(rescue, card->slot()) != rescue.end());
    // Hidden while an item is being aimed. The end of targeting triggers a refresh, which brings
    // the button back.
    _pass.set_visible(is_stuck && _targeting.mode() == ItemTargeting::NONE);
}

/// One voice at a time: what the player aims at, what he is asked, what he can still do.
void ArsenalHud::_guide()
{
    std::string text = _targeting.guidance();
    if (text.empty() && _portal.is_visible())
        text = "Traverser le portail ?";
    if (text.empty() && _pass.is_visible())
        text = _turns.freestyle_rescue_slots().empty() ? "Aucun coup · passe ton tour"
                                                       : "Aucun coup · un objet peut t'aider, ou passe";
    // Runs with an empty text too; otherwise the last guidance would stay.
    _player_hud.set_helper_override(std::move(text));
}

// Where it stands -----------------------------------------------------------------------------------------------------

void ArsenalHud::resize()
{
    // The notices move at once; the panels follow with the deferred refresh.
    _place_notices();
    _refresh_soon();
}

/// Beside a board that fills the height. An upright screen has room above the board, and below it for what the player
/// is asked, near his thumb.
void ArsenalHud::_place_notices()
{
    constexpr float EDGE = 8, LANDSCAPE_SHARE = 0.25f;
    float top = 60;
    // The notices begin below the lowest small bag, and not above y = 60.
    for (const auto& [seat, mini] : _minis)
        top = std::max(top, _player_hud.chip_global_rect(seat).end().y + MiniBag::SIDE + 2 * MiniBag::GAP);
    const Sides insets = Responsive::safe_insets();
    const bool is_wide = Responsive::is_landscape();
    const float left = insets.left + EDGE, right = insets.right + EDGE;
    _hint.set_narrow(is_wide);
    _hint.set_horizontal(is_wide ? Align::START : Align::CENTER);
    _hint_place.set_packing(Align::END);
    _feed.set_side(is_wide ? Align::START : Align::CENTER);
    if (is_wide) {
        // A quarter of the width but at least 210: on a screen 1000 wide the notices get 250, on
        // one 800 wide they get 210 rather than 200.
        const float room = left + std::max(LANDSCAPE_SHARE * size().x, 210.f);
        _hint_place.place(anchors::LEFT_WIDE, {left, top, room, -insets.bottom - EDGE});
        return _feed.place(anchors::TOP_LEFT, {left, top, room, top});
    }
    // A short screen has room for one voice at a time.
    constexpr float SHORT = 700;
    const float bag = _bag.interface_rect().position.y;
    // Below a height of 700 the hint may reach down to the bag. On a taller screen it also stays
    // above the turn text: with the bag at 900 and the text at 850, it ends at 846.
    const float above_text =
        (size().y < SHORT ? bag : std::min(_player_hud.turn_text_global_rect().position.y, bag)) - 4;
    _hint_place.place(anchors::TOP_WIDE, {left, top, -right, above_text});
    _feed.place(anchors::TOP_WIDE, {left, top, -right, top});
}

void ArsenalHud::_place_panels()
{
    _place_notices();
    const Rect bag = _bag.interface_rect();
    const Vec2 above_bag{bag.end().x, bag.position.y - 12};
    _choice.stand_above(above_bag);
    _portal.fit();
    _portal.stand_above(above_bag);
    if (!_sheet.is_visible())
        return;
    const Vec2 beside_bag{bag.end().x + 12, bag.end().y};
    // Another seat's item is explained below its small bag. The viewer's own goes beside the large
    // bag if the screen is wide and the sheet fits there, otherwise above it.
    if (_sheet_seat != _viewer && _minis.contains(_sheet_seat)) {
        const Rect mini = _minis[_sheet_seat]->interface_rect();
        _sheet.stand_below({mini.end().x, mini.end().y + 8});
    } else if (Responsive::is_landscape() && _sheet.fits_beside(beside_bag))
        _sheet.stand_beside(beside_bag);
    else
        _sheet.stand_above(above_bag);
}

// The player's hand ---------------------------------------------------------------------------------------------------

void ArsenalHud::_press_card(ItemCard& card, const InputEvent& event)
{
    // The order of the checks decides what a press means. A portal question or a running drag
    // blocks it, and a pickup question makes it choose the item to replace. During tap targeting
    // it cancels; the same card then does no more, while another card begins a new press.
    if (_portal.is_visible() || _targeting.mode() == ItemTargeting::DRAG)
        return;
    if (_choice.is_visible())
        return _resolve_pickup("replace", card.slot());
    if (_targeting.mode() == ItemTargeting::TAP) {
        const bool is_same = _targeting.slot() == card.slot();
        _targeting.cancel_targeting();
        if (is_same)
            return _hint.flash(tr("Annulé · l'objet reste dans ton sac"));
    }
    _sheet.close();
    _press = {card.slot(), event.position, event.is_touch()};
    card.set_lifted(true);
}

void ArsenalHud::_move_press(const InputEvent& event)
{
    constexpr float DRAG_THRESHOLD = 8;
    if (!_press)
        return;
    if (_targeting.mode() == ItemTargeting::NONE) {
        // Small movements still count as a tap: 5 right and 5 down is a distance of about 7.1, so
        // nothing starts, while 6 and 6 is about 8.5 and starts the drag.
        if (glm::distance(event.position, _press->start) < DRAG_THRESHOLD)
            return;
        ItemCard& card = *_bag.card(_press->slot);
        const std::string reason = _may_act(_viewer) ? _turns.freestyle_check_activation(card.slot()) : "not_your_turn";
        if (!reason.empty()) {
            card.shake();
            _hint.flash(reason_text(reason), true);
        }
        // Forgetting the press makes the later moves and the release do nothing, so a refused drag
        // doesn't end by opening the sheet.
        if (!reason.empty() || !_targeting.begin_targeting(card.slot(), ItemTargeting::DRAG)) {
            card.set_lifted(false);
            _press.reset();
            return;
        }
    }
    _targeting.drag_to(event.position, _press->is_touch);
}

void ArsenalHud::_end_press(const InputEvent& event)
{
    // The press is cleared before anything is done with it, so a second end event finds nothing to
    // act on.
    const auto press = std::exchange(_press, {});
    if (!press)
        return;
    _bag.card(press->slot)->set_lifted(false);
    // A release completes the drag or, without one, opens the sheet; a cancelled event does
    // neither.
    if (_targeting.mode() == ItemTargeting::DRAG)
        event.is_cancelled ? _targeting.cancel_targeting() : _targeting.drop();
    else if (!event.is_cancelled)
        open_sheet(_viewer, press->slot);
}

// The sheet that explains an item -------------------------------------------------------------------------------------

void ArsenalHud::open_sheet(int seat, int slot)
{
    if (!_session() || _session()->inventory.item_at(seat, slot) == ItemId::NONE)
        return;
    _sheet_seat = seat;
    _sheet_slot = slot;
    // Shown before it is filled, because `_fill_sheet` ignores a hidden sheet. Filling may close
    // it again, for example while a question is open, and then `_place_panels` leaves it alone.
    _sheet.show();
    _fill_sheet();
    _place_panels();
    MotionPresets::play_enter(_sheet, MotionPresets::POPUP);
}

void ArsenalHud::_fill_sheet()
{
    if (!_sheet.is_visible())
        return;
    // Reads the session rather than `_bags`, so the sheet closes at the next refresh after its
    // item is gone, even if the bags still show the item.
    const ItemId id = _session()->inventory.item_at(_sheet_seat, _sheet_slot);
    const ItemDefinition* item = ItemCatalog::shared().get_def(id);
    const bool is_own = _sheet_seat == _viewer;
    if (!item || _targeting.mode() != ItemTargeting::NONE || _choice.is_visible() || _portal.is_visible())
        return _sheet.close();
    ItemSheet::Content content{.item = *item};
    if (!is_own) {
        content.owner = PlayerPalette::shared().player_name(_sheet_seat);
        content.note = tr("%s pourra l'activer à son tour.", content.owner);
    } else if (_may_act(_viewer)) {
        const std::string reason = _turns.freestyle_check_activation(_sheet_slot);
        // The button is there even if the item can't be used now; the note then gives the reason.
        // Outside his turn, the viewer's own item gets neither.
        content.has_button = true;
        content.is_refusal = !reason.empty();
        content.note = !reason.empty() ? reason_text(reason)
            : id == ItemId::TURBO      ? tr("Dice Pool : %s", turbo_text(_turns, _sheet_slot))
                                       : tr("Plus rapide : %s.", tr(words_for(id).tip));
    }
    _sheet.show_item(content);
}

void ArsenalHud::_use_from_sheet()
{
    // Looked up again, because the slot may have been emptied since the sheet was filled.
    const ItemDefinition* item = ItemCatalog::shared().get_def(_session()->inventory.item_at(_sheet_seat, _sheet_slot));
    _sheet.close();
    if (!item)
        return;
    // An item that needs a target isn't used yet: it goes into tap targeting, while the others are
    // activated at once.
    if (item->target_kind != ItemDefinition::TargetKind::NONE) {
        _targeting.begin_targeting(_sheet_slot, ItemTargeting::TAP);
        return;
    }
    if (const ItemResult result = _turns.freestyle_activate(_sheet_slot); !result.ok)
        _hint.flash(reason_text(result.reason), true);
}

// Questions -----------------------------------------------------------------------------------------------------------

void ArsenalHud::_ask_for_room(int seat, ItemId item)
{
    if (_setup.is_ai(seat))
        return;
    _targeting.cancel_targeting();
    _choice.ask(item, _bag.cards().front()->size());
    // Comes after the question is asked, so that the refresh closes an open sheet and places the
    // question above the bag.
    _refresh();
    MotionPresets::play_enter(_choice, MotionPresets::POPUP);
    _overlay.begin(ArsenalTargetOverlay::CELL, {}, {});
    // The bag stays bright under the overlay because its cards are possible answers.
    _overlay.set_bright({_bag.interface_rect()});
    Sounds::play("sfx_notification");
}

void ArsenalHud::_resolve_pickup(std::string_view action, int slot)
{
    // If the rules don't accept the answer, the question stays open and can be answered again.
    if (!_turns.freestyle_resolve_pickup(action, slot))
        return _choice.take_back();
    if (action == "refuse")
        _feed.tell({_viewer, ItemId::NONE, tr("Objet laissé · la caisse est consommée")});
    _choice.hide();
    _overlay.clear();
    _refresh();
}

void ArsenalHud::_ask_about_portal(int seat, int pawn_id, int from, int to)
{
    if (!_setup.is_played_here(seat) || !_session())
        return;
    const Pawn* pawn = _turns.board_manager()->get_pawn_by_id(pawn_id);
    // How far the portal would move the pawn, in the pawn's own progress: from 10 to a cell at 24
    // gives 14, and a negative number means that it goes back. An unknown pawn gives 0.
    const int jump = pawn ? ArsenalSession::progress_on_ring(pawn->player, to) - pawn->progress : 0;
    _targeting.cancel_targeting();
    _portal.ask(jump);
    _refresh();
    MotionPresets::play_enter(_portal, MotionPresets::POPUP);
    const ItemDefinition* portals = ItemCatalog::shared().get_def(ItemId::PORTAILS);
    _overlay.begin(ArsenalTargetOverlay::CELL, {to}, portals ? portals->accent : Color(), {to}, {pawn_id});
    _overlay.set_anchor_cell(from, ItemId::PORTAILS);
    _overlay.set_snap(to);
    Sounds::play("sfx_notification");
}

void ArsenalHud::_close_portal()
{
    // The answer, the resolved event and the refresh can each close the same question. Without
    // this check, a late call would clear the overlay of a targeting that has begun since.
    if (!_portal.is_visible())
        return;
    _portal.hide();
    _overlay.clear();
    _refresh_soon();
}

// What happens --------------------------------------------------------------------------------------------------------

void ArsenalHud::_on_event(const Json& event)
{
    using namespace arsenal_event;
    const std::string type = text_in(event, "type");
    const int seat = int32_in(event, "seat", -1), cell = int32_in(event, "ring_index", -1);
    const bool is_from_box = type == ITEM_GRANTED && text_in(event, "source") == "box";
    // Remembered for the grant that follows, which may come without a cell of its own.
    if (type == BOX_TAKEN)
        _box_cell = cell;
    if (auto line = feed_line_of(event, [this](int player) { return _setup.is_played_here(player); }))
        _feed.tell(std::move(*line));
    if (type == MINE_PLACED && _setup.is_played_here(seat))
        _hint.flash(tr("Mauvaise case ? Touche ta mine pour la déplacer avant la fin du tour"));
    if (is_from_box)
        _fly(seat, int32_in(event, "slot", -1), item_named(text_in(event, "item_id")), cell >= 0 ? cell : _box_cell);
    _refresh_soon();
}

Task<> ArsenalHud::_fly(int seat, int slot, ItemId item, int ring_index)
{
    const Bag* bag = BoardConfig::is_seat(seat) ? &_bags[std::size_t(seat)] : nullptr;
    if (!bag || slot < 0 || slot >= bag->size())
        co_return;
    ItemCard* card = seat == _viewer ? _bag.card(slot) : nullptr;
    Control* to = card ? card : _minis.contains(seat) ? &_minis[seat]->slot(slot) : nullptr;
    const Camera* eye = WorldView::camera_on(*this);
    // The index is raised to 0 only to get a valid cell; a negative one still prevents the flight
    // below.
    const Vec3 from = LudoBoardLayout::center_of(LudoBoardLayout::ring_cell(std::max(ring_index, 0)));
    // Written into the copy at once, because `_take_bags` may not run until the presentation is
    // over.
    _bags[std::size_t(seat)][slot] = item;
    // Without a target, a cell to start from or a camera facing it, or with reduced motion, the
    // item simply appears in its slot.
    if (to && eye && ring_index >= 0 && !Motion::reduced() && !eye->is_behind(from)) {
        const std::pair place(seat, slot);
        // While the pair is listed, `_show_bags` leaves the slot empty; erasing it after the
        // flight lets the item appear.
        _in_flight.push_back(place);
        _refresh();
        co_await _flights.fly(item, eye->project(from), *to);
        std::erase(_in_flight, place);
    }
    _refresh();
    if (card)
        card->pop();
}

void ArsenalHud::_warn_of_frozen()
{
    const int seat = _turns.active_player();
    if (!_session() || !_may_act(seat))
        return;
    const auto count = std::ranges::count(_session()->pawn_effects.frozen, seat, &PawnEffects::Freeze::owner);
    if (count > 0)
        _hint.flash(count == 1 ? tr("Un de tes pions est gelé : il ne bouge pas ce tour")
                               : tr("%d de tes pions sont gelés : ils ne bougent pas ce tour", int(count)));
}
