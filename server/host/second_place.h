#pragma once
#include "server/base/database.h"
#include <functional>

/// A copy of all data on another machine, which also determines which server may decide: only one at a time. That
/// server only confirms changes to clients once they are in the copy.
class SecondPlace {
public:
    virtual ~SecondPlace() = default;

    /// Waits until this server may decide, and brings `file` up to date with the copy. Returns "" or the reason for a
    /// failure.
    virtual std::string prepare(const std::filesystem::path& file) = 0;
    /// Call this when all modules have their tables. From then on, `has_news` is called on another thread when more
    /// changes have arrived in the copy, or when it is in doubt whether this server may decide. Returns "" or the
    /// reason for a failure.
    virtual std::string begin(Database& database, std::function<void()> has_news) = 0;

    // Called on the back end's thread, between two calls
    /// Returns false if another server decides by now, which is final. Waits for some seconds while that is in doubt,
    /// for example because this process was suspended.
    virtual bool may_decide() = 0;
    /// Sends the latest changes to the copy, without waiting for anything.
    virtual void take(Database& database) = 0;
    /// Sends the last changes to the copy, and waits until they have arrived.
    virtual void end(Database& database) = 0;
    /// The last change up to which the copy has everything.
    virtual std::uint64_t kept_up_to() const = 0;
};
