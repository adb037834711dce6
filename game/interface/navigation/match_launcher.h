#pragma once
#include <string>

/// Starts a match from the 3D board behind the menus, without a loading screen. Implemented by the module that shows
/// that board.
class MatchLauncher {
public:
    virtual bool can_launch() const = 0;
    virtual bool is_launching() const = 0;
    /// Loads the match and makes it the current scene.
    virtual void launch_match(const std::string& scene_path) = 0;

protected:
    ~MatchLauncher() = default;
};
