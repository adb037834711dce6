/*
 * Sends, answers, cancels and lists invitations to matches. An invitation starts from a match id
 * and gets an invitation id, which the later calls use to accept, decline or cancel it; accepting
 * gives back the id of the match to enter. Pending invitations are fetched as a list and turned
 * into records one by one.
 */
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/calls/reading.h"

Task<SentGameInvitation> BackendTransport::create_game_invitation_async(
    std::string receiver_user_id, std::string match_id, std::string source)
{
    return _rpc<SentGameInvitation>("rpc_create_game_invitation",
        {{"receiver_id", receiver_user_id}, {"match_id", match_id}, {"source", source}},
        [](const Json& reply, SentGameInvitation& result) {
            result.invitation_id = text_in(reply, "invitation_id");
            result.duplicate = bool_in(reply, "duplicate");
        });
}

Task<AcceptedGameInvitation> BackendTransport::accept_game_invitation_async(std::string invitation_id)
{
    return _rpc<AcceptedGameInvitation>("rpc_accept_game_invitation", {{"invitation_id", invitation_id}},
        [](const Json& reply, AcceptedGameInvitation& result) { result.match_id = text_in(reply, "match_id"); });
}

Task<CallResult> BackendTransport::decline_game_invitation_async(std::string invitation_id)
{
    return json_rpc_async("rpc_decline_game_invitation", {{"invitation_id", invitation_id}});
}

// Cancelling needs the receiver's id as well as the invitation's, whereas accepting and declining
// need the invitation's alone.
Task<CallResult> BackendTransport::cancel_game_invitation_async(std::string invitation_id, std::string receiver_user_id)
{
    return json_rpc_async(
        "rpc_cancel_game_invitation", {{"invitation_id", invitation_id}, {"receiver_id", receiver_user_id}});
}

// It must stay static: backend_transport_groups.cpp has a function with the same name and
// parameter but another return type.
static GameInvitation _invitation(const Json& entry)
{
    // The order follows the fields of GameInvitation. A missing playerCount becomes -1, so an
    // unknown count is not taken for an empty room.
    return {text_in(entry, "invitationId"), text_in(entry, "senderId"), player_in(entry, "senderName"),
        text_in(entry, "matchId"), int_in(entry, "createdAtMs"), int_in(entry, "expiresAtMs"),
        text_in(entry, "gameMode"), int32_in(entry, "maxPlayers", 4), text_in(entry, "source", "NORMAL"),
        int32_in(entry, "playerCount", -1), bool_in(entry, "joinable")};
}

Task<PendingGameInvitations> BackendTransport::fetch_pending_game_invitations_async()
{
    return _rpc<PendingGameInvitations>(
        "rpc_get_pending_game_invitations", Json::object(), [](const Json& reply, PendingGameInvitations& result) {
            result.invitations = records_in(reply, "invitations", _invitation);
        });
}
