#pragma once
#include "engine/base/object.h"
#include <coroutine>
#include <exception>
#include <optional>
#include <string_view>

/// The part of a running task that its owner, its handle and its waits know.
///
/// A task runs at once up to its first real wait. Its owner is the Object among `this` and its parameters; when that
/// goes, the task never resumes and its frame is freed, and so is the frame of whoever awaits it, since that could
/// never go on either; `ended(task)` is the way to await a task that may be dropped.
///
/// Whoever called it may be gone long before: the task of a service outlives the screen that asked. So a task takes its
/// parameters by value, and by reference only its owner and what it can await; any other Object comes as Weak. A lambda
/// captures nothing, and a class that has tasks is an Object, else they would have no owner. The compiler refuses all
/// else, but takes a pointer at its word.
///
/// A task may end at each `co_await`: what must happen then stands in a destructor. `Raised` does it for flags. For
/// this to find its owner whole, an Object that is no Node calls `cut_ties` first in its own destructor.
class TaskFrame : public Link {
public:
    TaskFrame() { _living++; }
    ~TaskFrame();
    /// How many tasks this thread has whose frames are not freed yet: whoever counts before and after finds what leaks.
    static int living() { return _living; }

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
    /// Hands on the mistake by which the task has ended, if one did.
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
    std::exception_ptr _fault; ///< told in the log when nobody takes it
    Link _watches; ///< once the task is done, they keep its result
    bool _is_fault_taken = false;
    bool _running = true;
    bool _dropped = false;
    bool _done = false;
};

/// Whoever looks at a task: its handle, and all who await it. The last to leave frees a task that is done.
class TaskWatch : public Link {
public:
    virtual void task_over() { } ///< it has come to its end, or was dropped: `_frame` is nothing then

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

/// The untyped half of Task.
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
    /// True when the task was dropped: by its owner's end, by `cancel`, or since what it waited for is gone.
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

/// Waits for a task that may be dropped: `if (!co_await ended(task)) …`. True when it came to its end.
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

/// A piece of work that can wait. Dropping the handle lets the work go on by itself.
///
/// Several may await one task: each gets a copy of its result, or the result itself with `co_await std::move(task)`. An
/// exception that ends it goes to them, too.
template <class T> class Task : public TaskHandle {
public:
    using promise_type = detail::Promise<T>;

    Task() = default;

    /// The value of a task that is done.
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

/// A task that ends when its handle does: for work that nobody else wants.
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

/// Checks what the task takes; at its end, since a lambda's own type is complete only then.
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
