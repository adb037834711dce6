#pragma once
#include "server/matches/online_match.h"

/// Tells players at once when a friend goes online or offline, begins or ends a match, or uses their device again. Also
/// lets friends watch each other's matches.
class Presence final : public Object, public SpectatorRules {
public:
    explicit Presence(BackEnd& back_end);
    ~Presence() override { cut_ties(); }

    /// Sends the line what these players do from now on. Ignores players who aren't friends. Returns the friends who
    /// are online.
    std::vector<std::string> follow(Line& line, const std::vector<std::string>& user_ids);
    void unfollow(const Line& line, const std::vector<std::string>& user_ids);
    /// Call this when the player uses their device.
    void note_activity(const std::string& user_id);
    /// Returns what each friend is doing, and when they were last seen.
    Json friends_of(const std::string& user_id) const;

    std::string why_not(const std::string& viewer_id, const std::string& player_id) override;
    bool announces_victories_of(const std::string& player_id) override;

private:
    std::vector<Weak<Line>> _followers_of(const std::string& user_id);
    void _came(const std::string& user_id);
    void _went(const std::string& user_id);
    void _note_seen(const std::string& user_id);
    void _part(const std::string& user_id, const std::string& other_id);
    /// What the player is doing, and the match in which friends may watch them.
    Json _state_of(const std::string& user_id) const;
    /// Sends that to the player's followers.
    void _tell_state(const std::string& user_id);

    BackEnd& _back_end;
    std::unordered_map<std::string, std::vector<Weak<Line>>> _followers; ///< by the player they follow
    /// When each online player last used their device, in Unix seconds.
    std::unordered_map<std::string, std::int64_t> _active_at;
};
