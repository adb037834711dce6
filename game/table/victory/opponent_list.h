#pragma once
#include "engine/ui/containers.h"
#include "game/table/victory/match_company.h"
#include "game/table/victory/victory_result.h"

/// The other players of an online match: how they did, and becoming friends with them.
class OpponentList : public Column {
public:
    OpponentList();
    /// Hidden without opponents.
    void build(const VictoryResult& result, const std::vector<MatchOpponent>& opponents);
};
