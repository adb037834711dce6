#pragma once
#include "server/base/back_end.h"
#include "server/base/reserve.h"
#include "server/matches/match_extra.h"
#include <deque>

/// Reports each finished match to all modules, once. What they store about it is one transaction.
///
/// While the database refuses that, for example on a full disk, finished matches wait here until there is space again,
/// even if the back end is restarted meanwhile.
class MatchEnds {
public:
    explicit MatchEnds(BackEnd& back_end);

    void take(const MatchFacts& match);
    /// Whatever depends on the results of matches must not be decided while this is true.
    bool are_waiting() const { return !_waiting.empty(); }

private:
    bool _tell(MatchFacts match, bool is_late);
    void _tell_waiting();

    BackEnd& _back_end;
    Reserve _reserve; ///< keeps the waiting matches beyond the end of the program
    std::deque<MatchFacts> _waiting; ///< oldest first
    Alarm _next_try{_back_end, [this] { _tell_waiting(); }};
};
