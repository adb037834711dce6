#pragma once
#include "game/shared/identity/notification_code.h"
#include "server/invitations/encounters.h"
#include "server/matches/online_match.h"

/// Invitations to private rooms. Like the rooms, they are still there after the back end was restarted.
///
/// Refusals are codes, for which the game has French texts.
class Invitations {
public:
    static constexpr std::int64_t LIFE_MS = 10 * 60 * 1000;
    static constexpr int MOST_OPEN = 10; ///< to one room

    explicit Invitations(BackEnd& back_end);

    struct Wish {
        std::string receiver_id, match_id;
        std::string source = "NORMAL"; ///< or "REMATCH"
    };
    struct Sent {
        std::string refusal;
        /// For "invited_by_receiver", the other's invitation: the same players can't gather in two rooms.
        std::string id = "";
        std::int64_t expires_at_ms = 0;
        bool is_duplicate = false; ///< the player had been invited already
    };
    Sent send(const std::string& sender_id, const Wish& wish);
    /// Invitations that the player can still answer, in the form for clients.
    Json open_to(const std::string& user_id) const;

    struct Accepted {
        std::string refusal, match_id = "";
    };
    /// Only returns the match while the player can join it. May be called again, as a reply can get lost.
    Accepted accept(const std::string& user_id, const std::string& id);
    // Both return the reason for a refusal, or "" if it is done.
    std::string decline(const std::string& user_id, const std::string& id);
    std::string cancel(const std::string& sender_id, const std::string& id);

private:
    enum class State { OPEN, ACCEPTED, DECLINED, CANCELLED };
    struct Invitation {
        std::string id, sender_id;
        Wish wish;
        std::int64_t created_at_ms = 0, expires_at_ms = 0;
        State state = State::OPEN;
    };

    void _read_former();
    void _store(const Invitation& invitation);
    std::int64_t _now() const { return _back_end.clock.unix_milliseconds(); }
    /// True if the invitation is too old, or if one of the two has blocked the other since.
    bool _has_expired(const Invitation& invitation) const;
    std::string _why_not(const std::string& user_id, const std::string& match_id) const;
    Invitation* _find(const std::string& id);
    std::string _why_settled(const Invitation* invitation, const std::string& user_id) const;
    void _settle(Invitation& invitation, State state, NotificationCode code);
    void _notify(NotificationCode code, const Invitation& invitation);

    BackEnd& _back_end;
    Encounters _encounters;
    std::vector<Invitation> _all; ///< oldest first
};
