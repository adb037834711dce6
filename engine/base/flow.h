#pragma once
#include "engine/base/signal.h"

// Helpers for asynchronous work, so that these four patterns look the same everywhere.

/// Lets callers that arrive while a task is running share its result:
///
///     co_return co_await _refresh.join([this] { return _load(); });
template <class T = void> class OneFlight {
public:
    /// Calls `start`, which returns the task, only if none is running.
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

/// A value that is set once. Only the first `settle` counts, even if nobody waits yet; later ones are ignored.
template <class T = bool> class Latch {
public:
    /// Returns true if this was the first call.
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

    /// `co_await latch` returns the value.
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

/// Sets a flag, and clears it when destroyed at the latest:
///
///     const Raised buying(_is_buying);
///     const bool has_paid = co_await …;
///
/// If the flag were cleared by hand, it would stay set forever when the task is dropped while it waits.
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

/// Tells a task after a wait whether a newer run has replaced its own:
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
    /// Begins a new run. The earlier ones are no longer current.
    Run begin()
    {
        _number++;
        return Run(*this);
    }
    /// Ends all runs without beginning a new one.
    void end_all() { _number++; }
    /// The current run, for work that belongs to it.
    Run now() const { return Run(*this); }

private:
    int _number = 0;
};
