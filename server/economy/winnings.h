#pragma once
#include "server/economy/economy.h"
#include "server/matches/match_extra.h"

/// Pays players for matches if they stay until the end and play themselves, for the first few matches of a day.
class Winnings final : public MatchExtra {
public:
    explicit Winnings(BackEnd& back_end);

    /// Returns the coins that the match has paid to the player, or 0. Payments are remembered for some days.
    int coins_of(const std::string& user_id, const std::string& match_id) const;

private:
    void ended(const MatchFacts& match) override;
    int _pay(const MatchFacts& match, const MatchFacts::Player& player);

    BackEnd& _back_end;
    Database& _database;
};

/// Lets another module add to what players are told about the end of a match, beside its coins, such as points for an
/// event.
class MatchRewardPart {
public:
    /// Called once for each player who has played to the end.
    virtual void add(const MatchFacts& match, const std::string& user_id, Json& message) = 0;

protected:
    ~MatchRewardPart() = default;
};

/// The day for which payments are counted, in days since 1970. It begins at midnight UTC.
std::int64_t payment_day(const BackEnd& back_end);
