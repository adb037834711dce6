#pragma once
#include "engine/base/signal.h"
#include <string>

/// Who plays the seats of an online match. Provided by whoever knows them; until then seats go by their colours.
class MatchPeople {
public:
    /// "" for a seat that is not known.
    virtual std::string display_name(int seat) const = 0;
    virtual std::string user_id(int seat) const = 0;
    /// Shows what is known of another player, and what can be done about him.
    virtual void open_card(int seat) = 0;
    /// Somebody else, or another name.
    Signal<> changed;

protected:
    ~MatchPeople() = default;
};
