#pragma once
#include "game/shared/identity/club_emblem.h"
#include "game/shared/identity/club_rules.h"
#include "server/messages/messages.h"

/// Clubs are groups of players under one tag, with a chief and lieutenants. Players ask to join them. A player is in
/// one club at most, and has one request at most.
///
/// Callers have to check what a player may do in a club.
class Clubs final : public Circles {
public:
    static constexpr int MOST_REQUESTS = 50; ///< waiting at one club

    explicit Clubs(BackEnd& back_end);

    struct Club {
        std::string id, tag, name, motto, announcement;
        std::string mode; ///< how players can join: one of ClubRules::MODE_…
        std::string owner_id;
        ClubEmblem emblem;
        std::int64_t points = 0; ///< from all weeks
        int prestige = 0; ///< the mean of the five best ratings of its members
    };
    std::optional<Club> find(const std::string& club_id) const { return _find_by("id", club_id); }
    std::optional<Club> find_by_tag(const std::string& tag) const { return _find_by("tag", tag); }
    /// Returns the club with this tag first, then those whose name contains the query, with the most points first.
    std::vector<Club> search(const std::string& query, bool only_joinable, int most) const;
    /// Strongest first.
    std::vector<Club> strongest(int most) const;
    int prestige_rank(const Club& club) const;

    /// Returns the club's id. Its founder becomes the chief.
    std::string create(const Club& club);
    /// Changes everything but the tag.
    void change(const Club& club);
    void remove(const std::string& club_id);
    void add_points(const std::string& club_id, int points);
    /// Call this when the rating of a member has changed.
    void update_prestige(const std::string& club_id);

    // Members
    enum Role { NOBODY, MEMBER, ADMIN, OWNER };
    static std::string_view name_of(Role role);
    Role role_of(const std::string& user_id, const std::string& club_id) const;
    /// Returns "" if the player is in no club.
    std::string club_of(const std::string& user_id) const;
    /// The chief, the lieutenants, then all others; each in the order in which they joined.
    std::vector<std::string> members(const std::string& club_id) const override;
    int member_count(const std::string& club_id) const;
    int lieutenant_count(const std::string& club_id) const;
    bool is_full(const std::string& club_id) const { return member_count(club_id) >= ClubRules::MAX_MEMBERS; }
    void join(const std::string& club_id, const std::string& user_id);
    /// The player leaves, or is removed by the player `by_id`. A club without members is deleted.
    void part(const std::string& club_id, const std::string& user_id, const std::string& by_id);
    void set_admin(const std::string& club_id, const std::string& user_id, bool is_admin);
    /// The former chief becomes a plain member.
    void hand_over(const std::string& club_id, const std::string& user_id);
    Signal<std::string> members_changed; ///< emits the club's id

    // Requests
    struct Request {
        std::string user_id, club_id;
        std::string code, device; ///< the recruiter's code, and the hash of the player's own device
    };
    std::optional<Request> request_of(const std::string& user_id) const;
    /// Players who ask to join, in the order of their requests.
    std::vector<std::string> requests_to(const std::string& club_id) const;
    void ask(const Request& request);
    void forget_request(const std::string& user_id);

    // The club's conversation. Members aren't notified of messages: among thirty people, nobody wants to be told of
    // each.
    bool is_there(const std::string& club_id) const override { return find(club_id).has_value(); }
    bool is_member(const std::string& club_id, const std::string& user_id) const override
    {
        return club_of(user_id) == club_id;
    }
    void announce(const std::string&, const ChatMessage&) override { }

    /// Makes the player's client load the club again. If there is a subject, the player also sees the notification.
    /// `actor_id` is the player whom it is about, or "".
    void tell(const std::string& user_id, const Club& club, const std::string& subject, const std::string& actor_id);

private:
    using Row = std::tuple<std::string, std::string, std::string, std::string, std::string, std::string, std::string,
        std::string, std::int64_t, int>;
    template <class... Values> std::vector<Club> _all(const std::string& rest, const Values&... values) const;
    std::optional<Club> _find_by(const char* column, const std::string& value) const;
    void _tell_members(const Club& club, const std::string& subject, const std::string& actor_id, Role least = MEMBER);
    void _end(const std::string& club_id);
    void _set_owner(const Club& club, const std::string& user_id);
    void _forget_deleted();

    BackEnd& _back_end;
    Database& _database;
};
