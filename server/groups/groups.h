#pragma once
#include "game/shared/identity/notification_code.h"
#include "server/messages/messages.h"

/// Small bands of players, each with one owner, and those who are asked to join them. Whoever is there hears of every
/// change.
///
/// What a player may do there is for the caller to know.
class Groups final : public Circles {
public:
    static constexpr std::int64_t INVITATION_LIFE_MS = 14 * 24 * 3600 * std::int64_t(1000);

    explicit Groups(BackEnd& back_end);

    struct Group {
        std::string id, name, description, avatar, owner_id;
        std::int64_t created_at_ms = 0;
    };
    std::optional<Group> find(const std::string& group_id) const;
    std::string create(const std::string& owner_id, const std::string& name, const std::string& avatar);
    /// What is empty stays as it is.
    void change(const std::string& group_id, const std::string& name, const std::string& description,
        const std::string& avatar);
    /// Nothing is left of what was written over it.
    void make_plain(const std::string& group_id);
    void remove(const std::string& group_id);

    // Members
    enum Role { NOBODY, MEMBER, ADMIN, OWNER };
    static std::string_view name_of(Role role);
    Role role_of(const std::string& user_id, const std::string& group_id) const;
    /// The owner, then who helps him, then all others; each since when he is there.
    std::vector<std::string> members(const std::string& group_id) const override;
    int member_count(const std::string& group_id) const;
    bool is_full(const std::string& group_id) const;
    std::vector<std::string> groups_of(const std::string& user_id) const;
    void join(const std::string& group_id, const std::string& user_id);
    /// He leaves, or `by_id` makes him.
    void part(const std::string& group_id, const std::string& user_id, const std::string& by_id);
    void set_admin(const std::string& group_id, const std::string& user_id, bool is_admin);
    /// Whoever owned it is a plain member then.
    void hand_over(const std::string& group_id, const std::string& user_id) { _give(group_id, user_id, true); }

    // Invitations
    struct Invitation {
        std::string group_id, invited_by;
        std::int64_t created_at_ms = 0;
    };
    /// Those that he may still answer, the latest first.
    std::vector<Invitation> invitations_to(const std::string& user_id) const;
    bool is_invited(const std::string& user_id, const std::string& group_id) const;
    /// He and somebody there want nothing to do with each other.
    bool is_kept_apart(const std::string& user_id, const std::string& group_id) const;
    Allowances invitations{Rate{1.0 / 60, 60}}; ///< of one who invites
    void invite(const std::string& group_id, const std::string& user_id, const std::string& by_id);
    void forget_invitation(const std::string& group_id, const std::string& user_id);

    // Their conversation
    bool is_there(const std::string& group_id) const override { return find(group_id).has_value(); }
    bool is_member(const std::string& group_id, const std::string& user_id) const override
    {
        return role_of(user_id, group_id) != NOBODY;
    }
    /// Whoever has it before him sees the message come; the others get a notification.
    void announce(const std::string& group_id, const ChatMessage& message) override;

private:
    std::int64_t _now() const { return _back_end.clock.unix_milliseconds(); }
    void _end(const std::string& group_id);
    void _give(const std::string& group_id, const std::string& user_id, bool is_gift);
    void _forget_owner(const std::string& user_id);
    void _keep_apart(const std::string& one, const std::string& other);
    void _tell(const std::string& user_id, NotificationCode code, const Group& group, const std::string& actor_id,
        const std::string& subject);
    void _tell_members(const Group& group, NotificationCode code, const std::string& actor_id,
        const std::string& subject, const std::string& but_id);

    BackEnd& _back_end;
    Database& _database;
};
