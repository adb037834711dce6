#pragma once
#include "server/economy/economy.h"
#include "server/matches/match_extra.h"

/// Stores what players wear, in the places that `worn_place` names. Everybody in their matches sees it, and it is the
/// same on all their devices.
class WornLooks final : public MatchExtra, public EconomyViewPart {
public:
    /// Per player and match, so that the others can follow.
    static constexpr int MOST_CHANGES = 3;
    /// The least time between two changes. Games wait for 20 seconds after they were told of the last one.
    static constexpr std::int64_t PAUSE_MS = 19'000;

    explicit WornLooks(BackEnd& back_end);
    /// Returns the items that the player wears, by place.
    Json worn_by(const std::string& user_id);
    /// Returns "" if the player now wears the item, or nothing if `item` is empty. Otherwise returns the reason as a
    /// code.
    std::string wear(const std::string& user_id, const std::string& place, const std::string& item);

private:
    /// What a match shows of a player. It doesn't change when the player puts on something else elsewhere.
    struct Seat {
        Json worn;
        int changes = 0;
        std::int64_t changed_at_ms = -PAUSE_MS;
    };

    void describe(const std::string& user_id, Json& economy) override;
    void describe_lobby(const MatchFacts& match, Json& lobby_state) override;
    void begins(const MatchFacts& match) override;
    void describe_start(const MatchFacts& match, Json& match_start) override;
    std::optional<std::string> take(MatchAudience& audience, const MatchFacts& match, const std::string& user_id,
        MatchOp op, const Json& data) override;
    void ended(const MatchFacts& match) override { _tables.erase(match.id); }
    std::string _change(MatchAudience& audience, int number, Seat& seat, const std::string& user_id, const Json& data);

    BackEnd& _back_end;
    std::unordered_map<std::string, std::map<int, Seat>> _tables; ///< by match, while it is played; then by seat
};
