#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include <functional>
#include <optional>

// The parts of a running tween. See tween.h for how to describe one.

/// Animates one value, or calls one function.
class TweenTrack {
public:
    virtual ~TweenTrack() = default;
    /// Called when the track starts: reads the start value.
    virtual void begin() { }
    /// Sets the value: 0 is the start, 1 the end. Some curves go beyond.
    virtual void apply(double share) = 0;

    double length = 0; ///< in seconds
    double delay = 0; ///< in seconds, from the beginning of the step
    std::function<double(double)> curve; ///< null: linear
    bool is_moment = false; ///< calls a function instead of animating a value: has no length and no curve
    bool has_begun = false;
    bool has_ended = false;
};

/// A running tween. Its steps run one after another, the tracks of a step in parallel.
class TweenRun {
public:
    explicit TweenRun(Node& host) : host(host) { }

    struct Step {
        std::vector<std::unique_ptr<TweenTrack>> tracks;
    };

    void advance(double seconds);
    /// Advances the tween by that time, regardless of its speed and of whether the host is in the tree.
    void play(double seconds);
    /// Emits `ended`, and before it `finished` if the tween was `completed`.
    void end(bool completed);

    Weak<Node> host;
    std::vector<Step> steps{1};
    std::size_t step = 0;
    double elapsed = 0; ///< since the current step began
    int loops = 1; ///< 0: endless
    double speed = 1;
    Pace pace = Pace::GAME;
    bool is_over = false;
    std::int64_t start_frame = -1; ///< the frame that started the tween, whose length doesn't count; -1: no frame
    Signal<> finished; ///< reached its end
    /// The tween reached its end, was killed or lost its host. Empty once the tree is gone.
    std::optional<Signal<>> ended{std::in_place};

private:
    bool _play_step();
};

namespace detail {

void start_tween(std::shared_ptr<TweenRun> run);

template <class Value> class ValueTrack final : public TweenTrack {
public:
    ValueTrack(std::function<Value()> get, std::function<void(const Value&)> set, Value to)
        : _get(std::move(get)),
          _set(std::move(set)),
          _to(to)
    {
    }
    void begin() override { _from = _get(); }
    void apply(double share) override
    {
        if constexpr (std::is_same_v<Value, double>)
            _set(share == 1 ? _to : _from + (_to - _from) * share);
        else
            _set(share == 1 ? _to : Value(_from + (_to - _from) * float(share)));
    }

private:
    std::function<Value()> _get;
    std::function<void(const Value&)> _set;
    Value _from{};
    Value _to;
};

class CallTrack final : public TweenTrack {
public:
    explicit CallTrack(std::function<void()> work) : _work(std::move(work)) { is_moment = true; }
    void apply(double) override
    {
        if (_work)
            _work();
    }

private:
    std::function<void()> _work;
};

}
