#pragma once
#include "engine/base/flow.h"
#include "engine/scene/timer.h"
#include "engine/scene/tree.h"

namespace detail {

/// What waiting for `Source` gives; true where that is nothing.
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

template <class Source>
Task<std::optional<typename Outcome<Source>::Type>> within(Node&, double length, const Source& source, Pace pace)
{
    Latch<std::optional<typename Outcome<Source>::Type>> first;
    const BoundTask arrival(settle_with(first, source));
    const BoundTask limit(settle_after(first, length, pace));
    co_return co_await first;
}

}

/// Waits for a signal or a task, but only that long:
///
///     const auto reply = co_await within(8, transport.replied);
///
/// Gives what it carries, or nothing when time is up first; what comes later is lost, and a task goes on without being
/// waited for.
template <class Source> auto within(double length, const Source& source, Pace pace = Pace::GAME)
{
    return detail::within(Tree::current().root(), length, source, pace);
}
