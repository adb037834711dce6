#pragma once
#include "engine/base/curve.h"
#include "engine/scene/tween_run.h"

/// A handle to a running tween. Copies refer to the same tween; destroying a handle doesn't stop it.
class Tween {
public:
    Tween() = default;

    bool is_running() const { return _run && !_run->is_over; }
    /// Stops the tween where it is. Tasks that await it resume, but `finished` isn't emitted.
    void kill();
    /// Jumps to the end and finishes.
    void finish_now();
    void set_speed(double speed)
    {
        if (_run)
            _run->speed = speed;
    }
    Signal<>& finished() { return _run->finished; }

private:
    struct Hold {
        std::shared_ptr<TweenRun> run;
    };
    static inline const Signal<> NEVER;

public:
    /// Waits until the tween has finished, was killed or has lost its host.
    class Awaiter : Hold, public Signal<>::Awaiter {
    public:
        explicit Awaiter(const std::shared_ptr<TweenRun>& run)
            : Hold{run},
              Signal<>::Awaiter(run && run->ended ? *run->ended : NEVER)
        {
        }
        bool await_ready() const { return !run || run->is_over; }
    };
    Awaiter operator co_await() const { return Awaiter(_run); }

protected:
    std::shared_ptr<TweenRun> _run;
};

/// Describes a tween on a host node. The tween pauses while the host is outside the tree, and ends with it.
///
///     co_await tween(this).value(0, 1, [this](double level) { _set_level(level); }).over(0.4).curve(SINE_OUT);
///
/// `over`, `curve` and `delay` apply to the tracks that were added just before them; `then` begins the next step. A
/// track reads its start value when it begins. Time is in seconds and counts from the next frame on. A track without a
/// length ends in the frame in which it begins. Node types offer tracks of their own (`opacity`, `position`, …) in
/// builders derived from this one.
template <class Self> class TweenBuilder : public Tween {
public:
    explicit TweenBuilder(Node& host);

    /// Calls `set` with values that go from `from` to `to`.
    Self& value(double from, double to, std::function<void(double)> set);
    /// Animates the value that `get` reads and `set` writes until it is `to`, for any type for which
    /// `from + (to - from) * k` is valid.
    template <class Value> Self& track(std::function<Value()> get, std::function<void(const Value&)> set, Value to);
    /// Begins the next step.
    Self& then();
    /// Adds a step that calls `work` when everything added before is done.
    Self& call(std::function<void()> work);
    /// Adds a step that only waits.
    Self& pause(double length);
    /// Calls `work` with the given delay after the start of the current step, in parallel with its tracks.
    Self& at(double delay, std::function<void()> work);

    Self& over(double length)
    {
        return _each([&](TweenTrack& track) { track.length = length; });
    }
    Self& curve(Curve curve)
    {
        return _each([&](TweenTrack& track) { track.curve = [curve](double t) { return shape(t, curve); }; });
    }
    Self& curve(std::function<double(double)> curve)
    {
        return _each([&](TweenTrack& track) { track.curve = curve; });
    }
    Self& delay(double length)
    {
        return _each([&](TweenTrack& track) { track.delay = length; });
    }

    /// Plays all steps `count` times; 0 repeats them until the tween is killed.
    Self& loops(int count)
    {
        return _set([&] { _run->loops = count; });
    }
    Self& speed(double speed)
    {
        return _set([&] { _run->speed = speed; });
    }
    /// Follows real time, even while the game is slowed down.
    Self& real_time()
    {
        return _set([&] { _run->pace = Pace::REAL; });
    }

protected:
    Self& add_track(std::unique_ptr<TweenTrack> track);

private:
    template <class Change> Self& _each(Change change)
    {
        auto& tracks = _run->steps.back().tracks;
        for (std::size_t i = _first; i < tracks.size(); i++)
            if (!tracks[i]->is_moment)
                change(*tracks[i]);
        _is_group_closed = true;
        return static_cast<Self&>(*this);
    }
    template <class Change> Self& _set(Change change)
    {
        change();
        return static_cast<Self&>(*this);
    }

    std::size_t _first = 0;
    bool _is_group_closed = false;
};

/// A tween of plain values, without tracks for a type of node.
class ValueTween : public TweenBuilder<ValueTween> {
    using TweenBuilder::TweenBuilder;
};
inline ValueTween tween(Node* host)
{
    return ValueTween(*host);
}

// ---------------------------------------------------------------------------------------------------------------------

template <class Self> TweenBuilder<Self>::TweenBuilder(Node& host)
{
    _run = std::make_shared<TweenRun>(host);
    detail::start_tween(_run);
}

template <class Self> Self& TweenBuilder<Self>::add_track(std::unique_ptr<TweenTrack> track)
{
    auto& tracks = _run->steps.back().tracks;
    if (_is_group_closed)
        _first = tracks.size();
    _is_group_closed = false;
    tracks.push_back(std::move(track));
    return static_cast<Self&>(*this);
}

template <class Self> Self& TweenBuilder<Self>::value(double from, double to, std::function<void(double)> set)
{
    return add_track(std::make_unique<detail::ValueTrack<double>>([from] { return from; }, std::move(set), to));
}

template <class Self>
template <class Value>
Self& TweenBuilder<Self>::track(std::function<Value()> get, std::function<void(const Value&)> set, Value to)
{
    return add_track(std::make_unique<detail::ValueTrack<Value>>(std::move(get), std::move(set), to));
}

template <class Self> Self& TweenBuilder<Self>::call(std::function<void()> work)
{
    then();
    add_track(std::make_unique<detail::CallTrack>(std::move(work)));
    return then();
}

template <class Self> Self& TweenBuilder<Self>::pause(double length)
{
    then();
    add_track(std::make_unique<detail::CallTrack>(nullptr));
    _run->steps.back().tracks.back()->delay = length;
    return then();
}

template <class Self> Self& TweenBuilder<Self>::at(double delay, std::function<void()> work)
{
    add_track(std::make_unique<detail::CallTrack>(std::move(work)));
    _run->steps.back().tracks.back()->delay = delay;
    _is_group_closed = true;
    return static_cast<Self&>(*this);
}

template <class Self> Self& TweenBuilder<Self>::then()
{
    if (!_run->steps.back().tracks.empty())
        _run->steps.emplace_back();
    _first = 0;
    _is_group_closed = false;
    return static_cast<Self&>(*this);
}
