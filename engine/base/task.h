#pragma once
#include "engine/base/object.h"
#include <coroutine>
#include <exception>
#include <optional>
#include <string_view>

// A Task is a coroutine: a function that can wait for a signal, for some time or for another task with `co_await`.
//
// It runs immediately up to its first real wait. Its owner is the Object among `this` and its parameters. When the
// owner is destroyed, the task is dropped: it never resumes, and its frame is freed. The same happens to a task that
// awaits it, since that could never resume either. Use `ended(task)` to await a task that may be dropped.
//
// The caller may be gone long before the task ends: the task of a service outlives the screen that called it. So a task
// takes its parameters by value. Only its owner and what it can await may be references; any other Object is passed as
// Weak. A lambda must not capture anything, and a class with tasks must be an Object, as they would have no owner
// otherwise. The compiler enforces all of this, except that it can't check pointers.
//
// A task may end at each `co_await`, so put what must happen then into a destructor. `Raised` does this for flags. Such
// destructors need an owner that is still whole: an Object that isn't a Node calls `cut_ties` first in its own
// destructor.

/// The part of a running task that its owner, its handles and its waits know.
class TaskFrame : public Link {
public:
    TaskFrame() { _living++; }
    ~TaskFrame();
    /// The number of tasks of this thread whose frames haven't been freed. Compare it before and after to find leaks.
    static int living() { return _living; }

    /// Ends the task at its current wait. A task that is just running ends at its next wait.
    void drop();

    /// Called by a wait when it begins. Returns false if the task was dropped meanwhile; its frame is gone then.
    bool pause();
    std::coroutine_handle<> wake()
    {
        _running = true;
        return _self;
    }
    void resume() { wake().resume(); }
    /// Rethrows the exception that ended the task, if there was one.
    void throw_fault();

protected:
    template <class... Arguments> void adopt(std::coroutine_handle<> self, Arguments&... arguments)
    {
        _self = self;
        (_try_owner(arguments), ...);
    }
    void finish();
    void fail() { _fault = std::current_exception(); }

private:
    friend class TaskWatch;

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

    static inline thread_local int _living = 0;
    std::coroutine_handle<> _self;
    std::exception_ptr _fault; ///< logged if nobody rethrows it
    Link _watches; ///< they keep the result of a finished task alive
    bool _is_fault_taken = false;
    bool _running = true;
    bool _dropped = false;
    bool _done = false;
};

/// Base class for the handles of a task and for everything that awaits it. The last one to leave frees a finished task.
class TaskWatch : public Link {
public:
    virtual void task_over() { } ///< the task has finished, or was dropped: then `_frame` is null

protected:
    friend class TaskFrame;

    explicit TaskWatch(TaskFrame* frame = nullptr) { _watch(frame); }
    ~TaskWatch() { _leave(); }
    void _watch(TaskFrame* frame)
    {
        _frame = frame;
        if (frame)
            join(frame->_watches);
    }
    void _leave();
    bool _is_task_done() const { return _frame && _frame->_done; }

    TaskFrame* _frame = nullptr;
};

/// Base class for everything that a task can wait for. In `await_suspend`, start waiting if `begin` returns true, and
/// call `resume` once when the wait is over.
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

/// The part of Task that doesn't depend on the type of its result.
class TaskHandle : protected TaskWatch {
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

    bool is_done() const { return _is_task_done(); }
    bool is_running() const { return _frame && !_is_task_done(); }
    /// True if there is no task any more: its owner was destroyed, it was cancelled, or what it waited for is gone.
    bool is_gone() const { return !_frame; }
    void cancel()
    {
        if (is_running())
            _frame->drop();
    }

protected:
    friend class TaskEnd;

    explicit TaskHandle(TaskFrame& frame) : TaskWatch(&frame) { }
    void _take(TaskHandle& other)
    {
        _watch(other._frame);
        other._leave();
    }
};

/// Waits for a task that may be dropped: `if (!co_await ended(task)) …`. Returns true if the task has finished.
class TaskEnd : public Wait, public TaskWatch {
public:
    explicit TaskEnd(const TaskHandle& task) : TaskWatch(task._frame) { }
    bool await_ready() const { return !_frame || _is_task_done(); }
    template <class Promise> void await_suspend(std::coroutine_handle<Promise> task) { begin(task); }
    bool await_resume() const { return _is_task_done(); }
    void task_over() override { resume(); }
};
inline TaskEnd ended(const TaskHandle& task)
{
    return TaskEnd(task);
}

template <class T = void> class Task;

namespace detail {

struct FinalWait {
    bool await_ready() const noexcept { return false; }
    template <class Promise> void await_suspend(std::coroutine_handle<Promise> task) noexcept { task.promise().end(); }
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
    void unhandled_exception() { fail(); }
    void end() { finish(); }
};

}

/// The handle of a coroutine that returns a T; see the beginning of this file. Destroying the handle doesn't end the
/// task.
///
/// Several tasks may await the same one. Each gets a copy of its result, or the result itself with
/// `co_await std::move(task)`. If the task ends with an exception, they get that, too.
template <class T> class Task : public TaskHandle {
public:
    using promise_type = detail::Promise<T>;

    Task() = default;

    /// The result of a finished task. Throws if the task has ended with an exception.
    const auto& result() const
    {
        this->_frame->throw_fault();
        return *static_cast<promise_type*>(_frame)->result;
    }

    template <bool takes_result> class Awaiter : public TaskEnd {
    public:
        using TaskEnd::TaskEnd;
        bool await_ready() const { return _is_task_done(); }
        template <class Promise> void await_suspend(std::coroutine_handle<Promise> task)
        {
            if (begin(task) && !_frame)
                drop();
        }
        T await_resume()
        {
            _frame->throw_fault();
            if constexpr (!std::is_void_v<T>) {
                T& result = *static_cast<promise_type*>(_frame)->result;
                if constexpr (takes_result || !std::is_copy_constructible_v<T>)
                    return std::move(result);
                else
                    return result;
            }
        }
        void task_over() override { _frame ? resume() : drop(); }
    };
    Awaiter<false> operator co_await() const& { return Awaiter<false>(*this); }
    Awaiter<true> operator co_await() && { return Awaiter<true>(*this); }

private:
    friend promise_type;
    explicit Task(promise_type& promise) : TaskHandle(promise) { }
};

/// A task that is cancelled when its handle is destroyed: for work that nobody else needs.
template <class T = void> class [[nodiscard]] BoundTask : public Task<T> {
public:
    explicit BoundTask(Task<T> task) : Task<T>(std::move(task)) { }
    BoundTask(BoundTask&&) noexcept = default;
    ~BoundTask() { this->cancel(); }
};

// ---------------------------------------------------------------------------------------------------------------------

namespace detail {

template <class T>
concept MayOwn = std::is_base_of_v<Object, std::remove_cv_t<std::remove_pointer_t<std::remove_cvref_t<T>>>>;
template <class T>
concept Awaitable = requires(const T& source) { source.operator co_await(); };

template <class T> inline constexpr bool OUTLIVES_CALL = !std::ranges::enable_borrowed_range<std::remove_cv_t<T>>;
template <class T> inline constexpr bool OUTLIVES_CALL<T&> = MayOwn<T> || Awaitable<T> || std::is_empty_v<T>;
template <class T> inline constexpr bool OUTLIVES_CALL<T&&> = false;

/// Checks the parameters of a task. This happens in the destructor, as a lambda's own type is incomplete before.
template <class T, class... Parameters> class CheckedPromise : public Promise<T> {
public:
    using Promise<T>::Promise;
    ~CheckedPromise()
    {
        static_assert((OUTLIVES_CALL<Parameters> && ...),
            "a task outlives its call: take parameters by value, capture nothing, and make its class an Object");
        static_assert((int(MayOwn<Parameters>) + ... + 0) <= 1,
            "a task ends with the first Object that it is given, but others may go before: take them as Weak");
    }
};

}

template <class T, class... Parameters> struct std::coroutine_traits<Task<T>, Parameters...> {
    using promise_type = detail::CheckedPromise<T, Parameters...>;
};
