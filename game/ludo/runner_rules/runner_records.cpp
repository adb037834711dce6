/*
 * Translates the parts and records of a race to JSON and back. The readers accept incomplete
 * messages: missing numbers get defaults, an invalid place becomes that of a new pawn, and invalid
 * seats in lists are dropped. The seat of a move or mine is passed on as it came, so the caller
 * has to check it before it is used as an index.
 */
#include "game/ludo/runner_rules/runner_records.h"
#include "game/ludo/rules/as_json.h"

// Indexed by BonusType, so the order must follow the enum: BONUS_SHIELD is 3 and finds "shield".
static constexpr std::string_view BONUS_NAMES[] = {"", "turbo", "extra_die", "shield"};

std::string_view name_of(BonusType type)
{
    return BONUS_NAMES[type];
}

// Searches the names of name_of(), so both directions share one table. A new bonus type must also
// join the list in the loop, or it is read as NO_BONUS, like an unknown name.
BonusType bonus_type_of(std::string_view name)
{
    for (const BonusType type : {BONUS_TURBO, BONUS_EXTRA_DIE, BONUS_SHIELD})
        if (name == name_of(type))
            return type;
    return NO_BONUS;
}

Json as_json(const RunnerPlace& place)
{
    // The state is written as its number, so reordering PawnState would change the meaning of
    // messages and saved places.
    return {{"state", int(place.state)}, {"progress", place.progress}};
}

Json as_json(const RunnerMine& mine)
{
    return {{"cell", mine.cell}, {"owner", mine.owner}};
}

Json as_json(const RunnerBonus& bonus)
{
    return {{"cell", bonus.cell}, {"type", name_of(bonus.type)}, {"until", bonus.until}};
}

Json as_json(const RunnerMoveRecord& move)
{
    // Without a push, "turbo" is still written, with an empty value.
    return {{"seat", move.seat}, {"cycle", move.cycle}, {"die", move.die}, {"value", move.value}, {"pawn", move.pawn},
        {"from", as_json(move.from)}, {"landed", as_json(move.landed)}, {"to", as_json(move.to)},
        {"turbo", move.turbo ? as_json(*move.turbo) : Json()}, {"mine", move.mine}, {"bonus", name_of(move.bonus)},
        {"shielded", move.shielded}, {"rank", move.rank}, {"autoRanked", as_json(move.auto_ranked)},
        {"finishedPawn", move.finished_pawn}, {"action", move.action}};
}

Json as_json(const RunnerMineRecord& mine)
{
    return {{"seat", mine.seat}, {"cycle", mine.cycle}, {"die", mine.die}, {"value", mine.value}, {"cell", mine.cell},
        {"removed", mine.removed}, {"action", mine.action}};
}

Json as_json(const SwallowedPawn& pawn)
{
    return {{"seat", pawn.seat}, {"pawn", pawn.pawn}, {"progress", pawn.progress}, {"shielded", pawn.shielded}};
}

/// Reads a place on the path. Returns the place of a new pawn if it is invalid.
static RunnerPlace _place_in(const Json& object, std::string_view key)
{
    const Json& place = dictionary_in(object, key);
    // The range check takes a whole pawn, but a place has no seat, so seat 0 stands in.
    const Pawn pawn{
        .player = 0, .state = PawnState(int32_in(place, "state")), .progress = int32_in(place, "progress", -1)};
    return BoardConfig::is_in_range(pawn) ? RunnerPlace{pawn.state, pawn.progress} : RunnerPlace{};
}

RunnerMoveRecord runner_move_in(const Json& message)
{
    // Indices and cells default to -1, because 0 is a valid die or cell. A missing rank is 0,
    // which means that the seat didn't finish with this move.
    RunnerMoveRecord move{.seat = int32_in(message, "seat", -1),
        .cycle = int32_in(message, "cycle"),
        .die = int32_in(message, "die", -1),
        .value = int32_in(message, "value"),
        .pawn = int32_in(message, "pawn", -1),
        .from = _place_in(message, "from"),
        .landed = _place_in(message, "landed"),
        .to = _place_in(message, "to"),
        .mine = int32_in(message, "mine", -1),
        .bonus = bonus_type_of(text_in(message, "bonus")),
        .shielded = bool_in(message, "shielded"),
        .finished_pawn = bool_in(message, "finishedPawn"),
        .rank = int32_in(message, "rank"),
        .action = text_in(message, "action")};
    // Tested first, because _place_in() would turn a missing place into that of a new pawn, and
    // the move would seem to have had a push.
    if (!dictionary_in(message, "turbo").empty())
        move.turbo = _place_in(message, "turbo");
    for (const int seat : ints_in(message, "autoRanked"))
        if (BoardConfig::is_seat(seat))
            move.auto_ranked.add(seat);
    return move;
}

RunnerMineRecord runner_mine_in(const Json& message)
{
    return {.seat = int32_in(message, "seat", -1),
        .cycle = int32_in(message, "cycle"),
        .die = int32_in(message, "die", -1),
        .value = int32_in(message, "value"),
        .cell = int32_in(message, "cell", -1),
        .removed = int32_in(message, "removed", -1),
        .action = text_in(message, "action")};
}

SwallowedPawns swallowed_pawns_in(const Json& message, std::string_view key)
{
    SwallowedPawns pawns;
    // An entry with an invalid seat is skipped, and the others still count.
    for (const Json& pawn : list_in(message, key))
        if (const int seat = int32_in(pawn, "seat", -1); BoardConfig::is_seat(seat))
            pawns.add({seat, int32_in(pawn, "pawn", -1), int32_in(pawn, "progress", -1), bool_in(pawn, "shielded")});
    return pawns;
}
