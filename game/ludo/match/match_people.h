#pragma once
#include "engine/base/signal.h"
#include <string>

/// Who plays the seats of an online match. Provided by whoever knows them; without it seats go by their colours.
class MatchPeople {
public:
    /// "" for a seat that is not known.
    virtual std::string display_name(int seat) const = 0;
    virtual std::string user_id(int seat) const = 0;
    /// The few letters of his club; "" without one.
    virtual std::string club_tag(int seat) const { return ""; }
    /// Never empty.
    virtual std::string name_of_user(const std::string& user_id) const = 0;
    /// Shows what is known of another player, and what can be done about him.
    virtual void open_card(int seat) = 0;
    /// Whether there are such cards.
    virtual bool has_cards() const { return true; }
    /// Those who watch the match of this device.
    Signal<int> spectator_count_changed;

protected:
    ~MatchPeople() = default;
};

/// The name that a seat's player is known by, else that of its colour.
std::string name_of_seat(int seat);
