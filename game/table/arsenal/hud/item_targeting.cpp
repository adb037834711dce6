/*
 * Lets the player aim an item, or the mine placed this turn, and use it on the chosen target.
 * `_begin` stores the choice and lights the targets. A drag then goes through `drag_to` and
 * `drop`, while taps go through `touch` and wait for the hint to be confirmed; both ways end in
 * `_use` or `_miss`. The overlay holds the snapped target, which is read back from there. Portals
 * need two steps, with the first cell kept in `_first_portal` meanwhile. The turn manager supplies
 * the valid targets and has the last word on each use.
 */
#include "game/table/arsenal/hud/item_targeting.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/ludo/arsenal_rules/item_effects.h"
#include "game/table/arsenal/hud/item_words.h"
#include "game/table/board/hand/finger_aim.h"
#include "game/table/board/input_order.h"
#include "game/table/hud/player_hud.h"
#include <glm/geometric.hpp>

using TargetKind = ItemDefinition::TargetKind;

static constexpr std::string_view KEPT = "Annulé · l'objet reste dans ton sac";
static constexpr std::string_view MINE_KEPT = "Annulé · ta mine reste où elle est";

ItemTargeting::ItemTargeting(const Tools& tools) : _turns(service<TurnManager>()), _tools(tools) { }

void ItemTargeting::ready()
{
    // Both handlers have the same signature, so one helper can register them. The inner lambda
    // copies `handler`, since it is called long after this function has returned.
    const auto listen = [&](int priority, bool (ItemTargeting::*handler)(const InputEvent&)) {
        tree().input().listen(
            *this, Input::REST, [this, handler](const InputEvent& event) { return (this->*handler)(event); }, priority);
    };
    listen(input_order::FRESH_MINE, &ItemTargeting::_on_press);
    listen(input_order::AIM, &ItemTargeting::_on_board);
    _tools.hint.confirmed.connect(this, [this] {
        // A tap only snaps to a target, and this confirmation uses it. It does nothing during a
        // drag or while no target is snapped.
        if (const int target = _tools.overlay.snapped(); _mode == TAP && target >= 0)
            _use(target);
    });
    _tools.hint.cancelled.connect(this, &ItemTargeting::_miss);
}

const ArsenalSession& ItemTargeting::_session() const
{
    // Needs a running arsenal, as the pointer is dereferenced. `begin_targeting` checks this
    // before it asks for the session.
    return static_cast<const ArsenalSession&>(*_turns.arsenal());
}

// Begin and end -------------------------------------------------------------------------------------------------------

bool ItemTargeting::begin_targeting(int slot, Mode mode)
{
    if (!_turns.arsenal())
        return false;
    // An empty slot has no definition, so `item` is null below and the result is false.
    const ItemId id = _session().inventory.item_at(_turns.active_player(), slot);
    const ItemDefinition* item = ItemCatalog::shared().get_def(id);
    return item && _begin(slot, mode, *item, _turns.freestyle_targets(slot));
}

bool ItemTargeting::begin_mine_move(Mode mode)
{
    const ItemDefinition* mine = ItemCatalog::shared().get_def(ItemId::MINE);
    if (!mine || _turns.freestyle_movable_mine_cell() < 0)
        return false;
    // Slot -1 marks the move of a mine that is already on the board, as no card of the bag belongs
    // to it.
    return _begin(-1, mode, *mine, _turns.freestyle_mine_move_targets());
}

bool ItemTargeting::_begin(int slot, Mode mode, const ItemDefinition& item, std::vector<int> targets)
{
    // Ends the previous choice even if the new one is refused below.
    if (_mode != NONE)
        cancel_targeting();
    // Only items that need a target are refused here. The others have an empty list and are
    // dropped on the dice instead.
    if (item.target_kind != TargetKind::NONE && targets.empty()) {
        _tools.hint.flash(reason_text("no_valid_target"), true);
        return false;
    }
    _mode = mode;
    _slot = slot;
    _item = &item;
    _targets = std::move(targets);
    _is_mine_move = slot < 0;
    // Reads the item, the slot, the targets and `_is_mine_move`, so all of them must be set by
    // now.
    _light();
    const ItemCard* card = _tools.bag.card(slot);
    if (mode == DRAG)
        _tools.aim.take(item.id, card ? std::optional(card->interface_rect()) : std::nullopt);
    _tell();
    changed.emit();
    return true;
}

std::vector<int> ItemTargeting::_hot_cells() const
{
    if (!_is_mine_move)
        return _turns.freestyle_hot_cells(_slot);
    // A mine on the move has no slot to ask the turn manager about, so its target cells are packed
    // into a set for `MineEffect`.
    CellSet cells = 0;
    for (const int cell : _targets)
        cells |= set_of(cell);
    return list_of(MineEffect::reachable_cells(_turns.active_player(), _turns.item_turn().pawns, cells));
}

// Shows the current choice from scratch. Call it again after each change of `_targets` or
// `_first_portal`.
void ItemTargeting::_light()
{
    ArsenalTargetOverlay& overlay = _tools.overlay;
    std::vector<int> frozen, on_ring;
    for (const auto& freeze : _session().pawn_effects.frozen)
        frozen.push_back(freeze.pawn_id);
    for (const Pawn& pawn : _turns.item_turn().pawns)
        if (pawn.state == PawnState::RING)
            on_ring.push_back(pawn.id);
    // Pawn items pass pawn ids as targets, the others pass cells. Once the first portal is chosen,
    // no hot cells are shown for the second.
    if (_item->target_kind == TargetKind::PAWN)
        overlay.begin(ArsenalTargetOverlay::PAWN, _targets, _item->accent);
    else
        overlay.begin(ArsenalTargetOverlay::CELL, _targets, _item->accent,
            _first_portal < 0 ? _hot_cells() : std::vector<int>(), on_ring);
    overlay.set_frozen(std::move(frozen));
    if (_first_portal >= 0)
        overlay.set_anchor_cell(_first_portal, ItemId::PORTAILS);
}

void ItemTargeting::cancel_targeting()
{
    if (_mode == NONE)
        return;
    // Comes before the overlay is cleared and `_item` is dropped, so that the ghost and the
    // preview are taken back while the snapped target is still known.
    _snap_to(-1);
    _tools.overlay.clear();
    _tools.aim.stop();
    _mode = NONE;
    _slot = _bad_cell = _first_portal = -1;
    _item = nullptr;
    _targets.clear();
    _is_mine_move = _is_over_dice = false;
    _taps.cancel();
    // Without this, further moves of the same finger would still count as a drag of the mine.
    _mine_press.reset();
    _tools.hint.withdraw();
    changed.emit();
}

void ItemTargeting::check_again()
{
    // A mine can't be moved any more once there is no movable cell. An item is over when the
    // activation check returns a reason against it. While nothing is aimed, this is false.
    const bool is_over = _is_mine_move ? _turns.freestyle_movable_mine_cell() < 0
                                       : _mode != NONE && !_turns.freestyle_check_activation(_slot).empty();
    if (is_over)
        cancel_targeting();
}

std::string ItemTargeting::guidance() const
{
    if (_mode == NONE)
        return "";
    // The mine comes first, as it would otherwise get the guidance for placing a new mine from the
    // bag.
    return std::string(_is_mine_move ? "Déplace ta mine sur une autre case libre"
            : _first_portal >= 0     ? "Choisis la case du second portail"
                                     : words_for(_item->id).guidance);
}

// Aiming --------------------------------------------------------------------------------------------------------------

void ItemTargeting::_buzz()
{
    if (auto* device = find_service<Device>())
        device->vibrate(10);
}

void ItemTargeting::drag_to(Vec2 point, bool is_touch)
{
    if (_mode != DRAG)
        return;
    ArsenalTargetOverlay& overlay = _tools.overlay;
    const Vec2 aim = finger_aim(point, is_touch);
    // An item without a target is aimed at the dice tray, with 28 added around it so that a near
    // hit counts.
    if (_item->target_kind == TargetKind::NONE) {
        const Rect dice = _tools.player_hud.dice_tray_global_rect();
        const bool is_over = !dice.is_empty() && dice.grown(28).contains(aim);
        // Buzzes only when the aim enters the tray, not on each move within it.
        if (std::exchange(_is_over_dice, is_over) != is_over && is_over)
            _buzz();
        _tools.aim.frame_dice(dice, is_over);
        _tools.aim.carry(aim, is_over ? dice.center() : aim, false);
        return _tell();
    }
    _snap_to(overlay.nearest_target(aim));
    // A cell matters here only if the item aims at cells and nothing is snapped. With targets 3
    // and 7, an aim over cell 5 marks 5 as bad. Over 7, but not snapped, nothing is marked. Off
    // the board, the cell is -1 and so is the bad cell.
    const int cell = _item->target_kind == TargetKind::CELL && overlay.snapped() < 0 ? overlay.cell_at(aim) : -1;
    const int bad_cell = std::ranges::find(_targets, cell) == _targets.end() ? cell : -1;
    if (std::exchange(_bad_cell, bad_cell) != bad_cell)
        overlay.set_bad_cell(bad_cell);
    const bool is_on_target = overlay.snapped() >= 0;
    _tools.aim.carry(aim, is_on_target ? overlay.target_center(overlay.snapped()) : aim, is_on_target);
    _tell();
}

// Changes the snapped target, or releases it with -1. Setting the same target again does nothing,
// so a drag can call this on each move and buzzes once per target.
void ItemTargeting::_snap_to(int target)
{
    ArsenalTargetOverlay& overlay = _tools.overlay;
    if (overlay.snapped() == target)
        return;
    // Everything shown for the old target goes first, as the next one may show something else: a
    // reverser has a preview instead of a ghost.
    overlay.clear_preview();
    overlay.set_ghost(ItemId::NONE);
    overlay.set_ghost_3d(false);
    if (ghost_3d)
        ghost_3d(ItemId::NONE, -1);
    overlay.set_snap(target);
    if (target < 0)
        return;
    _buzz();
    if (_item->id == ItemId::REVERSER)
        return _show_reverse(target);
    overlay.set_ghost(_item->id); // on a phone, the icon is easier to recognise than the 3D preview
    // `ghost_3d` is optional. Its result tells the overlay whether there is a 3D preview as well.
    overlay.set_ghost_3d(ghost_3d && ghost_3d(_item->id, target));
}

/// Shows where each die would take the pawn, and the path there.
void ItemTargeting::_show_reverse(int pawn_id)
{
    const BoardModel* board = _turns.board_manager();
    const Pawn* pawn = board ? board->get_pawn_by_id(pawn_id) : nullptr;
    if (!pawn)
        return;
    std::vector<ArsenalTargetOverlay::Landing> landings;
    int farthest = 0;
    const Json preview = _turns.freestyle_preview(_slot, pawn_id);
    for (const Json& landing : list_in(preview, "landings")) {
        if (!bool_in(landing, "legal"))
            continue;
        const int value = int32_in(landing, "value");
        const bool captures = bool_in(landing, "capture");
        // Only legal landings count, so the path ends at the farthest one the pawn can really
        // take.
        farthest = std::max(farthest, value);
        landings.push_back({int32_in(landing, "ring_index", -1),
            fmt::format("−{}{}", value, captures ? " · " + tr("capture") : ""), captures});
    }
    std::vector<int> path;
    const int from = RuleEngine::get_ring_index(*pawn);
    // Walks backwards from the pawn. Adding the ring size keeps the index from going below 0: from
    // cell 2, step 5 gives the ring size less 3. Landing cells are left out, as they are shown by
    // themselves: from 20 with landings on 17 and 15, the path is 19, 18 and 16. A negative start
    // gives no path.
    for (int step = 1; from >= 0 && step <= farthest; step++) {
        const int cell = (from - step + BoardConfig::RING_SIZE) % BoardConfig::RING_SIZE;
        if (std::ranges::find(landings, cell, &ArsenalTargetOverlay::Landing::ring_index) == landings.end())
            path.push_back(cell);
    }
    _tools.overlay.set_preview(std::move(path), std::move(landings));
}

// Using ---------------------------------------------------------------------------------------------------------------

void ItemTargeting::drop()
{
    if (_mode != DRAG)
        return;
    const int target = _tools.overlay.snapped();
    // True only for items without a target, which are used with -1. Dropped elsewhere, they have
    // no snapped target and count as a miss.
    if (_is_over_dice)
        return _use(-1);
    if (target < 0)
        return _miss();
    if (_item->id != ItemId::PORTAILS)
        return _use(target);
    // Either way the mode is `TAP` afterwards: the drag is over, but the aiming goes on.
    if (!set_portal_first(target)) { // the player can touch another cell
        _mode = TAP;
        _tools.aim.stop();
        _snap_to(-1);
    }
}

void ItemTargeting::_miss()
{
    // Chosen before `cancel_targeting`, which resets `_is_mine_move`. The message is flashed after
    // it, because cancelling also withdraws the hint.
    const std::string_view text = _is_mine_move ? MINE_KEPT : KEPT;
    _tools.aim.fly_home();
    cancel_targeting();
    _tools.hint.flash(tr(text));
}

void ItemTargeting::_use(int target)
{
    // Copies of what `cancel_targeting` is about to reset.
    const int slot = _slot, first = _first_portal;
    const bool is_move = _is_mine_move;
    cancel_targeting(); // first, as using an item can already start the next choice
    // For portals, the first cell is passed as the target and the cell chosen now as the last
    // argument.
    const ItemResult result = is_move ? _turns.freestyle_move_mine(target)
        : first >= 0                  ? _turns.freestyle_activate(slot, first, false, target)
                                      : _turns.freestyle_activate(slot, target);
    if (!result.ok)
        _tools.hint.flash(reason_text(result.reason), true);
    else if (is_move)
        _tools.hint.flash(tr("Mine déplacée"));
}

void ItemTargeting::touch(Vec2 point)
{
    if (_mode == NONE)
        return;
    ArsenalTargetOverlay& overlay = _tools.overlay;
    constexpr float BROAD = 1.35f; // fingers are imprecise
    const int target = overlay.nearest_target(point, BROAD);
    const int cell = overlay.cell_at(point);
    // The first portal needs no confirmation: a touch on a valid cell goes straight on to the
    // second step.
    if (_item->id == ItemId::PORTAILS && _first_portal < 0 && target >= 0) {
        set_portal_first(target);
        return;
    }
    // Touching the first portal again takes it back.
    if (_first_portal >= 0 && cell == _first_portal) {
        portal_back();
        return _tools.hint.flash(tr("Premier portail retiré : choisis-en un autre"));
    }
    if (target >= 0) {
        _snap_to(target);
        return _tell();
    }
    // A touch beside the targets is explained only for items that aim at cells, and only on a
    // cell. Anything else is ignored.
    if (_item->target_kind != TargetKind::CELL || cell < 0)
        return;
    // Touching the cell where the mine already is means leaving it there.
    if (_is_mine_move && cell == _turns.freestyle_movable_mine_cell())
        return _miss();
    _tools.hint.flash(tr(_why_not(cell)), true);
}

bool ItemTargeting::set_portal_first(int cell)
{
    // Asked before anything changes, so that a refusal leaves the targets and the mode as they
    // were.
    std::vector<int> partners = _turns.freestyle_portal_partner_cells(_slot, cell);
    if (partners.empty()) {
        _tools.hint.flash(tr("Aucune case pour le second portail : choisis-en une autre"), true);
        return false;
    }
    _mode = TAP;
    _snap_to(-1);
    _tools.aim.stop();
    // Must be set before `_light`, which shows the anchor and drops the hot cells because of it.
    _first_portal = cell;
    _bad_cell = -1;
    _targets = std::move(partners);
    _light();
    _buzz();
    _tell();
    changed.emit();
    return true;
}

void ItemTargeting::portal_back()
{
    if (_first_portal < 0)
        return;
    _snap_to(-1);
    _first_portal = _bad_cell = -1;
    // `_targets` holds the partners of the removed portal, so the cells for a first one are asked
    // for again.
    _targets = _turns.freestyle_targets(_slot);
    _light();
    _tell();
    changed.emit();
}

// Input on the board --------------------------------------------------------------------------------------------------

/// False if a pawn stands on the mine, so that the player can still choose the pawn.
bool ItemTargeting::_is_on_fresh_mine(Vec2 point)
{
    // Negative if no mine can be moved now.
    const int cell = _turns.freestyle_movable_mine_cell();
    return cell >= 0 && _tools.overlay.cell_at(point) == cell
        && RuleEngine::get_pawns_on_ring_index(cell, _turns.item_turn().pawns).empty();
}

/// Picks up the mine that was placed this turn. This comes before the camera and the pawns see the event.
bool ItemTargeting::_on_press(const InputEvent& event)
{
    constexpr float DRAG_THRESHOLD = 8;
    // The press is only remembered, as it isn't known yet whether it becomes a drag or a tap. The
    // event counts as handled all the same.
    if (event.is_tap_down() && _mode == NONE && _is_on_fresh_mine(event.position)) {
        _mine_press = event;
        return true;
    }
    // Other fingers are left to the other listeners while one holds the mine.
    if (!_mine_press || event.finger != _mine_press->finger)
        return false;
    if (event.kind == InputEvent::Kind::MOVE) {
        // Below the threshold the press can still become a tap, and `drag_to` ignores the move
        // because the mode isn't `DRAG`. If the mine can't be moved after all, the press is
        // forgotten.
        if (_mode == NONE && glm::distance(event.position, _mine_press->position) >= DRAG_THRESHOLD
            && !begin_mine_move(DRAG))
            _mine_press.reset();
        drag_to(event.position, event.is_touch());
        return true;
    }
    if (!event.is_tap_up())
        return false;
    // Forgotten before the tap branch below, which leaves the mode at `TAP` for the next touches.
    // A cancelled press that never became a drag has no effect.
    _mine_press.reset();
    if (_mode == DRAG)
        event.is_cancelled ? _miss() : drop();
    else if (!event.is_cancelled)
        begin_mine_move(TAP);
    return true;
}

/// Taps choose targets. Other gestures still move the camera, which sees events first.
bool ItemTargeting::_on_board(const InputEvent& event)
{
    if (_mode != TAP)
        return false;
    if (_taps.feed(event, [] { return true; }))
        touch(event.position);
    // While the player chooses by tapping, pointer events count as handled even if they don't
    // complete a tap.
    return event.is_pointer();
}
