#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/pawn_move_planner.h"

// The rules' structures as JSON, for files and messages. The keys are the names of the fields, states are numbers.
// Results refer to pawns by their ids.

Json as_json(const Pawn& pawn);
/// Reads pawns from a message without checking them: the caller must do that. Their `player` is -1.
std::vector<Pawn> pawns_in(const Json& object, std::string_view key);
Json as_json(const Die& die);
Json as_json(const MoveResult& move);
Json as_json(const SixChoice& choice);
Json as_json(const DieChoicePlan& plan);
Json as_json(const Destination& destination);

template <class T, int N> Json as_json(const Few<T, N>& list)
{
    Json items = Json::array();
    for (const T& item : list)
        if constexpr (std::is_arithmetic_v<T>)
            items.push_back(item);
        else
            items.push_back(as_json(item));
    return items;
}
