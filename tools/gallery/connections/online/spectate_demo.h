#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"

/// Plays the back end to somebody who watches: the rest of a match, told at a leisurely pace. With a folder behind
/// "--shot=", or in the environment's SPECTATE_SHOT_DIR, it leaves pictures there and ends the program.
class SpectateDemo : public Node {
public:
    double step_delay = 2.5;

    /// The match as it stands when somebody comes to watch.
    static Json snapshot();
    Task<> play_feed();

private:
    Task<> _take_picture(std::string label);

    bool _has_failed = false;
};
