#pragma once
#include "server/base/back_end.h"
#include "server/base/reserve.h"
#include "server/matches/match_extra.h"
#include <deque>

/// Tells all rooms of each match that is over, once: what it brings to its players is written as a whole.
///
/// While the database refuses that, as on a full disk, ends wait here until there is room again, also until the back
/// end's next start.
class MatchEnds {
public:
    explicit MatchEnds(BackEnd& back_end);

    void take(const MatchFacts& match);
    /// What follows from matches is decided after those that are over.
    bool are_waiting() const { return !_waiting.empty(); }

private:
    bool _tell(MatchFacts match, bool is_late);
    void _tell_waiting();

    BackEnd& _back_end;
    Reserve _reserve; ///< holds those that wait
    std::deque<MatchFacts> _waiting; ///< the oldest first
    Alarm _next_try{_back_end, [this] { _tell_waiting(); }};
};
