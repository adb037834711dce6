#pragma once
#include "engine/ui/containers.h"

class Label;
struct TurnRecord;

/// One turn in the history: the seat's sign, its dice, and what was done with them.
class HistoryEntry : public Row {
public:
    explicit HistoryEntry(const TurnRecord& record);
};
