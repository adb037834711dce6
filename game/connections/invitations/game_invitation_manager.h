#pragma once
#include "engine/base/flow.h"
#include "engine/scene/node.h"
#include "game/connections/online/calls/records.h"
#include <set>

class GameInvitationModal;

/// Invitations to private rooms: those that wait for the player's answer, and those to the room that he hosts. A
/// service.
///
/// When a new one comes in, a popup asks him at once, whatever is on screen. Only accounts invite and are invited; for
/// a guest every operation fails with "account_required".
class GameInvitationManager : public Node {
public:
    bool is_available() const;

    // Whom the player may invite
    bool can_invite(const std::string& user_id) const;
    /// What stands in the place of "invite": "Déjà en partie"; "" when he can be invited.
    std::string invite_blocked_reason(const std::string& user_id) const;

    // Invitations to the player
    Task<> synchronize_async();
    const std::vector<GameInvitation>& get_pending_invitations() const { return _pending; }
    int get_pending_count() const { return int(_pending.size()); }
    struct Accepted {
        bool ok = false; ///< he is in that room now
        std::string match_id, error;
    };
    Task<Accepted> accept_async(std::string invitation_id);
    Task<CallResult> decline_async(std::string invitation_id);
    /// Asks him, unless he is being asked about another one.
    void show_invitation_modal(const GameInvitation& invitation);
    /// About the latest one that he can still follow; false when there is none.
    bool ask_again();
    Signal<> invitations_updated;
    Signal<GameInvitation> invitation_received;
    Signal<std::string> invitation_accepted; ///< from the popup: the match that he is in now

    // Invitations to the room that he hosts
    struct Outgoing {
        std::string invitation_id, user_id, user_name;
        std::string status = "PENDING"; ///< or "DECLINED"; whoever has accepted is no more here
        std::int64_t expires_at_ms = 0; ///< then it is no more here, either
    };
    /// What is sent for this match from now on is followed. The same match again keeps what is known.
    void begin_hosting(const std::string& match_id);
    /// The room is closed.
    void clear_outgoing();
    std::vector<Outgoing> get_outgoing() const; ///< in the order of sending
    bool has_pending_outgoing_to(const std::string& user_id) const;
    Task<SentGameInvitation> invite_async(
        std::string receiver_user_id, std::string receiver_name, std::string match_id, std::string source = "NORMAL");
    Task<CallResult> cancel_async(std::string invitation_id);
    /// Which invitation, whose and his name, and whether he comes. Also for other rooms.
    Signal<std::string, std::string, std::string, bool> outgoing_invitation_answered;

    // Another match with the same people
    struct Target {
        std::string user_id, display_name;
    };
    struct Rematch {
        bool ok = false; ///< there is a room, even if nobody could be invited
        std::string match_id;
        std::vector<std::string> invited;
        struct Failed {
            std::string user_id, display_name, error;
        };
        std::vector<Failed> failed;
        std::string error;
    };
    /// Leaves the finished match, opens a private room of that size, for a variant or none, and invites them, one after
    /// the other. When one of them has invited the player meanwhile, he comes into that room instead.
    Task<Rematch> start_rematch_async(std::vector<Target> targets, int room_size, std::string variant = "");
    /// Whoever wished for it has gone: nobody waits in a room that he never came to see.
    void give_up_rematch();

    /// A refusal in the player's words.
    static std::string map_error(std::string_view code);
    /// Who has caused a notification; "" when it does not tell.
    static std::string content_actor_name(const NotificationRecord& notification);

private:
    void ready() override;
    void _forget_all();
    const GameInvitation* _find_pending(const std::string& invitation_id) const;
    void _forget(const std::string& invitation_id);
    Task<> _hear(NotificationRecord notification);
    Task<> _catch_up();
    void _take_answer(
        const std::string& invitation_id, const std::string& user_id, const std::string& user_name, bool accepted);
    Task<bool> _leave_own_match();
    Task<> _accept_from_modal(std::string invitation_id);
    Task<> _decline_from_modal(std::string invitation_id);
    Task<Rematch> _join_rematch(std::string invitation_id);

    Generation _rematches;
    std::vector<GameInvitation> _pending;
    std::set<std::string> _asked; ///< which of them the player has seen when he could answer
    std::vector<Outgoing> _outgoing;
    std::string _hosted_match_id;
    GameInvitationModal* _modal = nullptr;
};
