#pragma once
#include "engine/base/signal.h"
#include <string_view>

/// The chat of an online match. Implemented by the chat module; without it, there is no button.
class MatchChat {
public:
    /// The chat's panel keeps clear of the controls in this group.
    static constexpr std::string_view AVOID_GROUP = "game_chat_avoid";

    virtual bool is_available() const = 0;
    virtual bool is_panel_open() const = 0;
    virtual void set_panel_open(bool open) = 0;
    virtual int get_unread_count() const = 0;
    /// True if anyone has written in this match.
    virtual bool has_messages() const = 0;
    Signal<int> unread_changed;
    Signal<bool> panel_visibility_changed;

protected:
    ~MatchChat() = default;
};
