#pragma once
#include "server/base/back_end.h"
#include "server/matches/match_extra.h"

/// Remembers for a week which players have been in the same match.
class Encounters final : public MatchExtra {
public:
    explicit Encounters(BackEnd& back_end);

    bool have_met(const std::string& one, const std::string& other) const;

    void begins(const MatchFacts& match) override;

private:
    void _forget_old();

    BackEnd& _back_end;
    Database& _database;
    Alarm _clearance{_back_end, [this] { _forget_old(); }};
};
