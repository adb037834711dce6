#pragma once
#include "engine/base/flow.h"
#include "engine/scene/node.h"
#include "game/connections/online/calls/records.h"
#include <set>

class GameInvitationModal;

/// Invitations to private rooms: those that wait for the player's answer, and those to the room that the player hosts.
/// A service.
///
/// A new invitation opens a popup at once, whatever is on screen. Only accounts can invite and be invited; for a guest,
/// every operation fails with "account_required".
class GameInvitationManager : public Node {
public:
    bool is_available() const;

    // Whom the player may invite
    bool can_invite(const std::string& user_id) const;
    /// Returns the text to show instead of "invite", such as "Déjà en partie", or "" if the player can be invited.
    std::string invite_blocked_reason(const std::string& user_id) const;

    // Invitations to the player
    Task<> synchronize_async();
    const std::vector<GameInvitation>& get_pending_invitations() const { return _pending; }
    int get_pending_count() const { return int(_pending.size()); }
    struct Accepted {
        bool ok = false; ///< the player is in the room now
        std::string match_id, error;
    };
    Task<Accepted> accept_async(std::string invitation_id);
    Task<CallResult> decline_async(std::string invitation_id);
    /// Opens the popup, unless it shows another invitation.
    void show_invitation_modal(const GameInvitation& invitation);
    /// Shows the latest invitation that can still be accepted. Returns false if there is none.
    bool ask_again();
    Signal<> invitations_updated;
    Signal<GameInvitation> invitation_received;
    Signal<std::string> invitation_accepted; ///< accepted in the popup; the id of the match

    // Invitations to the room that the player hosts
    struct Outgoing {
        std::string invitation_id, user_id, user_name;
        std::string status = "PENDING"; ///< or "DECLINED"; accepted invitations are removed
        std::int64_t expires_at_ms = 0; ///< Unix time of this device from which it isn't listed; 0: never
    };
    /// Starts to track the invitations to this match. Those to another match are forgotten.
    void begin_hosting(const std::string& match_id);
    /// Forgets the tracked invitations. Call when the room closes.
    void clear_outgoing();
    std::vector<Outgoing> get_outgoing() const; ///< in the order of sending
    bool has_pending_outgoing_to(const std::string& user_id) const;
    /// `source` is "NORMAL" or "REMATCH".
    Task<SentGameInvitation> invite_async(
        std::string receiver_user_id, std::string receiver_name, std::string match_id, std::string source = "NORMAL");
    Task<CallResult> cancel_async(std::string invitation_id);
    /// Invitation id, user id, user name, and whether it was accepted. Also emitted for invitations to other rooms.
    Signal<std::string, std::string, std::string, bool> outgoing_invitation_answered;

    // Rematch
    struct Target {
        std::string user_id, display_name;
    };
    struct Rematch {
        bool ok = false; ///< the room exists, even if nobody could be invited
        std::string match_id;
        std::vector<std::string> invited;
        struct Failed {
            std::string user_id, display_name, error;
        };
        std::vector<Failed> failed;
        std::string error;
    };
    /// Leaves the finished match, creates a private room of that size, with a variant unless it is "", and invites the
    /// players one after the other. If one of them has invited this player in the meantime, joins that room instead.
    Task<Rematch> start_rematch_async(std::vector<Target> targets, int room_size, std::string variant = "");
    /// Cancels the rematch or the accepted invitation, and leaves the room. Call if the player has left before the room
    /// was shown.
    void give_up_room();

    /// Returns the error as a text for the player.
    static std::string map_error(std::string_view code);
    /// Returns the name of the player who has caused the notification, or "" if it isn't given.
    static std::string content_actor_name(const NotificationRecord& notification);

private:
    void ready() override;
    void _forget_all();
    const GameInvitation* _find_pending(const std::string& invitation_id) const;
    void _forget(const std::string& invitation_id);
    Task<> _handle_notification(NotificationRecord notification);
    Task<> _show_missed_invitation();
    void _handle_answer(
        const std::string& invitation_id, const std::string& user_id, const std::string& user_name, bool accepted);
    Task<bool> _leave_own_match();
    Task<> _accept_from_modal(std::string invitation_id);
    Task<> _decline_from_modal(std::string invitation_id);
    Task<Rematch> _join_rematch(std::string invitation_id);

    Generation _rooms; ///< the rooms that the player has wanted to enter
    std::vector<GameInvitation> _pending;
    std::set<std::string> _asked; ///< ids of invitations that were shown while the player could accept them
    std::vector<Outgoing> _outgoing;
    std::string _hosted_match_id;
    GameInvitationModal* _modal = nullptr;
};
