#pragma once
#include "engine/ui/control.h"

/// What the page of an event shows more when players have organised it. Provided by the room for tournaments.
class CommunitySections {
public:
    /// It stands under the description, lives as long as the page, and follows `EventManager::events_updated` by
    /// itself.
    virtual std::unique_ptr<Control> make_section(const std::string& event_id) = 0;

protected:
    ~CommunitySections() = default;
};

/// Lets a player register for such an event by the page's gold button. The section has it as a second base.
class CommunityEntry {
public:
    /// "M'inscrire (50 pièces)", in the player's language.
    virtual std::string join_button_text() const = 0;
    /// Tells the player how it went.
    virtual Task<> join_async() = 0;
    /// Something is under way: nothing else can be pressed.
    virtual bool is_busy() const = 0;
    Signal<> busy_changed;

protected:
    ~CommunityEntry() = default;
};
