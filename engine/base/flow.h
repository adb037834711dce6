#pragma once
#include "engine/base/signal.h"

// Four patterns of work that waits, so that each reads the same everywhere.

/// Lets callers who come while a piece of work is under way share its result:
///
///     co_return co_await _refresh.join([this] { return _load(); });
template <class T = void> class OneFlight {
public:
    /// `start` gives the task; it is called only when none is running.
    template <class Start> const Task<T>& join(Start start)
    {
        if (!_task.is_running())
            _task = start();
        return _task;
    }
    bool is_running() const { return _task.is_running(); }

private:
    Task<T> _task;
};

/// A value that comes once. The first `settle` counts, also when nobody waits yet; later ones change nothing.
template <class T = bool> class Latch {
public:
    /// True when this was the first.
    bool settle(T value = T())
    {
        if (_value)
            return false;
        _value = std::move(value);
        _settled.emit();
        return true;
    }
    bool is_settled() const { return _value.has_value(); }
    const T& value() const { return *_value; }

    /// `co_await latch` gives the value.
    class Awaiter : public Signal<>::Awaiter {
    public:
        explicit Awaiter(const Latch& latch) : Signal<>::Awaiter(latch._settled), _latch(latch) { }
        bool await_ready() const { return _latch.is_settled(); }
        T await_resume() const { return *_latch._value; }

    private:
        const Latch& _latch;
    };
    Awaiter operator co_await() const { return Awaiter(*this); }

private:
    std::optional<T> _value;
    Signal<> _settled;
};

/// Holds a flag up, to the end of its life at the latest:
///
///     const Raised buying(_is_buying);
///     const bool has_paid = co_await …;
///
/// Lowered by hand, the flag would stay up for ever when the task ends at its wait.
class Raised {
public:
    explicit Raised(bool& flag) : _flag(&flag) { flag = true; }
    Raised(const Raised&) = delete;
    Raised& operator=(const Raised&) = delete;
    ~Raised() { lower(); }

    void lower()
    {
        if (bool* flag = std::exchange(_flag, nullptr))
            *flag = false;
    }

private:
    bool* _flag;
};

/// Tells work that waited whether something newer has overtaken it:
///
///     const auto search = _searches.begin();
///     const Results results = co_await …;
///     if (!search.is_current())
///         co_return;
class Generation {
public:
    class Run {
    public:
        bool is_current() const { return _generation._number == _number; }

    private:
        friend Generation;
        explicit Run(const Generation& generation) : _generation(generation), _number(generation._number) { }
        const Generation& _generation;
        int _number;
    };
    /// Overtakes all that began before.
    Run begin()
    {
        _number++;
        return Run(*this);
    }
    /// The same when nothing new begins.
    void end_all() { _number++; }
    /// The run under way, for work that belongs to it.
    Run now() const { return Run(*this); }

private:
    int _number = 0;
};
