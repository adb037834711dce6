/*
 * Runs the game in frames: `step` gives input, waiting tasks, nodes, tweens and timers their turn,
 * settles deferred calls and layout, then destroys removed nodes and draws if needed. Handlers may
 * start, stop or remove things meanwhile, so the loops cope with lists that change under them.
 * `_frame` is the running frame's number, or -1 between frames; tweens and timers compare it with
 * the frame that started them, whose length doesn't count for them. Timers, frame waits and
 * `_free_later` reach the tree through `_current`.
 */
#include "engine/scene/tree.h"
#include "engine/base/log.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tween.h"
#include <algorithm>

static Tree* _current = nullptr;

Tree::Tree()
{
    _current = this;
    _root = std::make_unique<Node>();
    _root->set_name("root");
    _root->_enter_tree(*this);
    _root->_make_ready();
}

void detail::report_missing_service(const char* kind)
{
    log_error("Tree: le service « {} » n'a pas été lancé", kind);
    std::abort();
}

Tree::~Tree()
{
    // Several trees can take turns, and `_free_later` hands nodes to the current one.
    make_current();
    // The scene goes before the services, so its nodes can still use them while leaving.
    if (Node* scene = _scene.get())
        scene->queue_free();
    _free_removed();
    // Services end in the reverse of the order in which they started.
    while (_root->child_count()) {
        _root->child(_root->child_count() - 1).queue_free();
        _free_removed();
    }
    _root->_announce_leaving();
    _root->_leave_tree();
    _root.reset();
    _free_removed();
    // Drop the tasks without an owner, which would otherwise wait forever.
    while (_frame_waits.is_linked())
        static_cast<FramesWait*>(_frame_waits.after)->tree_gone();
    while (_timers.is_linked())
        static_cast<Timer*>(_timers.after)->tree_gone();
    for (const auto& run : _tweens)
        run->ended.reset();
    scenes::forget_all();
    _current = nullptr;
}

Tree& Tree::current()
{
    return *_current;
}

void Tree::make_current()
{
    _current = this;
}

bool Tree::exists()
{
    return _current;
}

void Tree::step(double seconds)
{
    make_current();
    // Numbers start at 1, so a timer started between frames, which stores -1, never matches one
    // and is charged the next frame's full length.
    _frame = ++_frames_done;
    _clock.advance(seconds);
    const double scaled = seconds * time_scale;
    _input.dispatch_waiting();
    collecting_replies.emit();
    _resume_frame_waits();
    frame_started.emit(scaled);
    _process(scaled);
    _run_tweens(scaled, seconds);
    _run_timers(scaled, seconds);
    _settle();
    _free_removed();
    if (_wants_draw || drawn.is_awaited()) {
        // Cleared before drawing, so that a request made during `drawing` or `drawn` leads to
        // another frame.
        _wants_draw = false;
        drawing.emit();
        drawn.emit();
    }
    _frame = -1;
}

void Tree::run_for(double seconds)
{
    constexpr double FRAME = 1.0 / 60;
    // 0.04 s gives two full steps and one of about 0.0067 s. The tolerance avoids an extra step
    // for a rounding remainder.
    for (; seconds > 1e-9; seconds -= FRAME)
        step(std::min(seconds, FRAME));
}

double Tree::idle_time() const
{
    const bool has_tweens =
        std::ranges::any_of(_tweens, [](const auto& run) { return !run->host || run->host->is_in_tree(); });
    if (_wants_draw || has_tweens || !_processing.empty() || !_deferred.empty() || !_removed.empty()
        || _frame_waits.is_linked() || _input.has_waiting() || drawn.is_awaited())
        return 0;
    double left = 3600;
    for (const Link* link = _timers.after; link != &_timers; link = link->after) {
        const auto* timer = static_cast<const Timer*>(link);
        // Converts game time to real time: 2 s left at a `time_scale` of 0.5 are 4 s. The lower
        // bound avoids dividing by zero when the game is paused.
        const double scale = timer->_pace == Pace::REAL ? 1 : std::max(time_scale, 1e-6);
        left = std::min(left, timer->_left / scale);
    }
    return std::max(left, 0.0);
}

void Tree::defer(Object& owner, std::function<void()> work)
{
    _deferred.push_back({owner, "", std::move(work)});
}

void Tree::defer_once(Object& owner, std::string_view kind, std::function<void()> work)
{
    // The first call's `work` is kept and later ones are dropped. Calls that `_settle` is already
    // running are no longer in this list, so they can queue the same kind again.
    for (const auto& waiting : _deferred)
        if (waiting.owner == &owner && waiting.kind == kind)
            return;
    _deferred.push_back({owner, std::string(kind), std::move(work)});
}

void Tree::_resume_frame_waits()
{
    // All waits move to a local list first. Otherwise one that joins `_frame_waits` again, or is
    // started by a resumed task, could be counted twice in this frame.
    Link due;
    while (_frame_waits.is_linked())
        _frame_waits.after->join(due);
    while (due.is_linked()) {
        auto* wait = static_cast<FramesWait*>(due.after);
        if (--wait->_count > 0)
            wait->join(_frame_waits);
        else {
            // Unlinked first, because the wait lives in the task's coroutine and may be gone once
            // that resumes.
            wait->unlink();
            wait->resume();
        }
    }
}

void Tree::_process(double seconds)
{
    // The count is fixed beforehand, so nodes added by a `process` call start in the next frame.
    // Indices stay valid when the vector grows.
    for (std::size_t i = 0, count = _processing.size(); i < count; i++)
        if (Node* node = _processing[i])
            node->process(seconds);
    std::erase(_processing, nullptr);
}

void Tree::_run_tweens(double seconds, double real_seconds)
{
    // A tween that is started by another one runs in the same frame, but its time starts in the next.
    constexpr std::size_t MOST_STARTED = 10'000;
    const std::size_t limit = _tweens.size() + MOST_STARTED;
    for (std::size_t i = 0; i < _tweens.size() && i < limit; i++) {
        // The copied pointer keeps the run alive and reachable if `advance` adds tweens and the
        // vector reallocates.
        const auto run = _tweens[i];
        if (!run->is_over)
            run->advance(run->start_frame == _frame ? 0 : run->pace == Pace::REAL ? real_seconds : seconds);
    }
    std::erase_if(_tweens, [](const auto& run) { return run->is_over; });
}

void Tree::_run_timers(double seconds, double real_seconds)
{
    for (Link* link = _timers.after; link != &_timers; link = link->after) {
        auto* timer = static_cast<Timer*>(link);
        if (timer->_start_frame != _frame)
            timer->_left -= timer->_pace == Pace::REAL ? real_seconds : seconds;
    }
    // Fires the most overdue timer first and searches again after each, since `due` may start,
    // stop or destroy any timer.
    while (true) {
        Timer* next = nullptr;
        for (Link* link = _timers.after; link != &_timers; link = link->after)
            if (auto* timer = static_cast<Timer*>(link); timer->_left <= 1e-9 && (!next || timer->_left < next->_left))
                next = timer;
        if (!next)
            return;
        // Done before `due`, which may restart or destroy the timer. Adding the span keeps the
        // overshoot: with a span of 0.1 and -0.03 left, the next is due in 0.07. `start` keeps
        // spans at 0.001 or more, so the loop ends.
        if (next->_repeats)
            next->_left += next->_span;
        else
            next->unlink();
        next->due();
    }
}

void Tree::_settle()
{
    constexpr int MOST_ROUNDS = 16;
    for (int round = 0; round < MOST_ROUNDS; round++) {
        // Calls deferred by these calls land in the emptied list and run in the next round. What
        // is left after the last round waits for the next frame.
        for (auto& call : std::exchange(_deferred, {}))
            if (call.owner)
                call.work();
        laying_out.emit();
        if (_deferred.empty())
            return;
    }
}

void Tree::_free_removed()
{
    // Destroying a node may queue others, so the list is moved out first and checked again.
    while (!_removed.empty())
        std::exchange(_removed, {});
}

void Tree::_free_later(std::unique_ptr<Node> node)
{
    // Without a current tree, the node is destroyed when this function returns.
    if (_current)
        _current->_removed.push_back(std::move(node));
}

void Tree::_set_processing(Node& node, bool on)
{
    const auto found = std::ranges::find(_processing, &node);
    if (on && found == _processing.end())
        _processing.push_back(&node);
    else if (!on && found != _processing.end())
        *found = nullptr;
}

void Tree::_update_group(std::string_view group, Node& node, bool joins)
{
    auto found = std::ranges::find(_groups, group, [](const auto& entry) { return std::string_view(entry.first); });
    if (found == _groups.end())
        found = _groups.insert(found, {std::string(group), {}});
    // Erasing first means that joining twice leaves one entry.
    std::erase(found->second, &node);
    if (joins)
        found->second.push_back(&node);
}

/// Returns a node's position in the tree: the child indices from the root down.
static std::vector<int> _place(const Node* node)
{
    std::vector<int> place;
    for (; node->parent(); node = node->parent())
        place.insert(place.begin(), node->index());
    return place;
}

std::vector<Node*> Tree::group(std::string_view name) const
{
    const auto found =
        std::ranges::find(_groups, name, [](const auto& entry) { return std::string_view(entry.first); });
    if (found == _groups.end())
        return {};
    auto members = found->second;
    // Places compare element by element: {0} comes before {0, 2}, and that before {1}, so parents
    // precede their children.
    if (members.size() > 1)
        std::ranges::sort(members, {}, _place);
    return members;
}

bool Tree::change_scene(std::string_view path)
{
    auto scene = scenes::build(path);
    if (!scene)
        return false;
    change_scene(std::move(scene));
    return true;
}

Node& Tree::change_scene(std::unique_ptr<Node> scene)
{
    // A handler of the old scene's `leaving` may itself change the scene. That new scene has to go as well.
    for (const Node* last = nullptr; _scene && _scene != last;) {
        // A freed scene exists until the end of the frame, so `_scene` still points to it. Meeting
        // the same one again means that no handler has set another.
        last = _scene.get();
        _scene->queue_free();
    }
    // Set before `add_child`, so that `current_scene` already returns the new scene in its `enter`
    // and `ready`.
    _scene = Weak<Node>(scene.get());
    Node& added = _root->add_child(std::move(scene));
    request_draw();
    defer(*_root, [this] { scene_changed.emit(); });
    return added;
}
