#pragma once
#include "game/interface/widgets/kit/list_row.h"

/// One place in the ranking. It can't be pressed.
class LeaderboardRow : public ListRow {
public:
    LeaderboardRow() { make_inert(); }
    void setup(int rank, const std::string& name, std::int64_t score, bool is_own);

    /// "1er", "#57"
    static std::string rank_badge(int rank);
};
