#pragma once
#include "server/accounts/silences.h"
#include "server/base/back_end.h"
#include "server/matches/match_extra.h"

/// Remembers which players may write nothing to others for a while, or not play with them either, as the operator has
/// decided.
class Sanctions final : public Silences, public MatchExtra {
public:
    explicit Sanctions(BackEnd& back_end);

    Silence silence_of(const std::string& user_id) const override;
    std::string why_not(const MatchFacts&, const std::string& user_id) override
    {
        return silence_of(user_id) == SUSPENDED ? "suspended" : "";
    }

    /// Begins now and lasts so many days. The player is told, with the reason.
    void impose(const std::string& user_id, Silence silence, int days, const std::string& reason);
    /// Returns false if there was nothing to lift.
    bool lift(const std::string& user_id);

private:
    BackEnd& _back_end;
    Database& _database;
};
