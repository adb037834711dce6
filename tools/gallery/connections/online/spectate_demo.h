#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"

/// Imitates the back end for a spectator: sends the rest of a match, slowly. If "--shot=" or the environment variable
/// SPECTATE_SHOT_DIR names a folder, it saves pictures there and ends the program.
class SpectateDemo : public Node {
public:
    double step_delay = 2.5;

    /// Returns the state of the match when the spectator joins.
    static Json snapshot();
    Task<> play_feed();

private:
    Task<> _take_picture(std::string label);

    bool _has_failed = false;
};
