#pragma once
#include "server/base/back_end.h"
#include "server/matches/match_extra.h"

/// Remembers the matches that players have played: how often with which result, and the details of the latest ones.
class PlayedMatches final : public MatchExtra {
public:
    explicit PlayedMatches(BackEnd& back_end);

    /// How many matches stay in a player's history. A match that is in nobody's history any more is deleted.
    static constexpr int MOST_KEPT = 100;

    /// How many matches the player has finished after playing for long enough. Others count nothing, as opponents could
    /// leave at once to let the player win.
    int finished_count(const std::string& user_id) const;

    // In the form for clients
    Json figures_of(const std::string& user_id) const;
    /// A page of the player's history, latest first.
    Json history_of(const std::string& user_id, int limit, const std::string& cursor) const;
    /// Returns nothing if the player wasn't in the match.
    std::optional<Json> details(const std::string& user_id, const std::string& match_id) const;
    /// Only considers what is still in the player's history.
    Json head_to_head(const std::string& user_id, const std::string& other_id) const;

    void ended(const MatchFacts& match) override;

private:
    struct Seat {
        std::string user_id, name; ///< "" for computer players and deleted accounts
        int seat = 0, place = 0;
        std::string result;
        bool is_computer = false;
    };
    std::vector<Seat> _seats_of(std::int64_t match) const;
    void _note(std::int64_t match, const MatchFacts::Player& player, const std::string& mode, const char* result);
    void _shorten_history(const std::string& user_id);
    void _forget_deleted();
    void _forget_unless_listed(std::int64_t match);

    Database& _database;
};
