#pragma once
#include "server/economy/economy.h"
#include "server/matches/match_extra.h"

/// What matches pay: those who are there at the end and have played themselves, for the first few of a day.
class Winnings final : public MatchExtra {
public:
    explicit Winnings(BackEnd& back_end);

    /// What that match has paid him in the last days; 0 when nothing.
    int coins_of(const std::string& user_id, const std::string& match_id) const;

private:
    void ended(const MatchFacts& match) override;
    int _pay(const MatchFacts& match, const MatchFacts::Player& player);

    BackEnd& _back_end;
    Database& _database;
};

/// What another room adds to what players are told of a match that is over, beside its coins: points for an event.
class MatchRewardPart {
public:
    /// Asked once for each who has played to its end.
    virtual void add(const MatchFacts& match, const std::string& user_id, Json& told) = 0;

protected:
    ~MatchRewardPart() = default;
};

/// The day by which payments are counted; it begins at midnight UTC.
std::int64_t payment_day(const BackEnd& back_end);
