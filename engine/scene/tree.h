#pragma once
#include "engine/base/clock.h"
#include "engine/scene/input.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include <atomic>
#include <functional>
#include <typeinfo>

class TweenRun;
namespace detail {
void start_tween(std::shared_ptr<TweenRun> run);
[[noreturn]] void report_missing_service(const char* kind);
/// The address of this variable identifies the type.
template <class T> inline char service_key = 0;
}

/// The running game: owns the root of all nodes and the clock, and runs the frames.
///
/// Each frame has these steps, in this order: input, replies from other threads, per-frame work, tweens, timers,
/// deferred calls and layout until both are settled, freeing, drawing, tasks that wait for the drawing. Only one tree
/// runs at a time. A test creates its own, or several that take turns.
class Tree {
public:
    Tree();
    ~Tree();
    Tree(const Tree&) = delete;
    Tree& operator=(const Tree&) = delete;
    static Tree& current();
    static bool exists();
    /// Makes this the tree that `current` returns. `step` does so itself.
    void make_current();

    Node& root() { return *_root; }
    Clock& clock() { return _clock; }
    Input& input() { return _input; }

    // Frames
    void step(double seconds);
    /// Steps at 60 frames per second for the given time.
    void run_for(double seconds);
    /// The speed of the game's time. Per-frame work, tweens, timers and particles follow it.
    double time_scale = 1;
    /// Returns the seconds until the next timer is due, or 0 if the next frame has work to do. No frame needs to run
    /// before then.
    double idle_time() const;

    /// Calls `work` at the end of the current frame, or of the next one if none is running, unless `owner` is gone by
    /// then.
    void defer(Object& owner, std::function<void()> work);
    /// Like `defer`, but several calls with the same owner and `kind` result in a single one.
    void defer_once(Object& owner, std::string_view kind, std::function<void()> work);

    /// Call it when something looks different, so that the next frame is drawn.
    void request_draw() { _wants_draw = true; }

    Signal<> collecting_replies;
    Signal<> laying_out;
    Signal<> drawing;
    /// A frame has been drawn; also emitted without a display. A task that awaits it causes a frame.
    Signal<> drawn;
    /// Emitted before the per-frame work of all nodes, with the scaled length of the frame.
    Signal<double> frame_started;

    // Nodes
    Signal<Node&> node_added;
    /// Returns the members of a group that are in the tree, in drawing order.
    std::vector<Node*> group(std::string_view name) const;

    // Scenes
    /// Replaces the current scene with a new instance of the one at `path`. Returns false and changes nothing if there
    /// is none.
    bool change_scene(std::string_view path);
    /// Replaces the current scene with `scene`.
    Node& change_scene(std::unique_ptr<Node> scene);
    Node* current_scene() const { return _scene.get(); }
    Signal<> scene_changed;

    // Services: nodes below the root that live as long as the tree, one of each type.
    template <std::derived_from<Node> T, class... Arguments> T& start_service(Arguments&&... arguments)
    {
        auto made = std::make_unique<T>(std::forward<Arguments>(arguments)...);
        T& started = *made;
        provide_service(started);
        _root->add_child(std::move(made));
        return started;
    }
    /// Makes `service<T>()` return an object that lives elsewhere, such as a test double or the implementation of an
    /// interface. It replaces the former service; an Object does so only until it is destroyed, even if T is an
    /// interface that isn't derived from Object.
    template <class T> void provide_service(T& provided)
    {
        auto* object = dynamic_cast<Object*>(&provided);
        _services.insert(_services.begin(), Service{&detail::service_key<T>, &provided, object, object != nullptr});
    }
    template <class T> T* find_service() const
    {
        for (const Service& service : _services)
            if (service.key == &detail::service_key<T> && (service.life || !service.is_object))
                return static_cast<T*>(service.provided);
        return nullptr;
    }

private:
    friend class Node;
    friend class Timer;
    friend class FramesWait;
    friend void detail::start_tween(std::shared_ptr<TweenRun>);

    struct Service {
        const char* key;
        void* provided;
        Weak<Object> life;
        bool is_object;
    };
    struct Deferred {
        Weak<Object> owner;
        std::string kind;
        std::function<void()> work;
    };

    static void _free_later(std::unique_ptr<Node> node);
    void _set_processing(Node& node, bool on);
    void _update_group(std::string_view group, Node& node, bool joins);
    void _resume_frame_waits();
    void _process(double seconds);
    void _run_tweens(double seconds, double real_seconds);
    void _run_timers(double seconds, double real_seconds);
    void _settle();
    void _free_removed();

    Clock _clock;
    Input _input;
    std::unique_ptr<Node> _root;
    Weak<Node> _scene;
    std::vector<Service> _services;
    std::vector<std::pair<std::string, std::vector<Node*>>> _groups;
    std::vector<Node*> _processing;
    std::vector<Deferred> _deferred;
    std::vector<std::unique_ptr<Node>> _removed;
    std::vector<std::shared_ptr<TweenRun>> _tweens;
    Link _timers;
    Link _frame_waits;
    std::atomic<bool> _wants_draw = true; ///< a worker thread that prepares materials sets it, too
    /// The number of the current frame, or -1 between frames.
    std::int64_t _frame = -1;
    std::int64_t _frames_done = 0;
};

/// Returns the service, or null if it hasn't been started.
template <class T> T* find_service()
{
    return Tree::exists() ? Tree::current().find_service<T>() : nullptr;
}
/// Returns the service of that type. It must have been started.
template <class T> T& service()
{
    T* found = find_service<T>();
    if (!found)
        detail::report_missing_service(typeid(T).name());
    return *found;
}
