/*
 * Writes the rules' structures field by field, passing nested previews and lists on to the other
 * overloads, and reads pawns back from a message. Enum values are cast to int, so their numeric
 * order is part of the format and reordering an enum changes the meaning of existing data.
 */
#include "game/ludo/rules/as_json.h"

Json as_json(const Pawn& pawn)
{
    return {{"id", pawn.id}, {"player", pawn.player}, {"state", int(pawn.state)}, {"progress", pawn.progress},
        {"captor_id", pawn.captor_id}};
}

std::vector<Pawn> pawns_in(const Json& object, std::string_view key)
{
    std::vector<Pawn> pawns;
    // The seat in the entry is ignored. -1 is the fallback for progress and captor, the same value
    // that stands for no captor.
    for (const Json& entry : list_in(object, key))
        pawns.push_back({int32_in(entry, "id"), -1, PawnState(int32_in(entry, "state")),
            int32_in(entry, "progress", -1), int32_in(entry, "captor_id", -1)});
    return pawns;
}

Json as_json(const Die& die)
{
    Json record{{"id", die.id}, {"value", die.value}};
    // Written only when true, so a reader must take a missing key as false.
    if (die.boosted)
        record["boosted"] = true;
    return record;
}

Json as_json(const MoveResult& move)
{
    // A move without a captured pawn has null here rather than the -1 used in the structure.
    return {{"legal", move.legal}, {"reason", move.reason}, {"capture", move.capture},
        {"captured_pawn", move.captured_pawn == -1 ? Json() : Json(move.captured_pawn)},
        {"forms_barrier", move.forms_barrier}, {"enters_home", move.enters_home}, {"finishes", move.finishes},
        {"new_progress", move.new_progress}, {"new_state", int(move.new_state)},
        {"blocking_ring_index", move.blocking_ring_index}, {"extra_captured_pawns", as_json(move.extra_captured_pawns)},
        {"gate_break", move.gate_break}};
}

Json as_json(const SixChoice& choice)
{
    return {{"kind", int(choice.kind)}, {"pawn_id", choice.pawn_id}};
}

Json as_json(const DieChoicePlan& plan)
{
    // The preview is a whole MoveResult, nested as its own object.
    return {{"legal", plan.legal}, {"reason", plan.reason}, {"combined", plan.combined},
        {"die_ids", as_json(plan.die_ids)}, {"preview", as_json(plan.preview)}};
}

Json as_json(const Destination& destination)
{
    return {{"die_id", destination.die_id}, {"chain_die_ids", as_json(destination.chain_die_ids)},
        {"die_ids", as_json(destination.die_ids)}, {"die_values", as_json(destination.die_values)},
        {"combined", destination.combined}, {"chained", destination.chained}, {"new_state", int(destination.new_state)},
        {"new_progress", destination.new_progress}, {"capture", destination.capture},
        {"preview", as_json(destination.preview)}};
}
