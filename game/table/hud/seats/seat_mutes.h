#pragma once
#include "engine/base/signal.h"
#include <string>

/// Mutes something that another player at the table does, such as their voice or their reactions.
class SeatMutes {
public:
    /// True if there is something to mute.
    virtual bool is_offered(int seat) const = 0;
    virtual bool is_seat_muted(int seat) const = 0;
    virtual void set_seat_muted(int seat, bool muted) = 0;
    /// Emitted after what the seat does, or whether it is muted, may have changed.
    Signal<int> seat_changed;

protected:
    ~SeatMutes() = default;
};
/// Implemented by the voice module; without it, nobody is heard.
class VoiceMutes : public SeatMutes {
public:
    /// Returns the state of the player's voice, such as "parle" or "micro coupé", or "" if they take no part.
    virtual std::string voice_state(int seat) const = 0;
};
/// Implemented by the reactions module; without it, nobody shows reactions.
class ReactionMutes : public SeatMutes { };
