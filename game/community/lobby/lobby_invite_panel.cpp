/*
 * Lets the player choose friends and invites them to the network's current match one after
 * another, or asks for the room's code to be shared if the list has no friends. open_for() clears
 * the old choice and fills the panel through refresh(), which may run again while the panel is
 * open. The button's text and _act() depend on the same test, so they have to change together.
 */
#include "game/community/lobby/lobby_invite_panel.h"
#include "engine/base/flow.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/connections/invitations/game_invitation_manager.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/part.h"

LobbyInvitePanel::LobbyInvitePanel()
    : Sheet(460),
      _status(add_part<Label>(content_slot(), "InviteStatus", "", "BodyS")),
      _friends(content_slot().add<FriendChoice>()),
      _nobody(content_slot().add<EmptyState>("Aucun ami à inviter", "", "friends"))
{
    set_title("Inviter des amis");
    _status.set_wrap(true);
    _status.hide();
    _nobody.set_small(true);
    cta_pressed.connect(this, &LobbyInvitePanel::_act);
}

void LobbyInvitePanel::open_for(const LobbyState& lobby)
{
    _show_status("");
    _friends.clear_selection();
    refresh(lobby);
    open();
}

void LobbyInvitePanel::refresh(const LobbyState& lobby)
{
    // The callback below captures `this` and reads this copy, so it doesn't depend on the caller's
    // reference.
    _lobby = lobby;
    if (_lobby.is_full()) // a limit of 0 would mean that all friends can be selected
        return close();
    // The limit is the number of free places: with 2 players in a room for 4, it is 2.
    _friends.offer(_lobby.target_size - _lobby.player_count, [this](const std::string& user_id) {
        if (_lobby.index_of(user_id) >= 0)
            return tr("Déjà dans le salon");
        return service<GameInvitationManager>().has_pending_outgoing_to(user_id) ? tr("Déjà invité") : "";
    });
    _friends.set_visible(_friends.has_friends());
    _nobody.set_visible(!_friends.has_friends());
    _nobody.set_message(knows_code ? "Partage le code du salon : il suffit pour te rejoindre." : "");
    set_cta_text(_friends.has_friends() ? "Inviter" : knows_code ? "Partager le code" : "");
}

void LobbyInvitePanel::_show_status(const std::string& text)
{
    set_optional_text(_status, text);
}

void LobbyInvitePanel::_act()
{
    if (_friends.has_friends()) {
        _send();
    } else {
        share_requested.emit();
        close();
    }
}

Task<> LobbyInvitePanel::_send()
{
    // The coroutine waits between invitations, so another press could start it a second time and
    // invite the same friends again.
    if (_is_sending)
        co_return;
    const auto chosen = _friends.get_selected();
    if (chosen.empty())
        co_return _show_status("Sélectionnez au moins un ami.");
    auto& cta = *find<Button>("SheetCta");
    cta.set_disabled(true);
    Raised sending(_is_sending);
    int failures = 0;
    // A failure doesn't stop the others. If the second of three fails, the third is still invited,
    // and the panel stays open with the message of the last failure.
    for (const auto& [id, name] : chosen) {
        const auto sent =
            co_await service<GameInvitationManager>().invite_async(id, name, service<NetworkManager>().match_id);
        if (sent.ok)
            continue;
        failures++;
        _show_status(GameInvitationManager::map_error(sent.error));
    }
    sending.lower();
    cta.set_disabled(false);
    if (failures == 0)
        close();
    // Also emitted after failures, because some invitations may have gone out. The lobby screen
    // then refreshes its places.
    invitations_sent.emit();
}
