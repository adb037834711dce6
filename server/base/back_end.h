#pragma once
#include "engine/base/clock.h"
#include "engine/base/object.h"
#include "server/base/alarm.h"
#include "server/base/calls.h"
#include "server/base/database.h"
#include "server/base/lines.h"
#include "server/base/settings.h"
#include <memory>
#include <set>

/// Does what would hold up all others: on threads of its own where a back end serves the world, at once where there are
/// none.
class Aside {
public:
    virtual ~Aside() = default;
    /// What takes the processor, and what waits for other machines: neither holds up the other.
    enum Kind { HEAVY, FAR };
    /// `work` must touch nothing but what it holds; `then` is called on the back end's own thread.
    virtual void run(Kind, std::function<void()> work, std::function<void()> then)
    {
        work();
        then();
    }
    /// Calls `then` once everything that the database has kept so far is on disk; never when the disk refuses it.
    virtual void when_on_disk(std::function<void()> then) { then(); }
};

/// The back end: it decides, stores and tells.
///
/// It knows neither sockets nor threads. Whoever runs it hands it calls, frames and the passing of time, all on one
/// thread; a test does so on the clock of its tree. Its rooms are opened like those of the game and give it their
/// calls; what they keep in memory are parts, found by type.
class BackEnd : public Object {
    friend class Alarm;
    std::set<std::pair<std::int64_t, Alarm*>> _alarms; ///< outlives all that set one

public:
    explicit BackEnd(ServerSettings settings = {}, Aside* aside = nullptr);
    ~BackEnd() override;

    const ServerSettings settings;
    Clock clock;
    Database database;
    Calls calls{*this};
    Lines lines{*this};
    Aside& aside() { return *_aside; }

    /// Does it. A mistake in it is told in the log, and ends nobody else's match.
    static void attempt(const std::function<void()>& work);
    /// Lets time go by; alarms ring in their order, each at its own moment.
    void step(double seconds);
    /// Seconds until the next alarm; a day when none is set.
    double idle_time() const;

    // Parts: one of each kind, ended in the opposite order
    template <class T, class... Arguments> T& start(Arguments&&... arguments)
    {
        auto made = std::make_shared<T>(std::forward<Arguments>(arguments)...);
        provide(*made);
        _owned.push_back(made);
        return *made;
    }
    /// Lets `find` give something under the name of what it serves as.
    template <class T> void provide(T& part) { _parts.emplace_back(&PART_KEY<T>, &part); }
    template <class T> T* find() const
    {
        for (const auto& [key, part] : _parts)
            if (key == &PART_KEY<T>)
                return static_cast<T*>(part);
        return nullptr;
    }
    /// Everything that serves as this, in the order in which the rooms were opened.
    template <class T> std::vector<T*> all() const
    {
        std::vector<T*> found;
        for (const auto& [key, part] : _parts)
            if (key == &PART_KEY<T>)
                found.push_back(static_cast<T*>(part));
        return found;
    }
    /// It must have been started.
    template <class T> T& part() const { return *find<T>(); }

private:
    template <class T> static inline char PART_KEY = 0;

    std::unique_ptr<Aside> _own_aside;
    Aside* _aside;
    std::vector<std::pair<const char*, void*>> _parts;
    std::vector<std::shared_ptr<void>> _owned;
};
