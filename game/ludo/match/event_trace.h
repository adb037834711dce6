#pragma once
#include "game/ludo/match/game_events.h"

/// Writes down all that the bus announces, in order. For tools and tests.
class EventTrace : public Object {
public:
    struct Entry {
        std::string signal;
        Json args; ///< a list
    };

    explicit EventTrace(GameEvents& events);

    std::vector<Entry> entries;
};
