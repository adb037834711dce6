/*
 * Keeps the board's flags in a map by key and updates them when game events arrive. For barriers,
 * _barriers() reads the shown pawns, _show_shields() adds and removes shields to match, and
 * refresh_barrier_flags() compares the result with the last refresh to announce the difference.
 * For the ranking, _show_place() writes a seat's rank and remembers it, so that it can be written
 * again in another language. setup() must run first, as it sets the pawns that the rest relies on.
 */
#include "game/table/board/flags/board_flag_manager.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/flags/shield_picture.h"
#include "game/table/board/pawns/pawn_controller.h"

/// The size of a place in the ranking, relative to a shield.
static constexpr float PODIUM_SIZE = 1.5f;

// The prefix keeps ring indices and seats apart in the one map: "barrier_2" and "podium_2" are
// different flags.
static std::string _barrier_key(int ring_index)
{
    return fmt::format("barrier_{}", ring_index);
}

static std::string _podium_key(int seat)
{
    return fmt::format("podium_{}", seat);
}

void BoardFlagManager::setup(PawnController& pawns)
{
    _pawns = pawns;
    auto& events = service<GameEvents>();
    pawns.departing.connect(this, &BoardFlagManager::_on_departing);
    // Only the shields are updated here. `_last_barriers` stays as it was, so the next refresh
    // still finds the change and can announce it.
    events.capture_impact.connect(this, [this] { _show_shields(_barriers()); });
    // If a move can still be undone, the turn engine announces its barriers once it is final.
    events.pawn_moved.connect(
        this, [this](const ShownPawn& pawn, int) { refresh_barrier_flags(pawn.held_serial < 0); });
    // Mines and other effects remove pawns without a move.
    events.presentation_busy_changed.connect(this, [this] {
        // The signal comes at both ends of a presentation; only the end matters, when the pawns
        // shown have settled.
        if (!service<TurnManager>().is_presenting())
            refresh_barrier_flags();
    });
    events.move_undone.connect(this, [this](const UndoRecord& record) { refresh_barrier_flags(record.serial < 0); });
    events.move_blocked.connect(
        this, [this](const Pawn&, const std::string& reason, int ring_index) { _on_move_blocked(reason, ring_index); });
    events.player_finished_ranked.connect(this, &BoardFlagManager::_on_ranked);
    // Only now is it certain which rules the match follows.
    events.game_started.connect(this, [this] {
        refresh_barrier_flags(false);
        _show_ranking();
    });
    if (auto* settings = find_service<SettingsManager>())
        settings->language_changed.connect(this, [this] {
            // The texts were translated when they were set, so they have to be set again.
            // _show_place() writes to `_places` during this loop, but only to a seat that is
            // already there, which leaves the iteration valid.
            for (const auto& [seat, place] : _places)
                _show_place(seat, place);
        });
    // `_last_barriers` is still empty here, so barriers already on the board are announced as new.
    refresh_barrier_flags();
}

// Flags ---------------------------------------------------------------------------------------------------------------

BoardFlag* BoardFlagManager::get_flag(const std::string& key) const
{
    const auto found = _flags.find(key);
    return found == _flags.end() ? nullptr : found->second.get();
}

BoardFlag& BoardFlagManager::_flag_at(const std::string& key, Vec3 position)
{
    position += UP * float(tuning.height_offset);
    // A flag that exists is moved and reused, so the caller only replaces its content.
    if (BoardFlag* flag = get_flag(key)) {
        flag->set_position(position);
        return *flag;
    }
    auto flag = std::make_unique<BoardFlag>(tuning);
    flag->set_name(key);
    // The position has to be set before the flag is added, because BoardFlag::ready() takes its
    // rest height from it.
    flag->set_position(position);
    // The board's flag root owns the flag from here on; the map keeps only a weak reference.
    auto& added = static_cast<BoardFlag&>(_pawns->board_manager->board().flags_root.add_child(std::move(flag)));
    _flags[key] = added;
    return added;
}

BoardFlag& BoardFlagManager::show_flag(const std::string& key, Vec3 position, std::string text, Color color)
{
    BoardFlag& flag = _flag_at(key, position);
    flag.set_text(std::move(text), color);
    return flag;
}

BoardFlag& BoardFlagManager::show_flag_icon(const std::string& key, Vec3 position, std::shared_ptr<Texture> image)
{
    BoardFlag& flag = _flag_at(key, position);
    flag.set_icon(std::move(image));
    return flag;
}

void BoardFlagManager::hide_flag(const std::string& key)
{
    if (BoardFlag* flag = get_flag(key))
        flag->vanish();
    // The key is freed at once, while the old flag may still be fading out. A new flag can
    // therefore appear under the same key without waiting.
    _flags.erase(key);
}

// Barriers ------------------------------------------------------------------------------------------------------------

static bool _has(const auto& barriers, int ring_index)
{
    return std::ranges::any_of(barriers, [&](const auto& one) { return one.ring_index == ring_index; });
}

std::vector<BoardFlagManager::Barrier> BoardFlagManager::_barriers() const
{
    std::vector<Barrier> found;
    if (!_pawns)
        return found;
    const PawnList& pawns = _pawns->shown_pawns();
    for (const Pawn& pawn : pawns) {
        // Pawns that are not on the ring get -1 and are passed over.
        const int ring_index = pawn.state == PawnState::RING ? RuleEngine::get_ring_index(pawn) : -1;
        // Two pawns on the same cell would both report the barrier, so a cell already found is
        // skipped. The owner is the player of the first pawn found there.
        if (ring_index >= 0 && !_has(found, ring_index)
            && RuleEngine::is_barrier_at(ring_index, pawns, service<TurnManager>().rules()))
            found.push_back({ring_index, pawn.player});
    }
    return found;
}

void BoardFlagManager::_show_shields(const std::vector<Barrier>& barriers)
{
    for (int ring_index = 0; ring_index < BoardConfig::RING_SIZE; ring_index++)
        if (!_has(barriers, ring_index))
            hide_flag(_barrier_key(ring_index));
    for (const Barrier& barrier : barriers) {
        // One texture per seat is drawn on first use and shared by that seat's shields.
        auto& shield = _shields[std::size_t(barrier.owner)];
        if (!shield)
            shield = std::make_shared<Texture>(shield_picture(barrier.owner), TextureOptions{.has_mipmaps = true});
        // A shield that is already up is left alone; placing it again would disturb its bobbing.
        if (!get_flag(_barrier_key(barrier.ring_index)))
            show_flag_icon(_barrier_key(barrier.ring_index),
                LudoBoardLayout::center_of(LudoBoardLayout::ring_cell(barrier.ring_index)), shield);
    }
}

void BoardFlagManager::refresh_barrier_flags(bool announce)
{
    const auto current = _barriers();
    _show_shields(current);
    // The new list becomes the basis for the next comparison even if `announce` is false, so a
    // silent change is not announced later.
    const auto former = std::exchange(_last_barriers, current);
    Ids created;
    Ids dissolved;
    int owner = -1;
    // Collects the barriers in the first list that are missing from the second. From former 5 and
    // 12 to current 12 and 20, `created` gets 20 and `dissolved` gets 5.
    const auto list = [&owner](const auto& barriers, const auto& others, Ids& changed) {
        for (const Barrier& barrier : barriers)
            if (!_has(others, barrier.ring_index)) {
                changed.add(barrier.ring_index);
                // One owner is reported for the whole change: the first one met. Since `created`
                // is filled first, a new barrier's owner takes precedence over that of a dissolved
                // one.
                owner = owner < 0 ? barrier.owner : owner;
            }
    };
    list(current, former, created);
    list(former, current, dissolved);
    if (announce && !(created.empty() && dissolved.empty()))
        service<GameEvents>().barrier_set_changed.emit(owner, created, dissolved);
}

/// A barrier disappears when a pawn leaves it, not when the pawn arrives.
void BoardFlagManager::_on_departing(const Pawn& pawn)
{
    const int ring_index = pawn.state == PawnState::RING ? RuleEngine::get_ring_index(pawn) : -1;
    if (ring_index < 0)
        return;
    // Works on a copy in which the pawn has already left the ring, so the shown pawns stay
    // untouched. If the others still form a barrier, the shield remains.
    PawnList others = _pawns->shown_pawns();
    if (Pawn* leaving = others.find(pawn.id))
        leaving->state = PawnState::MAISON;
    if (!RuleEngine::is_barrier_at(ring_index, others, service<TurnManager>().rules()))
        hide_flag(_barrier_key(ring_index));
}

void BoardFlagManager::_on_move_blocked(const std::string& reason, int ring_index)
{
    // Moves can be blocked for other reasons, and then no shield should blink.
    const bool is_by_barrier = reason == "start_tile_blocked_by_enemy_barrier" || reason == "path_blocked_by_barrier"
        || reason == "landing_blocked_enemy_barrier";
    if (BoardFlag* flag = is_by_barrier ? get_flag(_barrier_key(ring_index)) : nullptr)
        flag->play_blink_burst();
}

// Places in the ranking -----------------------------------------------------------------------------------------------

void BoardFlagManager::_show_ranking()
{
    const Seats finished = service<TurnManager>().get_ranking_snapshot().finish_order;
    _places.clear();
    // Clears ranks left over from before, for seats that are not in the current finishing order.
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        if (!finished.contains(seat))
            hide_flag(_podium_key(seat));
    for (int i = 0; i < finished.size(); i++)
        _show_place(finished[i], i + 1);
}

/// Waits until the board shows the seat's last pawn in the sanctuary.
Task<> BoardFlagManager::_on_ranked(int seat, int place)
{
    // The wait can end with false, and then the rank is not shown.
    if (!co_await service<TurnManager>().all_shown())
        co_return;
    _show_place(seat, place);
}

void BoardFlagManager::_show_place(int seat, int place)
{
    static const std::pair<const char*, Color> PLACES[] = {
        {"1er", Color::hex("#FFD54A")}, {"2e", Color::hex("#E4ECF5")}, {"3e", Color::hex("#F0A266")}, {"4e", Color()}};
    // Places count from 1 and the table from 0. Clamping keeps a place outside 1 to 4 within the
    // table.
    const auto& [text, color] = PLACES[std::clamp(place, 1, 4) - 1];
    BoardFlag& flag = show_flag(_podium_key(seat), _pawns->board_manager->seat_world_position(seat), tr(text), color);
    flag.set_size(PODIUM_SIZE);
    _places[seat] = place;
}
