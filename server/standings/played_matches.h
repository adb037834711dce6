#pragma once
#include "server/base/back_end.h"
#include "server/matches/match_extra.h"

/// What players have played: how often with what result, and their latest matches.
class PlayedMatches final : public MatchExtra {
public:
    explicit PlayedMatches(BackEnd& back_end);

    /// How many matches stay in a player's history. One that has left everybody's is forgotten.
    static constexpr int MOST_KEPT = 100;

    /// How often he has stayed to the end, and played for long enough: others could leave him as the winner at once.
    int finished_count(const std::string& user_id) const;

    // As games are told
    Json figures_of(const std::string& user_id) const;
    /// A page of his history, the latest first.
    Json history_of(const std::string& user_id, int limit, const std::string& cursor) const;
    /// Nothing when he was not there.
    std::optional<Json> details(const std::string& user_id, const std::string& match_id) const;
    /// By what is left of his history.
    Json head_to_head(const std::string& user_id, const std::string& other_id) const;

    void ended(const MatchFacts& match) override;

private:
    struct Seat {
        std::string user_id, name; ///< "" for a computer player, and for whose account is deleted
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
