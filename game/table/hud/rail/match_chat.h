#pragma once
#include "engine/base/signal.h"
#include <string_view>

/// Talking during an online match. Provided by the room for it; without it there is no button for it.
class MatchChat {
public:
    /// Its panel keeps clear of the controls in this group.
    static constexpr std::string_view AVOID_GROUP = "game_chat_avoid";

    virtual bool is_available() const = 0;
    virtual bool is_panel_open() const = 0;
    virtual void set_panel_open(bool open) = 0;
    virtual int unread_count() const = 0;
    /// Somebody has said something in this match.
    virtual bool has_messages() const = 0;
    Signal<int> unread_changed;
    Signal<bool> panel_visibility_changed;

protected:
    ~MatchChat() = default;
};
