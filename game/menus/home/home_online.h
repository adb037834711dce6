#pragma once
#include "engine/base/signal.h"
#include <optional>
#include <string>
#include <vector>

class Node;

/// What the home screen asks of the back end. Provided by the room that talks to it; until then the game is played
/// without others, and nothing is told of them.
class HomeOnline {
public:
    /// Gets the game online, in the background.
    virtual void begin() = 0;
    /// Whether "shop" or "fortune_wheel" is open. If not, the player has been told.
    virtual bool guard(std::string_view feature) = 0;

    /// What others do right now.
    struct Live {
        std::optional<int> online; ///< how many there are
        std::vector<std::string> wins; ///< a sentence on each of the last ones, the newest first
    };
    /// "12 345 en ligne"
    virtual std::string online_text(int count) const = 0;
    /// Keeps `live_changed` going for as long as that screen stands.
    virtual void follow_live(Node& screen) = 0;
    Signal<Live> live_changed;

protected:
    ~HomeOnline() = default;
};
