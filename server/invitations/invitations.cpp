/*
 * Keeps invitations to private rooms in `_all`, and a copy of each in the table game_invitations,
 * from which the constructor reads them again. A new invitation passes the checks of send(), which
 * appends it, stores it and then notifies the receiver; one that gets that far also clears out
 * what is 20 minutes old or more. accept(), decline() and cancel() look the invitation up, check
 * whether it may still change, and leave the change to _settle(). Expiry is no stored state: it
 * follows from the clock and from blocks whenever somebody asks. Whether a room can be joined is
 * likewise asked of the match every time.
 */
#include "server/invitations/invitations.h"
#include "engine/base/secrets.h"
#include "server/accounts/silences.h"
#include "server/friends/privacy.h"
#include "server/matches/matches.h"
#include "server/notifications/notifications.h"

static constexpr char REMATCH[] = "REMATCH";
using enum NotificationCode;

Invitations::Invitations(BackEnd& back_end) : _back_end(back_end), _encounters(back_end)
{
    // The state is stored as the number of its enumerator, so the order in `State` must stay as it
    // is. The time of expiry has no column, as it follows from created_at_ms.
    back_end.database.lay_out("game_invitations", {R"(
        CREATE TABLE game_invitations (
            id TEXT PRIMARY KEY,
            sender_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            receiver_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            match_id TEXT NOT NULL,
            source TEXT NOT NULL,
            created_at_ms BIGINT NOT NULL,
            state BIGINT NOT NULL);)"});
    _read_former();
    // The rows go with the user through ON DELETE CASCADE, but `_all` has to be cleared here.
    // Otherwise invitations from or to a deleted account would be offered until they expire.
    back_end.part<Accounts>().deleted.connect([this](const std::string& user_id) {
        std::erase_if(
            _all, [&](const Invitation& one) { return one.sender_id == user_id || one.wish.receiver_id == user_id; });
    });
}

void Invitations::_read_former()
{
    // Sorting by age restores the order that `_all` promises. Expiry is worked out anew, so a
    // different LIFE_MS also applies to invitations that were stored before.
    for (const auto& [id, sender_id, receiver_id, match_id, source, created_at_ms, state] :
        _back_end.database.all<std::string, std::string, std::string, std::string, std::string, std::int64_t, int>(
            "SELECT id, sender_id, receiver_id, match_id, source, created_at_ms, state FROM game_invitations "
            "ORDER BY created_at_ms"))
        _all.push_back(
            {id, sender_id, {receiver_id, match_id, source}, created_at_ms, created_at_ms + LIFE_MS, State(state)});
}

void Invitations::_store(const Invitation& invitation)
{
    const Wish& wish = invitation.wish;
    // The same statement serves new and changed invitations. After the insertion nothing but the
    // state ever changes, so a conflict updates no other column.
    _back_end.database.run(
        "INSERT INTO game_invitations (id, sender_id, receiver_id, match_id, source, created_at_ms, state) "
        "VALUES ($1, $2, $3, $4, $5, $6, $7) ON CONFLICT (id) DO UPDATE SET state = excluded.state",
        invitation.id, invitation.sender_id, wish.receiver_id, wish.match_id, wish.source, invitation.created_at_ms,
        int(invitation.state));
}

bool Invitations::_has_expired(const Invitation& invitation) const
{
    // The last moment is already too late: an invitation made at 1,000,000 ms has expired at
    // 1,600,000 ms. A block is looked up each time and not noted in the invitation, so the
    // invitation counts again if the block is lifted early enough.
    return _now() >= invitation.expires_at_ms
        || _back_end.part<Friends>().is_blocked(invitation.sender_id, invitation.wish.receiver_id);
}

/// Returns why the player can't join the room, or "" if they can. The room may be empty for a while if its host has
/// lost the connection.
std::string Invitations::_why_not(const std::string& user_id, const std::string& match_id) const
{
    // A match that isn't found leaves `refusal` empty, just like a match that lets the player in.
    // The last line tells the two apart.
    const OnlineMatch* match = _back_end.part<Matches>().find(match_id);
    const std::string refusal = match ? match->why_not(user_id) : "";
    if (refusal == "match_in_progress")
        return "game_started";
    if (refusal == "match_full")
        return "game_full";
    // Any other reason ends up as "game_closed", too. send() passes this on to the sender, who
    // must not learn more about the receiver, such as a suspension; accept() looks that up for the
    // player concerned.
    return match && refusal.empty() ? "" : "game_closed";
}

/// Invitations and their cancellation are sent to the invited player, answers to the player who has invited them.
void Invitations::_notify(NotificationCode code, const Invitation& invitation)
{
    // This decides both who is told and who is named. If Anna invites Ben, Ben reads Anna's name,
    // also when she cancels; if Ben declines, Anna reads his.
    const bool is_answer = code == GAME_INVITATION_ACCEPTED || code == GAME_INVITATION_DECLINED;
    const std::string& receiver_id = invitation.wish.receiver_id;
    const std::string& actor_id = is_answer ? receiver_id : invitation.sender_id;
    const std::string name = player_name(_back_end, actor_id);
    _back_end.part<Notifications>().send(is_answer ? invitation.sender_id : receiver_id,
        {.code = code,
            .subject = name + (code == GAME_INVITATION ? " t'invite à jouer" : ""),
            .content = {{"actionType", code == GAME_INVITATION ? "OPEN_GAME_INVITATION" : "NONE"},
                {"actorId", actor_id}, {"actorName", name}, {"expiresAtMs", invitation.expires_at_ms},
                {"data", {{"invitation_id", invitation.id}, {"user_id", actor_id}}}},
            .sender_id = actor_id});
}

Invitations::Sent Invitations::send(const std::string& sender_id, const Wish& wish)
{
    auto& accounts = _back_end.part<Accounts>();
    // The checks go from the players to the room, and the first that fails gives the code. Nothing
    // is stored or sent before all have passed.
    if (wish.receiver_id == sender_id)
        return {"cannot_invite_self"};
    if (!accounts.find(wish.receiver_id) || accounts.is_guest(wish.receiver_id))
        return {"target_account_required"};
    // Privacy is told whether the two have met in a match lately, as the receiver's setting may
    // depend on it.
    if (!_back_end.part<Privacy>().allows(
            wish.receiver_id, "gameInvites", sender_id, _encounters.have_met(sender_id, wish.receiver_id)))
        return {"not_authorized"};
    // Only members of a private room can invite to it, and only players who aren't in it yet.
    OnlineMatch* match = _back_end.part<Matches>().find(wish.match_id);
    if (!match || match->plan.kind != OnlineMatch::Kind::PRIVATE)
        return {"game_closed"};
    if (!match->has_player(sender_id))
        return {"not_in_lobby"};
    if (match->has_player(wish.receiver_id))
        return {"already_resolved"};
    // The room hears of the invitation before it is asked whether the receiver could join, so that
    // its answer can take the invitation into account.
    match->note_invitation(sender_id, wish.receiver_id);
    if (const std::string refusal = _why_not(wish.receiver_id, wish.match_id); !refusal.empty())
        return {refusal};

    // Invitations are kept for as long again after they expire, so that it is known what became of them.
    if (std::erase_if(_all, [&](const Invitation& old) { return _now() >= old.expires_at_ms + LIFE_MS; }))
        _back_end.database.run("DELETE FROM game_invitations WHERE created_at_ms <= $1", _now() - 2 * LIFE_MS);
    // Counts the open invitations to this room, whichever member has sent them.
    int open = 0;
    for (const Invitation& other : _all) {
        // The receiver may have invited the sender, possibly to another room. Such an invitation
        // matters here as well as those to the same room.
        const bool is_mutual = other.sender_id == wish.receiver_id && other.wish.receiver_id == sender_id;
        const bool is_near = is_mutual || other.wish.match_id == wish.match_id;
        if (!is_near || other.state != State::OPEN || _has_expired(other))
            continue;
        // After a match, both players may ask for a rematch, each from a room of their own. The
        // second to ask gets the id of the first one's invitation instead of a new one, provided
        // that the first room still has a place for them.
        if (is_mutual && wish.source == REMATCH && other.wish.source == REMATCH
            && _why_not(sender_id, other.wish.match_id).empty())
            return {"invited_by_receiver", other.id};
        // A mutual invitation to another room has done its part above; it is neither a duplicate
        // nor counted.
        if (other.wish.match_id != wish.match_id)
            continue;
        // The player is already invited to this room, perhaps by another member. The existing
        // invitation is returned with its old expiry, and the receiver isn't notified again.
        if (other.wish.receiver_id == wish.receiver_id)
            return {"", other.id, other.expires_at_ms, true};
        open++;
    }
    // With 9 open invitations, this becomes the tenth; with 10, it is refused. Those that were
    // answered, cancelled or have expired make room for others.
    if (open >= MOST_OPEN)
        return {"too_many_pending"};
    // Appending keeps `_all` sorted by age.
    _all.push_back({secrets::make_id(), sender_id, wish, _now(), _now() + LIFE_MS});
    _store(_all.back());
    _notify(GAME_INVITATION, _all.back());
    return {"", _all.back().id, _all.back().expires_at_ms};
}

Json Invitations::open_to(const std::string& user_id) const
{
    Json list = Json::array();
    for (const Invitation& invitation : _all) {
        const std::string& match_id = invitation.wish.match_id;
        const OnlineMatch* match = _back_end.part<Matches>().find(match_id);
        // The match must be known to exist before it is asked for its players, so the order of
        // these conditions matters.
        if (invitation.wish.receiver_id != user_id || _has_expired(invitation) || !match || match->has_player(user_id))
            continue;
        // An open invitation to a full room stays in the list with "joinable" false, whereas an
        // accepted one is left out.
        const bool is_joinable = _why_not(user_id, match_id).empty();
        // Players who have accepted but lost their connection on the way may come again.
        if (invitation.state != State::OPEN && !(invitation.state == State::ACCEPTED && is_joinable))
            continue;
        list.push_back({{"invitationId", invitation.id}, {"senderId", invitation.sender_id},
            {"senderName", player_name(_back_end, invitation.sender_id)}, {"matchId", match_id},
            {"createdAtMs", invitation.created_at_ms}, {"expiresAtMs", invitation.expires_at_ms},
            {"gameMode", match->plan.play.variant}, {"source", invitation.wish.source}, {"joinable", is_joinable},
            {"maxPlayers", match->plan.size}, {"playerCount", match->player_count()}});
    }
    return list;
}

Invitations::Invitation* Invitations::_find(const std::string& id)
{
    // The pointer leads into `_all`, so it is valid only until invitations are added or removed.
    // Callers use it at once.
    const auto found = std::ranges::find(_all, id, &Invitation::id);
    return found == _all.end() ? nullptr : &*found;
}

/// Returns why the player can't answer the invitation any more, or "" if they can.
std::string Invitations::_why_settled(const Invitation* invitation, const std::string& user_id) const
{
    // Somebody else's invitation looks the same as a missing one, so that ids reveal nothing to
    // strangers.
    if (!invitation || invitation->wish.receiver_id != user_id)
        return "not_found";
    // ACCEPTED doesn't count as settled, which lets players accept again or still decline. For an
    // invitation that was declined and is also too old, "already_resolved" wins over "expired".
    const bool is_settled = invitation->state == State::DECLINED || invitation->state == State::CANCELLED;
    return is_settled ? "already_resolved" : _has_expired(*invitation) ? "expired" : "";
}

void Invitations::_settle(Invitation& invitation, State state, NotificationCode code)
{
    // The former state decides what follows. Accepting twice stores and sends something the first
    // time only; declining after accepting is stored, but sends nothing, as the invitation was no
    // longer open.
    const State former = std::exchange(invitation.state, state);
    if (former != state)
        _store(invitation);
    if (former == State::OPEN)
        _notify(code, invitation);
}

Invitations::Accepted Invitations::accept(const std::string& user_id, const std::string& id)
{
    Invitation* invitation = _find(id);
    std::string refusal = _why_settled(invitation, user_id);
    // An empty refusal also means that `invitation` isn't null, so it can be used from here on.
    if (refusal.empty())
        refusal = _why_not(user_id, invitation->wish.match_id);
    if (refusal == "game_closed" && Silences::why(_back_end, user_id) == "suspended")
        refusal = "suspended"; // only the players themselves may know this
    if (!refusal.empty())
        return {refusal};
    _settle(*invitation, State::ACCEPTED, GAME_INVITATION_ACCEPTED);
    return {"", invitation->wish.match_id};
}

std::string Invitations::decline(const std::string& user_id, const std::string& id)
{
    Invitation* invitation = _find(id);
    const std::string refusal = _why_settled(invitation, user_id);
    // The room isn't asked, so players can also decline when it is full or closed.
    if (refusal.empty())
        _settle(*invitation, State::DECLINED, GAME_INVITATION_DECLINED);
    return refusal;
}

std::string Invitations::cancel(const std::string& sender_id, const std::string& id)
{
    Invitation* invitation = _find(id);
    if (!invitation || invitation->sender_id != sender_id)
        return "not_found";
    // Stricter than for the receiver: once accepted, an invitation can't be withdrawn. Expiry
    // isn't checked, so one that ran out unanswered can still be cancelled while it is kept.
    if (invitation->state != State::OPEN)
        return "already_resolved";
    _settle(*invitation, State::CANCELLED, GAME_INVITATION_CANCELLED);
    return "";
}
