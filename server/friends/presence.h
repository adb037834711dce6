#pragma once
#include "server/matches/online_match.h"

/// Tells friends who of them comes, goes, plays or is back at his device, at the moment when it happens; and lets them
/// watch one another's matches.
class Presence final : public Object, public SpectatorRules {
public:
    explicit Presence(BackEnd& back_end);
    ~Presence() override { cut_ties(); }

    /// From now on, that line hears how these are; whoever is no friend is left out. Gives those who are here.
    std::vector<std::string> follow(Line& line, const std::vector<std::string>& user_ids);
    void unfollow(const Line& line, const std::vector<std::string>& user_ids);
    /// The player is at his device.
    void note_activity(const std::string& user_id);
    /// How each friend is, and when he was seen last.
    Json friends_of(const std::string& user_id) const;

    std::string why_not(const std::string& viewer_id, const std::string& player_id) override;

private:
    std::vector<Weak<Line>> _followers_of(const std::string& user_id);
    void _came(const std::string& user_id);
    void _went(const std::string& user_id);
    void _note_seen(const std::string& user_id);
    void _part(const std::string& user_id, const std::string& other_id);
    /// What he does, and the match in which friends may watch him.
    Json _state_of(const std::string& user_id) const;
    void _tell_state(const std::string& user_id);

    BackEnd& _back_end;
    std::unordered_map<std::string, std::vector<Weak<Line>>> _followers; ///< by whom they follow
    std::unordered_map<std::string, std::int64_t> _active_at; ///< of all who are here, in Unix seconds
};
