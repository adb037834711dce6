#pragma once
#include "engine/ui/containers.h"
#include "game/table/victory/match_company.h"
#include "game/table/victory/victory_result.h"

/// The other players of an online match, with their places and buttons to add them as friends or write to them.
class OpponentList : public Column {
public:
    OpponentList();
    /// The list is hidden if there are no opponents.
    void build(const VictoryResult& result, const std::vector<MatchOpponent>& opponents);
};
