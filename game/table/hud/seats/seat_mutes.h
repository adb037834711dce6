#pragma once
#include "engine/base/signal.h"
#include <string>

/// Something of another player at the table that one can do without: his voice, his reactions.
class SeatMutes {
public:
    /// There is something to mute.
    virtual bool is_offered(int seat) const = 0;
    virtual bool is_seat_muted(int seat) const = 0;
    virtual void set_seat_muted(int seat, bool muted) = 0;
    Signal<int> seat_changed;

protected:
    ~SeatMutes() = default;
};
/// Provided by the room for voice chat; without it nobody is heard.
class VoiceMutes : public SeatMutes {
public:
    /// What is heard of him, in one word: "parle".
    virtual std::string voice_state(int seat) const = 0;
};
/// Provided by the room for reactions; without it nobody shows any.
class ReactionMutes : public SeatMutes { };
