#pragma once
#include "engine/scene/node.h"
#include <any>
#include <functional>

/// Scenes are registered by path, such as "scenes/ui/main_menu", with a factory that builds a new instance. A module
/// registers its scenes when it is opened; they stay registered until the tree ends.
namespace scenes {

using Factory = std::function<std::unique_ptr<Node>()>;

/// A static field of a screen's class that tells the next instance what to show: `&ProfileScreen::pending_user_id`.
struct Parameter {
    template <class T>
    Parameter(T* field)
        : take([field] { return std::any(std::exchange(*field, T())); }),
          put([field](const std::any& value) { *field = std::any_cast<const T&>(value); })
    {
    }
    std::function<std::any()> take; ///< returns the field's value and clears the field
    std::function<void(const std::any& value)> put;
};

/// Describes a scene before it is built.
struct About {
    /// The name on the back button that leads to the scene, in French: "Boutique".
    std::string name = "";
    /// The scene's position in the order in which scenes are prepared while the player looks at the home screen; 0: it
    /// isn't prepared there.
    int prefetch = 0;
    /// Slow work that can be done in advance on another thread: creates what the scene shares with others (meshes,
    /// records), so that building the scene is quick as long as the returned pointer is kept. Returns null on failure;
    /// the scene can't be opened then.
    std::function<std::shared_ptr<void>()> prepare = nullptr;
    /// Creates a node that draws, invisibly, what the GPU has to load before the scene's first frame.
    Factory warm_up = nullptr;
    /// The fields that tell the scene what to show. `NavStack` keeps their values with each visit, for the way back.
    std::vector<Parameter> parameters = {};
    /// Another scene may replace this one by registering the same path, which is an error otherwise.
    bool gives_way = false;
    /// Only other scenes use this one. Opened alone, it shows nothing useful, so `--help` doesn't list it.
    bool is_part = false;
};

void add(std::string_view path, Factory factory, About about = {});
template <std::derived_from<Node> T> void add(std::string_view path, About about = {})
{
    add(path, [] { return std::make_unique<T>(); }, std::move(about));
}
/// Called by the tree when it ends.
void forget_all();
bool exists(std::string_view path);
/// Returns a new instance, which remembers its path. Returns null if no scene is registered there.
std::unique_ptr<Node> build(std::string_view path);
/// Returns an empty description if the scene is unknown.
const About& about(std::string_view path);
/// Returns the path that `node` was built from, or "".
std::string path_of(const Node& node);
std::vector<std::string> all();

}
