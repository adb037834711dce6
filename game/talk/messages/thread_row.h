#pragma once
#include "engine/ui/containers.h"
#include "game/talk/messages/message_bubble.h"

/// A message and what is above it: the day, if it is the first one of that day, and the separator above the unread
/// messages.
class ThreadRow : public Column {
public:
    /// What is above the message.
    struct Heads {
        std::string day; ///< "" if no day starts here
        bool is_first_unread = false; ///< the separator is above this message
        bool operator==(const Heads&) const = default;
    };
    explicit ThreadRow(Heads heads);
    const Heads& heads() const { return _heads; }
    MessageBubble& bubble() const { return _bubble; }

private:
    MessageBubble& _build();

    const Heads _heads;
    MessageBubble& _bubble;
};
