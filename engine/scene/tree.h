#pragma once
#include "engine/base/clock.h"
#include "engine/scene/input.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include <functional>
#include <typeinfo>

class TweenRun;
namespace detail {
void start_tween(std::shared_ptr<TweenRun> run);
[[noreturn]] void report_missing_service(const char* kind);
/// Its address stands for the type.
template <class T> inline char service_key = 0;
}

/// The running game: the root of all nodes, its clock, and the order in which a frame happens.
///
/// A frame: input, replies from outside, per-frame work, tweens, timers, deferred calls, layout until it is settled,
/// freeing, drawing, after-draw waiters. Only one tree runs at a time; a test makes its own, or several that take
/// turns.
class Tree {
public:
    Tree();
    ~Tree();
    Tree(const Tree&) = delete;
    Tree& operator=(const Tree&) = delete;
    static Tree& current();
    static bool exists();
    /// Of several trees, the one that is spoken to next. A step does so by itself.
    void make_current();

    Node& root() { return *_root; }
    Clock& clock() { return _clock; }
    Input& input() { return _input; }

    // Frames
    void step(double seconds);
    /// Steps at 60 frames a second for that long.
    void run_for(double seconds);
    /// How fast the game's time goes; frames, tweens, timers and particles follow.
    double time_scale = 1;
    /// Seconds until something will happen by itself; 0 when the next frame has work. Until then nothing need run.
    double idle_time() const;

    /// Calls `work` at the end of this frame, or of the next when none is under way, if `owner` still lives.
    void defer(Object& owner, std::function<void()> work);
    /// The same, but any number of calls with one `kind` for one owner merge into one.
    void defer_once(Object& owner, std::string_view kind, std::function<void()> work);

    /// Something looks different: the next frame is drawn.
    void request_draw() { _wants_draw = true; }

    Signal<> collecting_replies;
    Signal<> laying_out;
    Signal<> drawing;
    /// A frame has been drawn; also without a display. A task that waits for it causes a frame.
    Signal<> drawn;
    /// The scaled length of the frame, before any node's per-frame work.
    Signal<double> frame_started;

    // Nodes
    Signal<Node&> node_added;
    /// The members of a group in the tree, in drawing order.
    std::vector<Node*> group(std::string_view name) const;

    // Scenes
    /// Builds the scene at `path` and puts it in the place of the current one; false, and nothing changed, when there
    /// is none.
    bool change_scene(std::string_view path);
    /// The same with a scene that is built already.
    Node& change_scene(std::unique_ptr<Node> scene);
    Node* current_scene() const { return _scene.get(); }
    Signal<> scene_changed;

    // Services: nodes below the root that live for the whole run, one of each kind.
    template <std::derived_from<Node> T, class... Arguments> T& start_service(Arguments&&... arguments)
    {
        auto made = std::make_unique<T>(std::forward<Arguments>(arguments)...);
        T& started = *made;
        provide_service(started);
        _root->add_child(std::move(made));
        return started;
    }
    /// Lets `service<T>()` find something that lives elsewhere: a double in a test, an implementation of an interface.
    /// It takes the place of the former one; an Object does so until its end, whatever the interface.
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

    static void _bury(std::unique_ptr<Node> node);
    void _set_processing(Node& node, bool on);
    void _note_group(std::string_view group, Node& node, bool joins);
    void _resume_frame_waits();
    void _process(double seconds);
    void _run_tweens(double seconds, double real_seconds);
    void _run_timers(double seconds, double real_seconds);
    void _settle();
    void _free_buried();

    Clock _clock;
    Input _input;
    std::unique_ptr<Node> _root;
    Weak<Node> _scene;
    std::vector<Service> _services;
    std::vector<std::pair<std::string, std::vector<Node*>>> _groups;
    std::vector<Node*> _processing;
    std::vector<Deferred> _deferred;
    std::vector<std::unique_ptr<Node>> _buried;
    std::vector<std::shared_ptr<TweenRun>> _tweens;
    Link _timers;
    Link _frame_waits;
    bool _wants_draw = true;
    /// The number of the frame under way, -1 between frames.
    std::int64_t _frame = -1;
    std::int64_t _frames_done = 0;
};

/// The service, or nothing where it has not been started.
template <class T> T* find_service()
{
    return Tree::exists() ? Tree::current().find_service<T>() : nullptr;
}
/// The service of that kind; it must have been started.
template <class T> T& service()
{
    T* found = find_service<T>();
    if (!found)
        detail::report_missing_service(typeid(T).name());
    return *found;
}
