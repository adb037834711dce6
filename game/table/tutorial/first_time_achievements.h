#pragma once
#include "engine/scene/node.h"
#include <set>

/// Congratulates players on four firsts: a capture, a barrier, a pawn at the centre, a victory. Each is celebrated only
/// once, whichever player on this device achieves it.
class FirstTimeAchievements : public Node {
public:
    /// "first_capture", "first_barrier", "first_home_arrival" or "first_win".
    bool is_unlocked(const std::string& id) const { return _unlocked.contains(id); }

private:
    void ready() override;
    Task<> _unlock(std::string id, std::string message);

    std::set<std::string> _unlocked;
};
