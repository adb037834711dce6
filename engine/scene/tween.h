#pragma once
#include "engine/base/curve.h"
#include "engine/scene/tween_run.h"

/// A hold on a tween under way. Copies hold the same one; letting go does not stop it.
class Tween {
public:
    Tween() = default;

    bool is_running() const { return _run && !_run->is_over; }
    /// Stops where it is; whoever waits for it goes on, `finished` is not announced.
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
    /// Waits until it has finished, is killed or lost its host.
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

/// Describes a tween on a host, which it halts and ends with:
///
///     co_await tween(this).value(0, 1, [this](double level) { _set_level(level); }).over(0.4).curve(SINE_OUT);
///
/// `over`, `curve` and `delay` speak of the tracks named since the last of them; `then` begins the next step. A track
/// reads its start when it starts. It runs from the next frame on, and one of no length ends in the frame it starts in.
/// Kinds of nodes add tracks of their own (`opacity`, `position`, …) in a builder derived from this.
template <class Self> class TweenBuilder : public Tween {
public:
    explicit TweenBuilder(Node& host);

    /// Calls `set` with numbers on the way from `from` to `to`.
    Self& value(double from, double to, std::function<void(double)> set);
    /// Moves what `get` reads and `set` writes to `to`; any type that `from + (to - from) * k` works for.
    template <class Value> Self& track(std::function<Value()> get, std::function<void(const Value&)> set, Value to);
    /// Begins the next step.
    Self& then();
    /// A step of its own: does `work` when all that was named before is done.
    Self& call(std::function<void()> work);
    /// A step of its own: waits.
    Self& pause(double length);
    /// Does `work` that long after the current step began, beside its tracks.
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

    /// Plays all steps that often; 0: until it is killed.
    Self& loops(int count)
    {
        return _set([&] { _run->loops = count; });
    }
    Self& speed(double speed)
    {
        return _set([&] { _run->speed = speed; });
    }
    /// Goes on at the player's pace when the game is slowed.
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

/// A tween of plain values.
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
