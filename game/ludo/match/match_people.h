#pragma once
#include "engine/base/signal.h"
#include <string>

/// The players of an online match. The module that knows them provides it as a service. Without it, the players are
/// called by the colours of their seats.
class MatchPeople {
public:
    /// Returns "" if the seat's player is unknown.
    virtual std::string display_name(int seat) const = 0;
    virtual std::string user_id(int seat) const = 0;
    /// Returns the short name of the player's club, or "" without a club.
    virtual std::string club_tag(int seat) const { return ""; }
    /// Never empty.
    virtual std::string name_of_user(const std::string& user_id) const = 0;
    /// Opens a card that shows the player, with buttons to befriend or mute them.
    virtual void open_card(int seat) = 0;
    /// False if there are no player cards.
    virtual bool has_cards() const { return true; }
    /// The number of spectators of this device's match.
    Signal<int> spectator_count_changed;

protected:
    ~MatchPeople() = default;
};

/// Returns the display name of the seat's player, or else the name of the seat's colour.
std::string name_of_seat(int seat);
