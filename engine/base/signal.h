#pragma once
#include "engine/base/task.h"
#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>
#include <tuple>
#include <vector>

/// A connection, listed in its signal and in its receiver.
class SlotBase : public Link {
public:
    virtual ~SlotBase() = default;

    /// Ends the connection: its handler is no longer called.
    void end();
    /// Called when the signal has been destroyed.
    virtual void signal_gone() { }

    bool is_live() const { return _live; }

protected:
    template <class... Arguments> friend class Signal;
    friend class SignalCore;
    friend class Connection;

    void _listen_for(const Object* receiver);
    void _release()
    {
        if (--_holders == 0)
            delete this;
    }

    class SignalCore* _core = nullptr;
    const Object* _receiver = nullptr;
    std::array<std::byte, 16> _method{}; ///< the connected member function; 0: another kind of handler
    int _holders = 1; ///< the signal, handles and running calls; the last one deletes the slot
    bool _live = true;
    bool _once = false; ///< ends at the next emission
};

/// A handle that can end a connection early. Destroying the handle doesn't end it.
class Connection {
public:
    Connection() = default;
    explicit Connection(SlotBase* slot) : _slot(slot) { _slot->_holders++; }
    Connection(Connection&& other) noexcept : _slot(std::exchange(other._slot, nullptr)) { }
    Connection& operator=(Connection&& other) noexcept
    {
        std::swap(_slot, other._slot);
        return *this;
    }
    ~Connection()
    {
        if (_slot)
            _slot->_release();
    }

    bool is_live() const { return _slot && _slot->is_live(); }
    void disconnect()
    {
        if (is_live())
            _slot->end();
    }

private:
    SlotBase* _slot = nullptr;
};

/// The part of a signal that doesn't depend on its arguments. It outlives the signal until a running emission is over.
class SignalCore {
public:
    std::vector<SlotBase*> slots;
    int emissions = 0; ///< in progress; no slot is removed meanwhile
    bool has_ended_slots = false;
    bool is_gone = false;

    /// Called when the signal is destroyed. Ends all connections.
    void close();
    /// Removes the slots that have ended. Deletes this object if the signal is gone.
    void tidy();
};

namespace detail {

/// Calls `handler` with as many of the leading arguments as it takes.
template <std::size_t count, class Handler, class Tuple>
void call_with_leading(Handler& handler, const Tuple& arguments)
{
    constexpr bool fits = []<std::size_t... i>(std::index_sequence<i...>) {
        return std::is_invocable_v<Handler&, std::tuple_element_t<i, Tuple>...>;
    }(std::make_index_sequence<count>());
    if constexpr (fits)
        [&]<std::size_t... i>(std::index_sequence<i...>) { handler(std::get<i>(arguments)...); }(
            std::make_index_sequence<count>());
    else {
        static_assert(count > 0, "the handler takes other arguments than the signal gives");
        if constexpr (count > 0)
            call_with_leading<count - 1>(handler, arguments);
    }
}

/// How a waiting task keeps an argument: by value, or as a reference if it isn't const.
template <class T>
using Kept = std::conditional_t<std::is_const_v<std::remove_reference_t<T>>, std::remove_cvref_t<T>, T>;
template <class... Arguments> struct Carried {
    using Values = std::tuple<Kept<Arguments>...>;
    using Result = Values;
};
template <> struct Carried<> {
    using Values = std::tuple<>;
    using Result = void;
};
template <class T> struct Carried<T> {
    using Values = std::tuple<Kept<T>>;
    using Result = Kept<T>;
};

}

/// An event that others can connect to. `emit` calls their handlers at once, in the order in which they connected.
///
/// A handler may take fewer arguments than the signal has. It may connect, disconnect, emit again, or destroy anything,
/// even the signal. Nodes must be freed with `queue_free`, as the code that emits may still use them. A connection ends
/// with its receiver. `co_await signal` waits for the next emission and returns its arguments. A task that waits for a
/// signal is dropped when the signal is destroyed.
template <class... Arguments> class Signal {
public:
    Signal() = default;
    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;
    ~Signal()
    {
        if (_core)
            _core->close();
    }

    /// Calls `method` of `receiver` at each emission. Connecting the same method and receiver again has no effect.
    template <class Receiver, class Base, class Result, class... Taken>
    Connection connect(Receiver* receiver, Result (Base::*method)(Taken...))
    {
        const auto key = _key(method);
        if (SlotBase* known = _find(receiver, key))
            return Connection(known);
        auto handler = [receiver, method](Taken... taken) { (receiver->*method)(std::forward<Taken>(taken)...); };
        auto* slot = new HandlerSlot<decltype(handler)>(std::move(handler));
        slot->_method = key;
        return _add(slot, receiver);
    }
    /// Calls `handler` at each emission as long as `receiver` lives.
    template <class Handler>
        requires(!std::is_member_function_pointer_v<Handler>)
    Connection connect(const Object* receiver, Handler handler)
    {
        return _add(new HandlerSlot<Handler>(std::move(handler)), receiver);
    }
    /// Calls `handler` at each emission as long as the signal lives.
    template <class Handler> Connection connect(Handler handler)
    {
        return _add(new HandlerSlot<Handler>(std::move(handler)), nullptr);
    }
    /// Calls `handler` at the next emission only.
    template <class Handler> Connection connect_once(const Object* receiver, Handler handler)
    {
        auto* slot = new HandlerSlot<Handler>(std::move(handler));
        slot->_once = true;
        return _add(slot, receiver);
    }

    template <class Receiver, class Base, class Result, class... Taken>
    bool is_connected(const Receiver* receiver, Result (Base::*method)(Taken...)) const
    {
        return _find(receiver, _key(method)) != nullptr;
    }
    template <class Receiver, class Base, class Result, class... Taken>
    void disconnect(const Receiver* receiver, Result (Base::*method)(Taken...))
    {
        if (SlotBase* slot = _find(receiver, _key(method)))
            slot->end();
    }
    /// Ends all connections between this signal and `receiver`.
    void disconnect(const Object* receiver)
    {
        if (_core)
            for (std::size_t i = 0; i < _core->slots.size(); i++)
                if (SlotBase* slot = _core->slots[i]; slot->_live && slot->_receiver == receiver)
                    slot->end();
    }

    bool has_listeners() const
    {
        return _core && std::any_of(_core->slots.begin(), _core->slots.end(), [](auto* slot) { return slot->_live; });
    }
    /// True if a task or a `connect_once` waits for the next emission.
    bool is_awaited() const
    {
        return _core && std::any_of(_core->slots.begin(), _core->slots.end(), [](auto* slot) {
            return slot->_live && slot->_once;
        });
    }

    /// Takes the arguments by value: a handler may change or destroy what they were read from.
    void emit(Arguments... arguments) const
    {
        if (!_core || _core->slots.empty())
            return;
        SignalCore* core = _core;
        const std::tuple<const Arguments&...> given(arguments...);
        const std::size_t count = core->slots.size();
        core->emissions++;
        for (std::size_t i = 0; i < count && !core->is_gone; i++) {
            auto* slot = static_cast<Slot*>(core->slots[i]);
            if (!slot->_live)
                continue;
            slot->_holders++;
            if (slot->_once)
                slot->end();
            slot->call(given);
            slot->_release();
        }
        if (--core->emissions == 0)
            core->tidy();
    }

    class Awaiter;
    Awaiter operator co_await() const { return Awaiter(*this); }

private:
    class Slot : public SlotBase {
    public:
        virtual void call(const std::tuple<const Arguments&...>& arguments) = 0;
    };

    template <class Handler> class HandlerSlot final : public Slot {
    public:
        explicit HandlerSlot(Handler handler) : _handler(std::move(handler)) { }
        void call(const std::tuple<const Arguments&...>& arguments) override
        {
            detail::call_with_leading<sizeof...(Arguments)>(_handler, arguments);
        }

    private:
        Handler _handler;
    };

    class WaiterSlot final : public Slot {
    public:
        explicit WaiterSlot(Awaiter* awaiter) : _awaiter(awaiter) { this->_once = true; }
        void call(const std::tuple<const Arguments&...>& arguments) override { _awaiter->_take(arguments); }
        void signal_gone() override { _awaiter->_signal_gone(); }

    private:
        Awaiter* _awaiter;
    };

    template <class Method> static std::array<std::byte, 16> _key(Method method)
    {
        std::array<std::byte, 16> key{};
        static_assert(sizeof method <= sizeof key);
        std::memcpy(key.data(), &method, sizeof method);
        return key;
    }
    SlotBase* _find(const Object* receiver, const std::array<std::byte, 16>& key) const
    {
        if (_core)
            for (SlotBase* slot : _core->slots)
                if (slot->_live && slot->_receiver == receiver && slot->_method == key)
                    return slot;
        return nullptr;
    }
    Connection _add(SlotBase* slot, const Object* receiver) const
    {
        if (!_core)
            _core = new SignalCore;
        slot->_core = _core;
        slot->_listen_for(receiver);
        _core->slots.push_back(slot);
        return Connection(slot);
    }

    mutable SignalCore* _core = nullptr;
};

template <class... Arguments> class Signal<Arguments...>::Awaiter : public Wait {
public:
    explicit Awaiter(const Signal& signal) : _signal(signal) { }
    Awaiter(const Awaiter&) = delete;
    ~Awaiter() { _connection.disconnect(); }

    template <class Promise> void await_suspend(std::coroutine_handle<Promise> task)
    {
        if (begin(task))
            _connection = _signal._add(new WaiterSlot(this), nullptr);
    }
    /// Returns nothing, the only argument, or a tuple of all arguments.
    typename detail::Carried<Arguments...>::Result await_resume()
    {
        if constexpr (sizeof...(Arguments) == 1)
            return std::get<0>(std::move(*_given));
        else if constexpr (sizeof...(Arguments) > 1)
            return std::move(*_given);
    }

private:
    friend class Signal;
    void _take(const std::tuple<const Arguments&...>& arguments)
    {
        _given.emplace(arguments);
        this->resume();
    }
    void _signal_gone() { this->drop(); }

    const Signal& _signal;
    Connection _connection;
    std::optional<typename detail::Carried<Arguments...>::Values> _given;
};
