#pragma once
#include "game/shared/identity/notification_code.h"
#include "server/invitations/encounters.h"
#include "server/matches/online_match.h"

/// Invitations to private rooms. Like the rooms, they are there again when the back end has ended in the middle.
///
/// Refusals are single words, which the game puts into French.
class Invitations {
public:
    static constexpr std::int64_t LIFE_MS = 10 * 60 * 1000;
    static constexpr int MOST_OPEN = 10; ///< into one room

    explicit Invitations(BackEnd& back_end);

    struct Wish {
        std::string receiver_id, match_id;
        std::string source = "NORMAL"; ///< or "REMATCH"
    };
    struct Sent {
        std::string refusal;
        std::string id = ""; ///< with "invited_by_receiver", of his invitation: two can't gather the same people
        std::int64_t expires_at_ms = 0;
        bool is_duplicate = false; ///< he had been asked already
    };
    Sent send(const std::string& sender_id, const Wish& wish);
    /// Those that a player may still answer, as his game is told.
    Json open_to(const std::string& user_id) const;

    struct Accepted {
        std::string refusal, match_id = "";
    };
    /// Gives the match only while he can join it. He may ask again: an answer can get lost on the way.
    Accepted accept(const std::string& user_id, const std::string& id);
    // Both give why not; "" when it is done.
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
    /// Too old, or between two who want nothing to do with each other by now.
    bool _has_expired(const Invitation& invitation) const;
    std::string _why_not(const std::string& user_id, const std::string& match_id) const;
    Invitation* _find(const std::string& id);
    std::string _why_settled(const Invitation* invitation, const std::string& user_id) const;
    void _settle(Invitation& invitation, State state, NotificationCode code);
    void _notify(NotificationCode code, const Invitation& invitation);

    BackEnd& _back_end;
    Encounters _encounters;
    std::vector<Invitation> _all; ///< the oldest first
};
