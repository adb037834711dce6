#pragma once
#include "engine/base/flow.h"
#include "engine/scene/timer.h"
#include "engine/scene/tree.h"

namespace detail {

/// The type that awaiting `Source` results in; bool, which is then true, instead of void.
template <class Source> struct Outcome {
    using Value = decltype(std::declval<const Source&>().operator co_await().await_resume());
    using Type = std::conditional_t<std::is_void_v<Value>, bool, std::decay_t<Value>>;
};

template <class T, class Source> Task<> settle_with(Latch<std::optional<T>>& first, const Source& source)
{
    if constexpr (std::is_void_v<typename Outcome<Source>::Value>) {
        co_await source;
        first.settle(true);
    } else
        first.settle(co_await source);
}
template <class T> Task<> settle_after(Latch<std::optional<T>>& first, double length, Pace pace)
{
    co_await seconds(length, pace);
    first.settle(std::nullopt);
}

/// The node owns the task.
template <class Source>
Task<std::optional<typename Outcome<Source>::Type>> within(Node&, double length, const Source& source, Pace pace)
{
    Latch<std::optional<typename Outcome<Source>::Type>> first;
    const BoundTask arrival(settle_with(first, source));
    const BoundTask limit(settle_after(first, length, pace));
    co_return co_await first;
}

}

/// Waits for a signal or a task, but not longer than `length` seconds.
///
///     const auto reply = co_await within(8, transport.replied);
///
/// Returns the result, or nullopt after a timeout. A signal that is emitted later is ignored; a task continues without
/// being awaited.
template <class Source> auto within(double length, const Source& source, Pace pace = Pace::GAME)
{
    return detail::within(Tree::current().root(), length, source, pace);
}
