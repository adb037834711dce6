/*
 * Builds the JSON texts of a client's requests, with the same form for a single move and for each
 * move of a turn.
 */
#include "game/ludo/match/match_intents.h"
#include "engine/base/json.h"

static Json _move(int die_id, int pawn_id)
{
    return {{"dieId", die_id}, {"pawnId", pawn_id}};
}

std::string MatchIntents::roll_payload(bool deferred)
{
    return deferred ? Json{{"deferred", true}}.dump() : "{}";
}

std::string MatchIntents::select_payload(int die_id, int pawn_id)
{
    return _move(die_id, pawn_id).dump();
}

std::string MatchIntents::validate_turn_payload(const std::vector<MoveIntent>& moves)
{
    // Starting from an array makes a turn without moves send an empty list instead of null.
    Json list = Json::array();
    for (const auto& [die_id, pawn_id] : moves)
        list.push_back(_move(die_id, pawn_id));
    return Json{{"moves", list}}.dump();
}
