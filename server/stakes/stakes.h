#pragma once
#include "game/shared/goods/stake_pay.h"
#include "server/economy/economy.h"
#include "server/matches/match_extra.h"

/// Tables at which all players put up the same amount when the match begins, and the winner takes everything. Only
/// people play there.
class Stakes final : public MatchExtra {
public:
    explicit Stakes(BackEnd& back_end);

    /// Returns why the player can't play at any table, as a text for them. Returns "" if they have played enough
    /// matches, and haven't lost or won too much today.
    std::string why_closed_to(const std::string& user_id) const;

    bool has_table(const std::string& table) override;
    std::string why_not(const MatchFacts& match, const std::string& user_id) override;
    void describe_lobby(const MatchFacts& match, Json& lobby_state) override;
    void describe_start(const MatchFacts& match, Json& match_start) override;
    void begins(const MatchFacts& match) override;
    void ended(const MatchFacts& match) override;

private:
    int _pot_of(const std::string& match_id) const;
    void _give_back_interrupted();

    BackEnd& _back_end;
    Database& _database;
    Economy& _economy;
    Alarm _recovery{_back_end, [this] { _give_back_interrupted(); }};
};
