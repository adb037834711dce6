#pragma once
#include "engine/ui/containers.h"
#include "game/talk/messages/message_bubble.h"

/// A message with what stands above it: the day, if one begins there, and the line under which the news begin.
class ThreadRow : public Column {
public:
    /// What stands above.
    struct Heads {
        std::string day; ///< "" when none begins
        bool is_first_news = false;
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
