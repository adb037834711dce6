#pragma once
#include "engine/base/signal.h"

/// The time that something follows: the game's, which can be slowed down, or real time.
enum class Pace { GAME, REAL };

/// Emits `timeout` after a time span, once or repeatedly. Calling `start` again restarts the span.
class Timer : public Link {
public:
    virtual ~Timer() = default;
    void start(double seconds, bool repeats = false, Pace pace = Pace::GAME);
    void stop() { unlink(); }
    bool is_running() const { return is_linked(); }
    double time_left() const { return is_running() ? _left : 0; }

    Signal<> timeout;

protected:
    virtual void due() { timeout.emit(); }
    virtual void tree_gone() { stop(); }

private:
    friend class Tree;
    double _left = 0;
    double _span = 0;
    bool _repeats = false;
    Pace _pace = Pace::GAME;
    std::int64_t _start_frame = -1; ///< the frame that started the timer, whose length doesn't count; -1: no frame
};

/// `co_await seconds(1.4)`
class SecondsWait : public Wait, private Timer {
public:
    SecondsWait(double length, Pace pace) : _length(length), _pace(pace) { }
    bool await_ready() const { return _length <= 0; }
    template <class Promise> void await_suspend(std::coroutine_handle<Promise> task)
    {
        if (begin(task))
            start(_length, false, _pace);
    }

private:
    void due() override { resume(); }
    void tree_gone() override { drop(); }

    double _length;
    Pace _pace;
};
inline SecondsWait seconds(double length, Pace pace = Pace::GAME)
{
    return SecondsWait(length, pace);
}

/// `co_await frames(2)`: resumes at the start of the second frame from now, when the layout is up to date.
class FramesWait : public Wait, public Link {
public:
    explicit FramesWait(int count) : _count(count) { }
    bool await_ready() const { return _count <= 0; }
    template <class Promise> void await_suspend(std::coroutine_handle<Promise> task)
    {
        if (begin(task))
            _start();
    }

private:
    friend class Tree;
    void _start();
    void tree_gone() { drop(); }
    int _count;
};
inline FramesWait frames(int count)
{
    return FramesWait(count);
}
inline FramesWait next_frame()
{
    return FramesWait(1);
}
