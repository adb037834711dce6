#pragma once
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/list_row.h"

/// One of the player's matches: their result, and their opponents.
class MatchRow : public ListRow {
public:
    explicit MatchRow(const MatchHistoryEntry& entry);
    /// Emitted with the match's id.
    Signal<std::string> match_pressed;

    /// Shows the details of a match.
    static void open(const std::string& match_id);
};
