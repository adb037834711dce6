#pragma once
#include "engine/scene/node.h"
#include <any>
#include <functional>

/// Scenes are known by path, such as "scenes/ui/main_menu"; each has a factory that builds it anew. A room adds its own
/// when it is opened; they are known until the tree ends.
namespace scenes {

using Factory = std::function<std::unique_ptr<Node>()>;

/// A field of a screen's class by which others tell it what to show: `&ProfileScreen::pending_user_id`.
struct Question {
    template <class T>
    Question(T* field)
        : take([field] { return std::any(std::exchange(*field, T())); }),
          put([field](const std::any& value) { *field = std::any_cast<const T&>(value); })
    {
    }
    std::function<std::any()> take; ///< leaves the field empty
    std::function<void(const std::any& value)> put;
};

/// What is known of a scene before it is built.
struct About {
    /// What the way back calls it, in French: "Boutique".
    std::string name = "";
    /// Its place among the scenes that are prepared while the player looks at the home screen; 0: not among them.
    int prefetch = 0;
    /// Slow work that can be done before, on another thread: makes what the scene shares with others (meshes, records),
    /// so that building it is quick for as long as somebody keeps that. Nothing: it failed, and the scene cannot open.
    std::function<std::shared_ptr<void>()> prepare = nullptr;
    /// Makes something that draws, unseen, what the graphics card needs to learn before the scene's first picture.
    Factory warm_up = nullptr;
    /// What it is asked to show, by whoever leads there. The way between screens takes it along (`NavStack`).
    std::vector<Question> asked = {};
    /// Another scene may take its path, which is an error otherwise.
    bool gives_way = false;
};

void add(std::string_view path, Factory factory, About about = {});
template <std::derived_from<Node> T> void add(std::string_view path, About about = {})
{
    add(path, [] { return std::make_unique<T>(); }, std::move(about));
}
/// For the tree, at its end.
void forget_all();
bool exists(std::string_view path);
/// A fresh instance that remembers its path; nothing when none is registered there.
std::unique_ptr<Node> build(std::string_view path);
/// Of an unknown scene, nothing is known.
const About& about(std::string_view path);
/// The path that `node` was built from, or "".
std::string path_of(const Node& node);
std::vector<std::string> all();

}
