#pragma once
#include "server/base/database.h"
#include <functional>

/// A second place for all data, on another machine, which also says who may decide: one server at a time. What that one
/// answers is there as well.
class SecondPlace {
public:
    virtual ~SecondPlace() = default;

    /// Waits for this server's turn, and makes `file` hold what is there. Why it can't be had; "" when it can.
    virtual std::string prepare(const std::filesystem::path& file) = 0;
    /// All rooms have their tables now. From here on `has_news` is called, on another thread, when this has got further
    /// or is in doubt.
    virtual std::string begin(Database& database, std::function<void()> has_news) = 0;

    // On the back end's own thread, between two calls
    /// False when somebody else decides by now, for good. Waits for some seconds while that is in doubt, also as this
    /// process has stood still.
    virtual bool may_decide() = 0;
    /// Hands on what has changed, and waits for nothing.
    virtual void take(Database& database) = 0;
    /// The same for the last time, and waits until it is there.
    virtual void end(Database& database) = 0;
    /// All changes up to this one are there.
    virtual std::uint64_t kept_up_to() const = 0;
};
