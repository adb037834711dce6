/*
 * Shows the boxes, mines, pawn marks and devices of an arsenal match on the board. refresh()
 * compares the session with the nodes on display, while _on_event() plays the effects. When the
 * session no longer has something that is still shown, the view often keeps it and notes the time
 * in `pending_since`; the matching event then ends it with its effect, or move() ends it quietly
 * once it is overdue. A negative `pending_since` means that nothing is awaited. `_boxes` and
 * `_mines` hold plain pointers by ring cell, so a node must leave its map when it is freed.
 */
#include "game/table/arsenal/board/arsenal_board_view.h"
#include "engine/scene/tree.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/arsenal_rules/arsenal_events.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/arsenal/board/arsenal_device_view.h"
#include "game/table/arsenal/board/pawn_marks.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/variant_marks/effects.h"

using marks::CELL_PITCH;

// Null if the match has no arsenal or one of another type, so callers have to check the result.
static ArsenalSession* _session()
{
    return dynamic_cast<ArsenalSession*>(service<TurnManager>().arsenal());
}

ArsenalBoardView::ArsenalBoardView() : _device_view(add<ArsenalDeviceView>(*this))
{
    set_name("ArsenalBoardView");
}

// Adds nothing and returns null in a match without an arsenal session. Otherwise the board owns
// the view, and the returned pointer is only borrowed.
ArsenalBoardView* ArsenalBoardView::add_to(MatchScene& match)
{
    if (!_session())
        return nullptr;
    auto view = std::make_unique<ArsenalBoardView>();
    // Both are set before the view joins the board, because ready() calls refresh(), which shows
    // nothing without a board manager.
    view->board_manager = match.board_manager();
    view->pawn_controller = match.pawns();
    return static_cast<ArsenalBoardView*>(&match.board().add_child(std::move(view)));
}

void ArsenalBoardView::ready()
{
    auto& events = service<GameEvents>();
    events.freestyle_state_changed.connect(this, &ArsenalBoardView::refresh);
    events.freestyle_event.connect(this, &ArsenalBoardView::_on_event);
    // On a shared device the active player decides which mines are visible, so a change of turn
    // needs a refresh even if no object has changed.
    events.turn_state_changed.connect(this, [this] { refresh(); });
    events.turn_ended.connect(this, [this] { refresh(); });
    // Boxes rise above passing pawns, and devices flatten under them.
    events.presentation_busy_changed.connect(this, [this] { wake(); });
    events.pawn_step.connect(this, [this] { wake(); });
    refresh();
}

// Positions -----------------------------------------------------------------------------------------------------------

Vec3 ArsenalBoardView::ring_world_position(int ring_index) const
{
    return board_manager ? marks::place_on_ring(ring_index) : Vec3(0);
}

// The corners run around the cell, so neighbors in the list share an edge. They are raised by
// HEIGHT_OFFSET above the ring. Empty without a board.
std::vector<Vec3> ArsenalBoardView::ring_cell_corners(int ring_index) const
{
    if (!board_manager)
        return {};
    const Vec3 middle = marks::place_on_ring(ring_index) + UP * marks::HEIGHT_OFFSET;
    constexpr float HALF = CELL_PITCH / 2;
    return {middle + Vec3(-HALF, 0, -HALF), middle + Vec3(HALF, 0, -HALF), middle + Vec3(HALF, 0, HALF),
        middle + Vec3(-HALF, 0, HALF)};
}

// Returns the origin if the pawn has no figure, which can't be told apart from a real position;
// use pawn() to check.
Vec3 ArsenalBoardView::pawn_foot_position(int pawn_id) const
{
    const PawnFigure* figure = pawn(pawn_id);
    return figure ? figure->socket.global_position() : Vec3(0);
}

Vec3 ArsenalBoardView::pawn_world_position(int pawn_id) const
{
    return pawn(pawn_id) ? pawn_foot_position(pawn_id) + UP * (0.3f * CELL_PITCH) : Vec3(0);
}

PawnFigure* ArsenalBoardView::pawn(int pawn_id) const
{
    return pawn_controller ? pawn_controller->get_pawn_body(pawn_id) : nullptr;
}

// Goes through all possible ids and skips those without a figure, so it visits nobody when there
// is no pawn controller.
void ArsenalBoardView::each_pawn(const std::function<void(PawnFigure&)>& visit) const
{
    for (int id = 0; id < PawnList::CAPACITY; id++)
        if (PawnFigure* figure = pawn(id))
            visit(*figure);
}

// State of the match --------------------------------------------------------------------------------------------------

void ArsenalBoardView::refresh()
{
    const ArsenalSession* session = _session();
    if (!session || !board_manager) {
        _clear_all();
        return;
    }
    _sync_boxes(*session);
    _sync_mines(*session);
    _sync_pawn_marks(*session);
    _device_view.sync(*session);
    wake();
}

void ArsenalBoardView::_clear_all()
{
    for (const auto& [cell, box] : _boxes)
        box->queue_free();
    for (const auto& [cell, mine] : _mines)
        mine->queue_free();
    // The maps don't own the nodes, so they are emptied only after each node has been released
    // above. Forgetting the seen mines lets later ones drop in again.
    _boxes.clear();
    _mines.clear();
    _seen_mines.clear();
    each_pawn([](PawnFigure& pawn) {
        ensure_mark<ShieldMark>(pawn, false);
        ensure_mark<ReverseMark>(pawn, false);
    });
    _device_view.clear_all();
    clear_ghost();
}

// Removes the boxes that the session no longer has, then brings each remaining one to one of three
// states: gift shown, opening awaited, or countdown running.
void ArsenalBoardView::_sync_boxes(const ArsenalSession& session)
{
    std::erase_if(_boxes, [&](const auto& entry) {
        const bool is_gone = !session.objects.box_at(entry.first);
        if (is_gone)
            entry.second->queue_free();
        return is_gone;
    });
    // 3 respawn cycles with a cycle length of 4 give a countdown of 12. The minimum of 1 keeps the
    // total from being 0.
    const int full = std::max(1, session.config.box_respawn_cycles * session.cycle_length());
    for (const auto& [cell, available, respawn_in] : session.objects.boxes) {
        // Creates an empty entry for an unknown cell, and that null pointer is what marks the box
        // as new.
        auto& box = _boxes[cell];
        const bool is_new = !box;
        if (is_new)
            box = &add<ItemBox>(cell);
        if (available) {
            // The box is available again, so an opening that was still awaited no longer matters.
            box->pending_since = -1;
            box->total = full;
            if (!box->is_gift_shown())
                box->show_gift(!is_new);
            continue;
        }
        // A box that is already taken when the view first meets it has no opening to play, so its
        // gift is hidden at once.
        if (is_new)
            box->hide_gift();
        else if (box->is_gift_shown() && box->pending_since < 0) {
            // The gift stays visible until BOX_TAKEN arrives. The condition above keeps later
            // refreshes from restarting the wait.
            box->pending_since = _time;
            box->total = full;
        }
        if (box->pending_since < 0) {
            // The total grows if the session reports more than expected: with a total of 12 and 14
            // left, it becomes 14.
            box->total = std::max(box->total, respawn_in);
            box->set_countdown(box->total, respawn_in);
        }
    }
}

// Ends the wait for an opening, with the effect if the event arrived, or without it if the box is
// overdue.
void ArsenalBoardView::_finish_box_open(ItemBox& box, bool celebrate)
{
    box.pending_since = -1;
    const ArsenalSession* session = _session();
    // Reads the session again, because the box can have refilled or vanished during the wait. A
    // refilled box keeps its gift; one that has vanished counts down from 0.
    const auto* state = session ? session->objects.box_at(box.ring_index) : nullptr;
    if (state && state->available)
        return;
    const int left = state ? state->respawn_in : 0;
    box.total = std::max(box.total, left);
    if (celebrate)
        box.open(box.total, left);
    else {
        box.hide_gift();
        box.set_countdown(box.total, left);
    }
}

/// If several players share the screen, they only see the mines of the active player.
bool ArsenalBoardView::_viewer_sees_mine(int owner) const
{
    const auto& setup = service<GameSetup>();
    // Comes first, so that the mines of computer players stay hidden during their own turns too.
    if (setup.is_ai(owner))
        return false;
    return !setup.is_same_device_multiplayer() || owner == service<TurnManager>().active_player();
}

// Mines that the viewer may not see disappear at once, while visible ones that the session has
// dropped wait for their event. After that, the mines of the session are added or updated.
void ArsenalBoardView::_sync_mines(const ArsenalSession& session)
{
    std::erase_if(_mines, [&](const auto& entry) {
        ShownMine& shown = *entry.second;
        const bool is_hidden = !_viewer_sees_mine(shown.owner);
        if (is_hidden)
            shown.queue_free();
        else if (!session.objects.mine_of(shown.owner, shown.ring_index) && shown.pending_since < 0)
            shown.pending_since = _time;
        return is_hidden;
    });
    // Forgets only mines that are gone from the session, not those that are merely hidden. A mine
    // that comes back into view when turns alternate therefore doesn't drop in again, but a later
    // one of the same owner on the same cell does.
    std::erase_if(_seen_mines, [&](const auto& mine) { return !session.objects.mine_of(mine.first, mine.second); });
    for (const auto& mine : session.objects.mines) {
        if (!_viewer_sees_mine(mine.owner))
            continue;
        auto& shown = _mines[mine.ring_index];
        // `exchange` also empties the map entry, so that the block below creates the new figure.
        if (shown && (shown->pending_since >= 0 || shown->owner != mine.owner)) // a new mine has replaced it
            std::exchange(shown, nullptr)->queue_free();
        if (!shown) {
            shown = &add<ShownMine>(mine.ring_index, mine.owner, session.config.mine_lifetime_cycles);
            if (_seen_mines.emplace(mine.owner, mine.ring_index).second)
                shown->drop_in();
        }
        // Rounds up, so that a started cycle still counts: with a cycle length of 4, 5 turns left
        // show 2 cycles and 4 turns show 1.
        shown->set_cycles_left(int(std::ceil(double(mine.turns_left) / session.cycle_length())));
    }
}

// Removes the mine from the map but not from the board, so the caller has to end the node. Returns
// null for a mine that the session still had at the last refresh, which leaves a newer mine on the
// cell untouched.
ShownMine* ArsenalBoardView::_take_pending_mine(int ring_index)
{
    const auto found = _mines.find(ring_index);
    if (found == _mines.end() || found->second->pending_since < 0)
        return nullptr;
    ShownMine* mine = found->second;
    _mines.erase(found);
    return mine;
}

/// A used-up shield stays visible until the event that bursts it. A captured pawn loses its shield without any effect.
void ArsenalBoardView::_sync_shield(PawnFigure& pawn, bool is_shielded)
{
    auto* mark = pawn.socket.at<ShieldMark>(ShieldMark::NAME);
    const Pawn* record = board_manager->get_pawn_by_id(pawn.pawn_id);
    if (mark && !is_shielded && record && record->state != PawnState::CAPTURED) {
        // Set only once, since repeated refreshes would otherwise keep postponing the moment at
        // which the shield is overdue.
        if (mark->pending_since < 0)
            mark->pending_since = _time;
        return;
    }
    // Reached when the pawn is shielded again or was captured. A renewed shield must not be burst
    // by the event of the old one.
    if (mark)
        mark->pending_since = -1;
    ensure_mark<ShieldMark>(pawn, is_shielded);
}

// Bursts only a shield that a refresh has already found to be used up, so the refresh has to come
// before the event.
void ArsenalBoardView::_break_shield(int pawn_id)
{
    const PawnFigure* figure = pawn(pawn_id);
    auto* mark = figure ? figure->socket.at<ShieldMark>(ShieldMark::NAME) : nullptr;
    if (!mark || mark->pending_since < 0)
        return;
    mark->burst();
    marks::throw_sparks(*this, pawn_world_position(pawn_id), marks::SHIELD_COLOR, 12);
}

void ArsenalBoardView::_sync_pawn_marks(const ArsenalSession& session)
{
    each_pawn([&](PawnFigure& pawn) {
        _sync_shield(pawn, session.pawn_effects.has_shield(pawn.pawn_id));
        // Unlike a shield, this mark follows the session directly and waits for no event.
        ensure_mark<ReverseMark>(pawn, session.pawn_effects.is_reversed(pawn.pawn_id));
    });
}

// Events --------------------------------------------------------------------------------------------------------------

void ArsenalBoardView::_on_event(const Json& event)
{
    if (!board_manager)
        return;
    wake();
    _device_view.on_event(event);
    const std::string type = text_in(event, "type");
    // The default is -1 because 0 is a valid cell; an event without a cell must not affect the
    // first one.
    const int cell = int32_in(event, "ring_index", -1);
    if (type == arsenal_event::MINE_TRIGGERED && cell >= 0) {
        const auto mine = _mines.find(cell);
        // The owner is compared because the cell can already show another player's mine, which has
        // to stay.
        if (mine != _mines.end() && mine->second->owner == int32_in(event, "owner", -1)) {
            mine->second->queue_free();
            _mines.erase(mine);
        }
        // Played even if no figure was found, so that a mine hidden from the viewer still explodes
        // visibly.
        marks::explode(*this, marks::place_on_ring(cell), !bool_in(event, "blocked"));
    } else if (type == arsenal_event::MINE_EXPIRED) {
        if (ShownMine* mine = _take_pending_mine(cell))
            mine->sink();
    } else if (type == arsenal_event::MINE_MOVED) {
        // Only clears the old cell. The mine appears at its new place through _sync_mines().
        if (ShownMine* mine = _take_pending_mine(int32_in(event, "from", -1)))
            mine->queue_free();
    } else if (type == arsenal_event::SHIELD_ABSORBED)
        _break_shield(int32_in(event, "pawn_id", -1));
    else if (type == arsenal_event::SHIELD_EXPIRED) {
        // Removes the mark without the burst and sparks of an absorbed hit.
        if (PawnFigure* bare = pawn(int32_in(event, "pawn_id", -1)))
            ensure_mark<ShieldMark>(*bare, false);
    } else if (type == arsenal_event::BOX_TAKEN) {
        if (const auto box = _boxes.find(cell); box != _boxes.end() && box->second->pending_since >= 0)
            _finish_box_open(*box->second, true);
    }
}

// Animation -----------------------------------------------------------------------------------------------------------

void ArsenalBoardView::move(double time, double seconds)
{
    _time += seconds;
    std::vector<Vec3> pawn_feet;
    each_pawn([&](const PawnFigure& pawn) { pawn_feet.push_back(pawn.global_position()); });
    _move_boxes(time, seconds, pawn_feet);
    _move_mines(time);
    _device_view.move(time, seconds, pawn_feet);
    each_pawn([&](PawnFigure& pawn) { _move_marks(pawn, time); });
    _move_ghost(time);
}

void ArsenalBoardView::_move_marks(PawnFigure& pawn, double time)
{
    for (int i = 0; i < pawn.socket.child_count(); i++)
        if (auto* mark = dynamic_cast<PawnMark*>(&pawn.socket.child(i))) {
            mark->fit(pawn);
            mark->move(time);
        }
    // Done after the loop, because removing a mark inside it could change the children that are
    // being counted.
    const auto* shield = pawn.socket.at<ShieldMark>(ShieldMark::NAME);
    if (shield && _is_overdue(shield->pending_since))
        ensure_mark<ShieldMark>(pawn, false);
}

/// Pawns up to this distance from a box are below it.
static constexpr float BOX_OCCUPY_CELLS = 0.6f;

// Compares only x and z, so a pawn in mid-hop still counts as near.
static bool _is_near(Vec3 foot, Vec3 place)
{
    return glm::length(Vec2(foot.x - place.x, foot.z - place.z)) <= BOX_OCCUPY_CELLS * CELL_PITCH;
}

void ArsenalBoardView::_move_boxes(double time, double seconds, const std::vector<Vec3>& pawn_feet)
{
    for (const auto& [cell, box] : _boxes) {
        const Vec3 place = box->position();
        // Without a pawn controller `pawn_feet` is empty, so `has_pawn` also guards the use of the
        // controller below.
        const bool has_pawn = std::ranges::any_of(pawn_feet, [&](Vec3 foot) { return _is_near(foot, place); });
        box->move(time, seconds,
            has_pawn ? pawn_controller->pawn_top_world_near(place, BOX_OCCUPY_CELLS * CELL_PITCH)
                     : std::optional<float>());
        // The event never came: the box switches to its countdown without the opening effect.
        if (_is_overdue(box->pending_since))
            _finish_box_open(*box, false);
    }
}

void ArsenalBoardView::_move_mines(double time)
{
    std::erase_if(_mines, [&](const auto& entry) {
        ShownMine& mine = *entry.second;
        const bool is_over = _is_overdue(mine.pending_since);
        if (is_over)
            mine.queue_free();
        else if (Motion::loops())
            mine.move(time);
        else
            mine.rest();
        return is_over;
    });
}

// Placement previews --------------------------------------------------------------------------------------------------

/// A floating mine without its crater. It is dark, to stand out from the bright cells that can be chosen.
static Node3D& _make_mine_ghost(Node& board, int ring_index)
{
    auto& ghost = board.add<Node3D>();
    ghost.set_name("MineGhost");
    ghost.set_position(marks::place_on_ring(ring_index) + UP * marks::HEIGHT_OFFSET);
    // Lets the parts below be measured in cells: 0.06 is 6% of the cell pitch.
    ghost.set_scale(CELL_PITCH);
    // _move_ghost() finds this part by the name "Body".
    marks::add_part(ghost, "Body", MineFigure::body_mesh(marks::MINE_BODY, marks::MINE_ACCENT), {0, 0.06f, 0});
    marks::add_part(ghost, "Halo", marks::flat_ring(0.3f, 0.4f), {0, 0.02f, 0}, marks::MINE_ACCENT);
    return ghost;
}

// `target` is a ring cell for a mine and a pawn id for a shield. Returns false if there is nothing
// to preview, and by then the previous ghost is gone.
bool ArsenalBoardView::show_ghost(std::string_view item_id, int target)
{
    const std::string key = fmt::format("{}:{}", item_id, target);
    // Repeated calls for the same item and target keep the ghost, so that its animation doesn't
    // restart.
    if (_ghost && key == _ghost_key)
        return true;
    clear_ghost();
    if (target < 0 || !board_manager)
        return false;
    const ItemId item = item_named(item_id);
    PawnFigure* shielded = item == ItemId::SHIELD ? pawn(target) : nullptr;
    if (item == ItemId::MINE)
        _ghost = _make_mine_ghost(*this, target);
    else if (shielded)
        _ghost = shielded->socket.add<ShieldMark>(shielded->head_height() / (shielded->size() * CELL_PITCH), true);
    else
        return false;
    _ghost_key = key;
    wake();
    return true;
}

void ArsenalBoardView::clear_ghost()
{
    if (_ghost)
        _ghost->queue_free();
    _ghost = {};
    // Without this, the key would still name a ghost that is no longer shown.
    _ghost_key.clear();
}

/// Only for mines: the preview of a shield is animated with the other marks on pawns.
void ArsenalBoardView::_move_ghost(double time)
{
    auto* body = _ghost ? _ghost->at<Node3D>("Body") : nullptr;
    if (!body || Motion::reduced())
        return;
    // Floats between 0.03 and 0.13 cells above the ghost's origin. With reduced motion the body
    // stays at the 0.06 it was created with.
    body->set_position({0, 0.08f + 0.05f * float(std::sin(4 * time)), 0});
    body->set_rotation({0, float(1.3 * time), 0});
}
