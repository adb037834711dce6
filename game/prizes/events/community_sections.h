#pragma once
#include "engine/ui/control.h"

/// The part of an event's page that only players' tournaments have. Provided by the module for tournaments.
class CommunitySections {
public:
    /// Creates the section below the description. It lives as long as the page, and updates itself on
    /// `EventManager::events_updated`.
    virtual std::unique_ptr<Control> make_section(const std::string& event_id) = 0;

protected:
    ~CommunitySections() = default;
};

/// Lets the player register for a players' tournament with the gold button on its page. The section that
/// `CommunitySections` creates implements this interface, too.
class CommunityEntry {
public:
    /// "M'inscrire (50 pièces)", in the player's language.
    virtual std::string join_button_text() const = 0;
    /// Registers the player and shows them the result.
    virtual Task<> join_async() = 0;
    /// True while a request is running: nothing else can be pressed then.
    virtual bool is_busy() const = 0;
    /// Returns why a member can't play a match now, for example because they have to wait for the next round, or "".
    virtual std::string why_no_match() const = 0;
    Signal<> changed;

protected:
    ~CommunityEntry() = default;
};
