#pragma once
#include "server/base/back_end.h"

/// A call that is being handled.
class Call : public Object {
public:
    Call(BackEnd& back_end, Calls::Answer answer)
        : back_end(back_end),
          _answer(std::move(answer)),
          _changes_before(back_end.database.changes())
    {
    }

    BackEnd& back_end;
    Database& database() const { return back_end.database; }
    /// Unix time in milliseconds.
    std::int64_t now() const { return back_end.clock.unix_milliseconds(); }

    /// The caller. The user id is empty if they aren't signed in; only calls with CallRules::ANYONE accept that.
    const Asker& asker() const { return _asker; }
    const std::string& user_id() const { return _asker.user_id; }
    const std::string& address() const { return _address; }
    /// The line on which the call came, or null if it was an HTTP request or the line has been closed since.
    Line* line() const { return _line.get(); }

    /// `co_await call.in_background(…)` runs `work` without blocking the back end. `work` may only use data that it
    /// owns.
    template <class Work>
    Task<std::invoke_result_t<Work>> in_background(Work work, Background::Kind kind = Background::HEAVY)
    {
        using Result = std::invoke_result_t<Work>;
        const auto result = std::make_shared<Result>();
        const auto done = std::make_shared<Latch<>>();
        back_end.background().run(kind, [work, result] { *result = work(); }, [done] { done->settle(); });
        co_await *done;
        co_return std::move(*result);
    }

private:
    friend class Calls;

    Asker _asker;
    std::string _address;
    std::string _key; ///< the server's key as the client has sent it, which sign-in calls need
    Weak<Line> _line;
    Calls::Answer _answer;
    const Calls::Entry* _entry = nullptr;
    const std::uint64_t _changes_before; ///< if the database has changed since, the reply waits for the disk
};
