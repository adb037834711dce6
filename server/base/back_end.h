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

/// Runs work that would block the back end: on other threads in a server, immediately where there are none, as in
/// tests.
class Background {
public:
    virtual ~Background() = default;
    /// HEAVY work needs the processor, REMOTE work waits for other machines. Neither kind delays the other.
    enum Kind { HEAVY, REMOTE };
    /// `work` may only use data that it owns. `then` is called on the back end's thread.
    virtual void run(Kind, std::function<void()> work, std::function<void()> then)
    {
        work();
        then();
    }
    /// Calls `then` once everything committed so far is on disk, or never if the disk refuses it.
    virtual void when_on_disk(std::function<void()> then) { then(); }
};

/// The back end: handles the calls of clients, stores data and sends events.
///
/// The back end contains neither sockets nor threads. Its owner passes it calls, frames and the passing of time, all on
/// one thread; in a test, that is the clock of the scene tree. Its modules are opened like those of the game, and add
/// their calls. Their state in memory is kept in parts, which are found by type.
class BackEnd : public Object {
    friend class Alarm;
    std::set<std::pair<std::int64_t, Alarm*>> _alarms; ///< declared first, as it must outlive all alarms

public:
    explicit BackEnd(ServerSettings settings = {}, Background* background = nullptr);
    ~BackEnd() override;

    const ServerSettings settings;
    Clock clock;
    Database database;
    Calls calls{*this};
    Lines lines{*this};
    Background& background() { return *_background; }

    /// Runs `work`. An exception is logged, so that it doesn't end other players' matches.
    static void attempt(const std::function<void()>& work);
    /// Lets time pass. Alarms ring in order, each at its own time.
    void step(double seconds);
    /// Seconds until the next alarm, or a day if none is set.
    double idle_time() const;
    /// Returns for how many seconds the machine's clock isn't trusted: it has leapt, perhaps by mistake, and may soon
    /// be set back. Whatever ends for good at a certain time, such as a tournament, has to wait until then.
    double seconds_in_doubt();

    // Parts: one of each type, destroyed in reverse order
    template <class T, class... Arguments> T& start(Arguments&&... arguments)
    {
        auto made = std::make_shared<T>(std::forward<Arguments>(arguments)...);
        provide(*made);
        _owned.push_back(made);
        return *made;
    }
    /// Makes `find<T>` return this part. T may be an interface of it.
    template <class T> void provide(T& part) { _parts.emplace_back(&PART_KEY<T>, &part); }
    template <class T> T* find() const
    {
        for (const auto& [key, part] : _parts)
            if (key == &PART_KEY<T>)
                return static_cast<T*>(part);
        return nullptr;
    }
    /// Returns all parts that provide T, in the order in which their modules were opened.
    template <class T> std::vector<T*> all() const
    {
        std::vector<T*> found;
        for (const auto& [key, part] : _parts)
            if (key == &PART_KEY<T>)
                found.push_back(static_cast<T*>(part));
        return found;
    }
    /// The part must have been started.
    template <class T> T& part() const { return *find<T>(); }

private:
    template <class T> static inline char PART_KEY = 0;

    std::int64_t _began_at = 0; ///< when the back end began, in Unix seconds; changes if the machine's clock is set
    std::int64_t _in_doubt_until = 0; ///< in seconds since then
    std::unique_ptr<Background> _own_background;
    Background* _background;
    std::vector<std::pair<const char*, void*>> _parts;
    std::vector<std::shared_ptr<void>> _owned;
};
