#pragma once
#include "engine/base/object.h"
#include <coroutine>
#include <exception>
#include <optional>

/// The part of a running task that its owner, its handle and its waits know.
///
/// A task runs at once up to its first real wait. Its owner is the first Object among `this` and its parameters; when
/// that goes, the task never resumes and its frame is freed, and so is the frame of whoever awaits it, since that could
/// never go on either; `ended(task)` is the way to await a task that may be dropped.
///
/// A lambda that is a coroutine must not capture: its captures die with the lambda, not with the task.
class TaskFrame : public Link {
public:
    /// Ends the task where it waits. One that is running right now ends at its next wait.
    void drop();

    /// Called by a wait when it begins: false if the task was dropped meanwhile, its frame then being gone.
    bool pause();
    std::coroutine_handle<> wake()
    {
        _running = true;
        return _self;
    }
    void resume() { wake().resume(); }

protected:
    template <class... Arguments> void adopt(std::coroutine_handle<> self, Arguments&... arguments)
    {
        _self = self;
        (_try_owner(arguments), ...);
    }
    std::coroutine_handle<> finish();

    friend class TaskHandle;
    friend class TaskEnd;
    template <class T> friend class Task;

private:
    template <class T> void _try_owner(T& candidate)
    {
        if constexpr (std::is_base_of_v<Object, std::remove_cv_t<T>>)
            _own(const_cast<Object&>(static_cast<const Object&>(candidate)));
        else if constexpr (std::is_pointer_v<T>) {
            if constexpr (std::is_base_of_v<Object, std::remove_cv_t<std::remove_pointer_t<T>>>)
                if (candidate)
                    _own(const_cast<Object&>(static_cast<const Object&>(*candidate)));
        }
    }
    void _own(Object& owner);

    /// Who looks at this task. While the frame is being destroyed, the record stands outside it.
    struct Watchers {
        class TaskHandle* handle = nullptr;
        class TaskWaiter* waiter = nullptr;
    };

    std::coroutine_handle<> _self;
    Watchers _own_watchers;
    Watchers* _watchers = &_own_watchers;
    bool _running = true;
    bool _dropped = false;
    bool _done = false;
};

/// Base of everything that a task can wait for: start waiting in `await_suspend` after `begin`, call `resume` once.
class Wait {
public:
    bool await_ready() const { return false; }
    void await_resume() const { }

protected:
    template <class Promise> bool begin(std::coroutine_handle<Promise> task)
    {
        _task = &task.promise();
        return _task->pause();
    }
    void resume() { std::exchange(_task, nullptr)->resume(); }
    void drop() { std::exchange(_task, nullptr)->drop(); }

    TaskFrame* _task = nullptr;
};

/// Whoever awaits another task.
class TaskWaiter {
public:
    virtual std::coroutine_handle<> task_finished() = 0;
    virtual void task_dropped() = 0;

protected:
    ~TaskWaiter() = default;
};

/// The untyped half of Task: owns the frame once the task is done, and only watches it before.
class TaskHandle {
public:
    TaskHandle() = default;
    TaskHandle(TaskHandle&& other) noexcept { _take(other); }
    TaskHandle& operator=(TaskHandle&& other) noexcept
    {
        if (this != &other) {
            _leave();
            _take(other);
        }
        return *this;
    }
    ~TaskHandle() { _leave(); }

    bool is_done() const { return _frame && _frame->_done; }
    bool is_running() const { return _frame && !_frame->_done; }
    /// True when the task was dropped: by its owner's end, by `cancel`, or since what it waited for is gone.
    bool is_gone() const { return !_frame; }
    void cancel()
    {
        if (is_running())
            _frame->drop();
    }

protected:
    friend class TaskFrame;
    friend class TaskEnd;

    explicit TaskHandle(TaskFrame& frame) : _frame(&frame) { frame._watchers->handle = this; }
    void _take(TaskHandle& other)
    {
        _frame = std::exchange(other._frame, nullptr);
        if (_frame)
            _frame->_watchers->handle = this;
    }
    void _leave()
    {
        TaskFrame* frame = std::exchange(_frame, nullptr);
        if (!frame)
            return;
        *frame->_watchers = {};
        if (frame->_done)
            frame->_self.destroy();
    }

    TaskFrame* _frame = nullptr;
};

/// Waits for a task that may be dropped: `if (!co_await ended(task)) …`. True when it came to its end.
class TaskEnd : public Wait, public TaskWaiter {
public:
    explicit TaskEnd(TaskHandle& task) : _awaited(task) { }
    bool await_ready() const { return !_awaited.is_running(); }
    template <class Promise> void await_suspend(std::coroutine_handle<Promise> task)
    {
        if (begin(task))
            watch();
    }
    bool await_resume() const { return _awaited.is_done(); }

    std::coroutine_handle<> task_finished() override { return std::exchange(_task, nullptr)->wake(); }
    void task_dropped() override { resume(); }

protected:
    void watch() { _awaited._frame->_watchers->waiter = this; }

    TaskHandle& _awaited;
};
inline TaskEnd ended(TaskHandle& task)
{
    return TaskEnd(task);
}

template <class T = void> class Task;

namespace detail {

struct FinalWait {
    bool await_ready() const noexcept { return false; }
    template <class Promise> std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> task) noexcept
    {
        return task.promise().end();
    }
    void await_resume() const noexcept { }
};

template <class T> struct PromiseResult {
    std::optional<T> result;
    template <class U> void return_value(U&& value) { result.emplace(std::forward<U>(value)); }
};
template <> struct PromiseResult<void> {
    void return_void() { }
};

template <class T> class Promise : public TaskFrame, public PromiseResult<T> {
public:
    Promise() { adopt(std::coroutine_handle<Promise>::from_promise(*this)); }
    template <class... Arguments> explicit Promise(Arguments&... arguments)
    {
        adopt(std::coroutine_handle<Promise>::from_promise(*this), arguments...);
    }
    Task<T> get_return_object() { return Task<T>(*this); }
    std::suspend_never initial_suspend() const noexcept { return {}; }
    FinalWait final_suspend() const noexcept { return {}; }
    [[noreturn]] void unhandled_exception() { std::terminate(); }
    std::coroutine_handle<> end() { return finish(); }
};

}

/// A piece of work that can wait. Dropping the handle lets the work go on by itself.
template <class T> class Task : public TaskHandle {
public:
    using promise_type = detail::Promise<T>;

    Task() = default;

    /// The value of a task that is done.
    const auto& result() const { return *static_cast<promise_type*>(_frame)->result; }

    class Awaiter : public TaskEnd {
    public:
        using TaskEnd::TaskEnd;
        bool await_ready() const { return _awaited.is_done(); }
        template <class Promise> void await_suspend(std::coroutine_handle<Promise> task)
        {
            if (!begin(task))
                return;
            if (_awaited.is_gone())
                drop();
            else
                watch();
        }
        T await_resume()
        {
            if constexpr (!std::is_void_v<T>)
                return std::move(*static_cast<promise_type*>(static_cast<Task&>(_awaited)._frame)->result);
        }
        void task_dropped() override { drop(); }
    };
    Awaiter operator co_await() { return Awaiter(*this); }

private:
    friend promise_type;
    explicit Task(promise_type& promise) : TaskHandle(promise) { }
};
