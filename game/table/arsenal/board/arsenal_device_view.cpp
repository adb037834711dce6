/*
 * Keeps device figures and the frost marks on pawns in step with the match while the board's
 * animations catch up. State arrives through sync, which creates figures at once but only marks
 * missing ones as pending. Events then take a figure out of `_devices` and let it play its ending,
 * and move does the same for figures whose event has not come in time. Freezes wait the other way
 * round: a new one stays in `_pending_freezes` until its event or the timeout lets the mark
 * appear. All waiting times are measured on `_time`, which move advances.
 */
#include "game/table/arsenal/board/arsenal_device_view.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/arsenal_rules/arsenal_events.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/arsenal/board/arsenal_board_view.h"
#include "game/table/arsenal/board/pawn_marks.h"
#include "game/table/variant_marks/effects.h"

using namespace arsenal_shapes;
using marks::CELL_PITCH;

ArsenalDeviceView::ArsenalDeviceView(ArsenalBoardView& board) : _board(board)
{
    set_name("ArsenalDevices");
}

// State of the match --------------------------------------------------------------------------------------------------

void ArsenalDeviceView::sync(const ArsenalSession& session)
{
    _sync_devices(session);
    _sync_frozen(session);
    // Set last, so that the first sync shows what it finds as already there. From then on, new
    // devices drop in and new freezes wait for their event.
    _has_synced = true;
}

DeviceFigure& ArsenalDeviceView::_make_device(const BoardObjects::Device& device)
{
    return add<DeviceFigure>(device);
}

void ArsenalDeviceView::_sync_devices(const ArsenalSession& session)
{
    std::set<std::string> keys;
    const int full = std::max(1, session.config.device_lifetime_cycles * session.cycle_length());
    for (const auto& device : session.objects.devices) {
        const std::string key = DeviceFigure::device_key(device.kind, device.owner, device.cells);
        keys.insert(key);
        auto& shown = _devices[key];
        if (shown && shown->pending_since >= 0) // the match has removed the device and placed the same one again
            std::exchange(shown, nullptr)->queue_free();
        if (!shown) {
            shown = &_make_device(device);
            if (_has_synced)
                shown->drop_in();
        }
        // The total is raised to the turns left if need be. With 2 cycles of 4 turns `full` is 8:
        // 5 turns left give 8 and 5, while 10 turns left give 10 and 10.
        shown->set_gauge(std::max(full, device.turns_left), device.turns_left);
    }
    // Only entries that are not yet waiting get a start time; otherwise each sync would restart
    // the timeout.
    for (const auto& [key, device] : _devices)
        if (device->pending_since < 0 && !keys.contains(key))
            device->pending_since = _time;
}

/// Pawns get their mark once the board has shown how they freeze, or at once if they were frozen from the start.
void ArsenalDeviceView::_sync_frozen(const ArsenalSession& session)
{
    Few<int, 16> frozen;
    for (const auto& freeze : session.pawn_effects.frozen) {
        frozen.add(freeze.pawn_id);
        // Compares with the `_frozen` of the previous sync, so this must run before the assignment
        // below. A pawn that stays frozen is not queued again.
        if (_has_synced && !_frozen.contains(freeze.pawn_id))
            _pending_freezes.emplace(freeze.pawn_id, _time);
    }
    _frozen = frozen;
    std::erase_if(_pending_freezes, [&](const auto& pending) { return !frozen.contains(pending.first); });
    _refresh_frozen();
}

void ArsenalDeviceView::_refresh_frozen()
{
    _board.each_pawn([&](PawnFigure& pawn) {
        ensure_mark<FrostMark>(pawn, _frozen.contains(pawn.pawn_id) && !_pending_freezes.contains(pawn.pawn_id));
    });
}

void ArsenalDeviceView::clear_all()
{
    // The marks belong to the pawns, so they go only when both freeze collections are empty and
    // refreshed. The next sync then counts as the first one again.
    free_children();
    _devices.clear();
    _frozen = {};
    _pending_freezes.clear();
    _refresh_frozen();
    _has_synced = false;
}

void ArsenalDeviceView::move(double time, double seconds, const std::vector<Vec3>& pawn_feet)
{
    _time += seconds;
    constexpr double TIMEOUT = ArsenalBoardView::PENDING_TIMEOUT;
    const auto is_overdue = [this](double since) { return since >= 0 && _time - since > TIMEOUT; };
    // _take changes the map, so overdue devices are fetched one by one until none is left. Once
    // taken, a figure gets no more move calls from the loop below.
    while (DeviceFigure* device = _take([&](const DeviceFigure& shown) { return is_overdue(shown.pending_since); }))
        device->vanish();
    for (const auto& [key, device] : _devices)
        device->move(time, seconds, pawn_feet);
    // A freeze whose event is overdue gets its mark anyway: one queued at 10 seconds shows it in
    // the first frame after 14.
    if (std::erase_if(_pending_freezes, [&](const auto& pending) { return is_overdue(pending.second); }))
        _refresh_frozen();
}

// Events --------------------------------------------------------------------------------------------------------------

template <class Wanted> DeviceFigure* ArsenalDeviceView::_take(Wanted is_wanted)
{
    // Of several such devices, take one that the match has already removed.
    auto found = _devices.end();
    // The first match is kept until a pending one replaces it, and later pending ones replace that
    // in turn. Without a pending match, the first in key order wins.
    for (auto it = _devices.begin(); it != _devices.end(); ++it)
        if (is_wanted(*it->second) && (found == _devices.end() || it->second->pending_since >= 0))
            found = it;
    if (found == _devices.end())
        return nullptr;
    DeviceFigure* device = found->second;
    _devices.erase(found);
    return device;
}

static Few<int, 2> _cells_in(const Json& event)
{
    Few<int, 2> cells;
    for (const int cell : ints_in(event, "cells"))
        cells.add(cell);
    return cells;
}

void ArsenalDeviceView::on_event(const Json& event)
{
    const std::string type = text_in(event, "type");
    const ItemId kind = item_named(text_in(event, "kind"));
    const int pawn_id = int32_in(event, "pawn_id", -1);
    if (type == arsenal_event::DEVICE_PLACED) {
        // Only the waves are shown here, since sync adds the figure itself.
        for (const int cell : _cells_in(event))
            marks::send_wave(*this, marks::place_on_ring(cell),
                {PlayerPalette::shared().main(int32_in(event, "seat", -1)), 0.45, 3.2f});
    } else if (type == arsenal_event::DEVICE_TRIGGERED)
        _trigger(kind, int32_in(event, "owner", -1), int32_in(event, "ring_index", -1), bool_in(event, "blocked"));
    else if (type == arsenal_event::DEVICE_EXPIRED) {
        const auto key = DeviceFigure::device_key(kind, int32_in(event, "owner", -1), _cells_in(event));
        // Finds the figure by its name, which therefore has to equal its device_key.
        if (DeviceFigure* device = _take([&](const DeviceFigure& shown) { return shown.name() == key; }))
            device->vanish();
    } else if (type == arsenal_event::FORCED_MOVE)
        _show_push(event);
    else if (type == arsenal_event::PORTAL_TRAVERSED)
        _cross_portal(event);
    else if (type == arsenal_event::PAWN_FROZEN)
        _freeze(pawn_id);
    else if (type == arsenal_event::FREEZE_ENDED)
        _thaw(pawn_id);
}

void ArsenalDeviceView::_trigger(ItemId kind, int owner, int ring_index, bool is_blocked)
{
    if (ring_index < 0)
        return;
    // Taking the device out of `_devices` keeps later syncs from treating it as pending. A
    // negative owner matches devices of every seat.
    DeviceFigure* device = _take([&](const DeviceFigure& shown) {
        return shown.kind == kind && shown.stands_on(ring_index) && (owner < 0 || shown.owner == owner);
    });
    // If no figure is left, for instance after its timeout, a new one is made just to play the
    // effect. It never enters `_devices`, so neither sync nor move touches it.
    if (!device)
        device = &_make_device({kind, owner, {ring_index}, 0});
    device->trigger(ring_index, is_blocked, *this);
}

/// Shows a pawn entering one portal and leaving the other, which uses up both.
void ArsenalDeviceView::_cross_portal(const Json& event)
{
    const int from = int32_in(event, "from_ring", -1);
    const int to = int32_in(event, "to_ring", -1);
    if (from < 0 || to < 0)
        return;
    if (DeviceFigure* portals =
            _take([&](const DeviceFigure& shown) { return shown.kind == ItemId::PORTAILS && shown.stands_on(from); }))
        portals->trigger(from, false, *this);
    marks::send_wave(*this, marks::place_on_ring(from), {PORTAL_COLOR, 0.35, 0.2f, 3});
    marks::send_wave(*this, marks::place_on_ring(to), {PORTAL_LIGHT, 0.4, 3});
    marks::throw_sparks(*this, marks::place_on_ring(to) + UP * (0.2f * CELL_PITCH), PORTAL_COLOR, 16);
}

void ArsenalDeviceView::_freeze(int pawn_id)
{
    // The mark appears only if the pawn is still in `_frozen`; if the match has thawed it in the
    // meantime, there are only sparks.
    _pending_freezes.erase(pawn_id);
    _refresh_frozen();
    if (const PawnFigure* pawn = _board.pawn(pawn_id))
        marks::throw_sparks(*this, pawn->global_position() + UP * (0.3f * CELL_PITCH), ICE_COLOR, 18);
}

void ArsenalDeviceView::_thaw(int pawn_id)
{
    _pending_freezes.erase(pawn_id);
    if (const PawnFigure* pawn = _board.pawn(pawn_id))
        throw_shards(*this, pawn->global_position() + UP * (0.15f * CELL_PITCH), 14);
    _refresh_frozen();
}

/// Shows the path on which a pawn is pushed, as a row of arrows that appear one after the other.
void ArsenalDeviceView::_show_push(const Json& event)
{
    const int seat = int32_in(event, "player", -1);
    const int from = int32_in(event, "from_progress", -1);
    const int to = int32_in(event, "to_progress", -1);
    const auto is_on_way = [](int progress) { return progress >= 0 && progress <= BoardConfig::FINISH_PROGRESS; };
    if (!BoardConfig::is_seat(seat) || from == to || !is_on_way(from) || !is_on_way(to))
        return;
    // Going from 12 to 9 gives direction -1 and 3 steps: the arrows lie between 12 and 11, 11 and
    // 10, and 10 and 9, and the third starts after 0.14 seconds.
    const int direction = to > from ? 1 : -1;
    const int steps = std::abs(to - from);
    const auto place_at = [&](int step) {
        return LudoBoardLayout::center_of(LudoBoardLayout::cell_of(seat, from + direction * step));
    };
    for (int step = 0; step < steps; step++) {
        const Vec3 start = place_at(step);
        const Vec3 end = place_at(step + 1);
        auto& arrow = marks::add_part(*this, "Push", push_chevron(), (start + end) / 2.f + UP * 0.03f,
            kind_color(item_named(text_in(event, "kind"))));
        arrow.set_rotation({0, PawnFigure::heading_from_direction(end - start), 0});
        arrow.set_scale(CELL_PITCH);
        const bool is_still = Motion::reduced();
        if (!is_still) {
            arrow.set_scale(0.01f * CELL_PITCH);
            auto showing = tween(arrow);
            showing.scale(CELL_PITCH).delay(0.07 * step).over(0.12).curve(BACK_OUT).then().pause(0.35);
            // `arrow` refers to the node itself, so the callback can still use it after this
            // function has returned.
            showing.scale(CELL_PITCH * Vec3(0.6f, 0.05f, 0.6f)).over(0.2).call([&arrow] { arrow.queue_free(); });
        } else
            tween(arrow).pause(0.4).call([&arrow] { arrow.queue_free(); });
    }
}
