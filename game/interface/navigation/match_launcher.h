#pragma once
#include <string>

/// The 3D board behind the menus: it can glide into a match by itself. Provided by whoever shows that board.
class MatchLauncher {
public:
    virtual bool can_launch() const = 0;
    virtual bool is_launching() const = 0;
    /// Takes the match scene all the way to the current scene.
    virtual void launch_match(const std::string& scene_path) = 0;

protected:
    ~MatchLauncher() = default;
};
