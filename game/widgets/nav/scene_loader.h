#pragma once
#include "engine/scene/node.h"

/// Takes the player into a match: the board behind the menus glides there, or else the loading screen brings it.
class SceneLoader : public Node {
public:
    static constexpr std::string_view LOADING_SCENE = "scenes/ui/loading_screen";

    /// False when the player stays where he was.
    Task<bool> goto_scene(std::string scene_path);
    bool has_pending() const { return !_pending.empty(); }
    /// The scene that the loading screen shall load, told once.
    std::string consume() { return std::exchange(_pending, {}); }

private:
    std::string _pending;
};
