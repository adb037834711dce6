#pragma once
#include "engine/base/curve.h"
#include "engine/base/signal.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"

/// One value on its way, or one thing done on the way.
class TweenTrack {
public:
    virtual ~TweenTrack() = default;
    /// The track starts: reads where it starts from.
    virtual void begin() { }
    virtual void apply(double share) = 0;

    double length = 0;
    double delay = 0;
    std::function<double(double)> curve;
    bool is_moment = false; ///< something done rather than a value on its way: has no length and no curve
    bool has_begun = false;
    bool has_ended = false;
};

/// A running tween: steps one after another, the tracks of a step side by side.
class TweenRun {
public:
    explicit TweenRun(Node& host) : host(host) { }

    struct Step {
        std::vector<std::unique_ptr<TweenTrack>> tracks;
    };

    void advance(double seconds);
    /// Goes on by that much, whatever the speed and wherever the host is.
    void play(double seconds);
    void end(bool completed);

    Weak<Node> host;
    std::vector<Step> steps{1};
    std::size_t step = 0;
    double elapsed = 0; ///< since the step began
    int loops = 1; ///< 0: endless
    double speed = 1;
    Pace pace = Pace::GAME;
    bool is_over = false;
    std::int64_t born = -1;
    Signal<> finished; ///< came to its end
    /// Came to its end, or was killed, or its host is gone. Nothing once the tree is gone.
    std::optional<Signal<>> ended{std::in_place};

private:
    bool _play_step();
};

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
