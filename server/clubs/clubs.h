#pragma once
#include "game/shared/identity/club_emblem.h"
#include "game/shared/identity/club_rules.h"
#include "server/messages/messages.h"

/// Bands of players under one tag, each with a chief and his lieutenants, and those who ask to come in. A player is in
/// one at most, and asks one at most.
///
/// What a player may do there is for the caller to know.
class Clubs final : public Circles {
public:
    static constexpr int MOST_REQUESTS = 50; ///< that wait at one club

    explicit Clubs(BackEnd& back_end);

    struct Club {
        std::string id, tag, name, motto, announcement, mode, owner_id;
        ClubEmblem emblem;
        std::int64_t points = 0; ///< of all weeks
        int prestige = 0; ///< the mean of its five best ratings
    };
    std::optional<Club> find(const std::string& club_id) const { return _find_by("id", club_id); }
    std::optional<Club> find_by_tag(const std::string& tag) const { return _find_by("tag", tag); }
    /// Those whose name or tag holds the query, the tag itself first, then whoever has played the most.
    std::vector<Club> search(const std::string& query, bool only_joinable, int most) const;
    /// The strongest first.
    std::vector<Club> strongest(int most) const;
    int prestige_rank(const Club& club) const;

    /// Gives its id. Whoever founds it is its chief.
    std::string create(const Club& club);
    /// All but its tag.
    void change(const Club& club);
    void remove(const std::string& club_id);
    void add_points(const std::string& club_id, int points);
    void rate(const std::string& club_id);

    // Members
    enum Role { NOBODY, MEMBER, ADMIN, OWNER };
    static std::string_view name_of(Role role);
    Role role_of(const std::string& user_id, const std::string& club_id) const;
    /// "" when he is in none.
    std::string club_of(const std::string& user_id) const;
    /// The chief, his lieutenants, then all others; each since when he is there.
    std::vector<std::string> members(const std::string& club_id) const override;
    int member_count(const std::string& club_id) const;
    int lieutenant_count(const std::string& club_id) const;
    bool is_full(const std::string& club_id) const { return member_count(club_id) >= ClubRules::MAX_MEMBERS; }
    void join(const std::string& club_id, const std::string& user_id);
    /// He leaves, or `by_id` makes him. A club that nobody is left in is gone.
    void part(const std::string& club_id, const std::string& user_id, const std::string& by_id);
    void set_admin(const std::string& club_id, const std::string& user_id, bool is_admin);
    /// The former chief is a plain member then.
    void hand_over(const std::string& club_id, const std::string& user_id);
    Signal<std::string> members_changed; ///< of which club

    // Requests
    struct Request {
        std::string user_id, club_id;
        std::string code, device; ///< of whoever has invited him, and the print of his own
    };
    std::optional<Request> request_of(const std::string& user_id) const;
    /// Who asks, the first one first.
    std::vector<std::string> requests_to(const std::string& club_id) const;
    void ask(const Request& request);
    void forget_request(const std::string& user_id);

    // Their conversation. A message is there for whoever looks: of thirty people, nobody wants to be told of each.
    bool is_there(const std::string& club_id) const override { return find(club_id).has_value(); }
    bool is_member(const std::string& club_id, const std::string& user_id) const override
    {
        return club_of(user_id) == club_id;
    }
    void announce(const std::string&, const ChatMessage&) override { }

    /// Their games read it, and look at the club anew. Without a subject he is told nothing else.
    void tell(const std::string& user_id, const Club& club, const std::string& subject, const std::string& actor_id);

private:
    using Row = std::tuple<std::string, std::string, std::string, std::string, std::string, std::string, std::string,
        std::string, std::int64_t, int>;
    template <class... Values> std::vector<Club> _all(const std::string& rest, const Values&... values) const;
    std::optional<Club> _find_by(const char* column, const std::string& value) const;
    void _tell_members(const Club& club, const std::string& subject, const std::string& actor_id, Role least = MEMBER);
    void _end(const std::string& club_id);
    void _crown(const Club& club, const std::string& user_id);
    void _forget_deleted();

    BackEnd& _back_end;
    Database& _database;
};
