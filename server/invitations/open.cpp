/*
 * Offers invitations to clients as calls. Each call reads its wish from the given data, passes it
 * with the caller's id to the `Invitations` part, and turns the refusal code or the result into a
 * reply. The rules themselves are in `Invitations`; here is only what clients send, what they get
 * and who may call.
 */
#include "server/invitations/open.h"
#include "server/invitations/invitations.h"

namespace {

// Derives from `Wish`, so that send() takes it as it is.
struct InvitationWish : Invitations::Wish {
    void read(Given& given)
    {
        given.id("receiver_id", receiver_id);
        given.id("match_id", match_id);
        given.choice("source", source, {"NORMAL", "REMATCH"});
    }
};

struct InvitationId {
    std::string invitation_id;
    void read(Given& given) { given.id("invitation_id", invitation_id); }
};

}

static Invitations& _invitations(const Call& call)
{
    return call.back_end.part<Invitations>();
}

static Reply _reply(const std::string& refusal, const Json& body = Json::object())
{
    // The body goes along with a refusal, too: for "invited_by_receiver", clients need the id of
    // the other invitation.
    return refusal.empty() ? Reply(body) : refuse(refusal, 400, body);
}

static Reply _create(Call& call, const InvitationWish& wish)
{
    const auto sent = _invitations(call).send(call.user_id(), wish);
    return _reply(sent.refusal,
        {{"invitation_id", sent.id}, {"duplicate", sent.is_duplicate}, {"expires_at_ms", sent.expires_at_ms}});
}

static Reply _accept(Call& call, const InvitationId& wish)
{
    const auto accepted = _invitations(call).accept(call.user_id(), wish.invitation_id);
    return _reply(accepted.refusal, {{"match_id", accepted.match_id}});
}

static Reply _decline(Call& call, const InvitationId& wish)
{
    return _reply(_invitations(call).decline(call.user_id(), wish.invitation_id));
}

static Reply _cancel(Call& call, const InvitationId& wish)
{
    return _reply(_invitations(call).cancel(call.user_id(), wish.invitation_id));
}

static Reply _list(Call& call)
{
    return {{"invitations", _invitations(call).open_to(call.user_id())}};
}

void open_invitations(BackEnd& back_end)
{
    // The part must be started before a call can ask for it.
    back_end.start<Invitations>(back_end);
    Calls& calls = back_end.calls;
    const auto accounts = CallRules::ACCOUNTS;
    calls.add("rpc_create_game_invitation", _create,
        {.who = accounts, .feature = "private_match", .rate = {0.1, 20}}); // enough to fill a table six times
    calls.add("rpc_accept_game_invitation", _accept, {.who = accounts, .feature = "private_match"});
    // Declining, cancelling and listing aren't tied to the feature "private_match", unlike
    // creating and accepting.
    calls.add("rpc_decline_game_invitation", _decline, {.who = accounts});
    calls.add("rpc_cancel_game_invitation", _cancel, {.who = accounts});
    calls.add("rpc_get_pending_game_invitations", _list, {.who = accounts, .lists = {"invitations"}});
}
