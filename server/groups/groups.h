#pragma once
#include "engine/base/secrets.h"
#include "game/shared/identity/notification_code.h"
#include "server/messages/messages.h"

/// Small groups of players, each with one owner, and invitations to join them. The members are told about every change.
///
/// Callers have to check what a player may do in a group.
class Groups final : public Circles {
public:
    static constexpr std::int64_t INVITATION_LIFE_MS = 14 * 24 * 3600 * std::int64_t(1000);

    explicit Groups(BackEnd& back_end);

    struct Group {
        std::string id, name, description, avatar, owner_id;
        std::int64_t created_at_ms = 0;
    };
    std::optional<Group> find(const std::string& group_id) const;
    /// Returns the group's id.
    std::string create(const std::string& owner_id, const std::string& name, const std::string& avatar,
        const std::string& id = secrets::make_id());
    /// Empty fields don't change.
    void change(const std::string& group_id, const std::string& name, const std::string& description,
        const std::string& avatar);
    /// Replaces the name and removes the description, so that nothing offensive is left.
    void make_plain(const std::string& group_id);
    void remove(const std::string& group_id);

    // Members
    enum Role { NOBODY, MEMBER, ADMIN, OWNER };
    static std::string_view name_of(Role role);
    Role role_of(const std::string& user_id, const std::string& group_id) const;
    /// The owner, the admins, then all others; each in the order in which they joined.
    std::vector<std::string> members(const std::string& group_id) const override;
    int member_count(const std::string& group_id) const;
    bool is_full(const std::string& group_id) const;
    std::vector<std::string> groups_of(const std::string& user_id) const;
    void join(const std::string& group_id, const std::string& user_id);
    /// The player leaves, or is removed by the player `by_id`.
    void part(const std::string& group_id, const std::string& user_id, const std::string& by_id);
    void set_admin(const std::string& group_id, const std::string& user_id, bool is_admin);
    /// The former owner becomes a plain member.
    void hand_over(const std::string& group_id, const std::string& user_id) { _set_owner(group_id, user_id, true); }

    // Invitations
    struct Invitation {
        std::string group_id, invited_by;
        std::int64_t created_at_ms = 0;
    };
    /// Those that the player can still answer, latest first.
    std::vector<Invitation> invitations_to(const std::string& user_id) const;
    bool is_invited(const std::string& user_id, const std::string& group_id) const;
    /// True if the player and some member have blocked each other, or one of them the other.
    bool is_kept_apart(const std::string& user_id, const std::string& group_id) const;
    Allowances invitations{Rate{1.0 / 60, 60}}; ///< per player who invites
    void invite(const std::string& group_id, const std::string& user_id, const std::string& by_id);
    void forget_invitation(const std::string& group_id, const std::string& user_id);

    // The group's conversation
    bool is_there(const std::string& group_id) const override { return find(group_id).has_value(); }
    bool is_member(const std::string& group_id, const std::string& user_id) const override
    {
        return role_of(user_id, group_id) != NOBODY;
    }
    /// Members who have the conversation open see the message there; the others get a notification.
    void announce(const std::string& group_id, const ChatMessage& message) override;

private:
    std::int64_t _now() const { return _back_end.clock.unix_milliseconds(); }
    void _end(const std::string& group_id);
    void _set_owner(const std::string& group_id, const std::string& user_id, bool is_handed_over);
    void _forget_owner(const std::string& user_id);
    void _keep_apart(const std::string& one, const std::string& other);
    void _tell(const std::string& user_id, NotificationCode code, const Group& group, const std::string& actor_id,
        const std::string& subject);
    void _tell_members(const Group& group, NotificationCode code, const std::string& actor_id,
        const std::string& subject, const std::string& but_id);

    BackEnd& _back_end;
    Database& _database;
};
