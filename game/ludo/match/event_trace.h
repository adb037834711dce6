#pragma once
#include "game/ludo/match/game_events.h"

/// Records all signals of GameEvents with their arguments, in order. For tools and tests.
class EventTrace : public Object {
public:
    struct Entry {
        std::string signal;
        Json args; ///< an array
    };

    explicit EventTrace(GameEvents& events);

    std::vector<Entry> entries;
};
