#pragma once
#include "engine/base/flow.h"
#include "engine/scene/node.h"
#include <map>

/// Prepares scenes before they are opened, and takes the player into a match: by a camera move from the board behind
/// the menus if possible, else by way of the loading screen.
class SceneLoader : public Node {
public:
    static constexpr std::string_view LOADING_SCENE = "scenes/ui/loading_screen";

    /// Does a scene's slow work on another thread. This happens only once, since the result is kept. Returns false if
    /// there is no such scene or its preparation failed; the next call then tries again.
    Task<bool> prepare(std::string scene_path);
    /// True if the scene can be built without slow work.
    bool is_prepared(const std::string& scene_path) const;
    /// Called when the device is short of memory.
    void forget_prepared() { _prepared.clear(); }

    /// Returns false if the player stays on the current screen.
    Task<bool> goto_scene(std::string scene_path);
    bool has_pending() const { return !_pending.empty(); }
    /// Returns the scene that the loading screen has to load, and clears it.
    std::string consume() { return std::exchange(_pending, {}); }

private:
    void ready() override;
    Task<bool> _prepare(std::string scene_path);

    std::map<std::string, std::shared_ptr<void>> _prepared;
    std::map<std::string, OneFlight<bool>> _flights;
    std::string _pending;
};
