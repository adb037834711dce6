#pragma once
#include "engine/scene/node.h"
#include <set>

/// Congratulates on four firsts, once for ever: a capture, a barrier, a pawn at the centre, a victory. Whoever at this
/// device has done it.
class FirstTimeAchievements : public Node {
public:
    /// "first_capture", "first_barrier", "first_home_arrival" or "first_win".
    bool is_unlocked(const std::string& id) const { return _unlocked.contains(id); }

private:
    void ready() override;
    void _unlock(const std::string& id, const std::string& message);

    std::set<std::string> _unlocked;
};
