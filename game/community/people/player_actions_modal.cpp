/*
 * Offers the actions that are possible for one other player, and carries them out. open() stores
 * the player, and _show_actions() decides which rows fit the relation, the presence and the pages
 * that are open. Some rows leave a player id in a door's static fields and push its page. Removing
 * and blocking go through _ask(), which stores the call in `_change` and swaps the list for a
 * question, and then through _confirm(), which makes the call. Watching joins a match while the
 * dialog stays open, so leave() has to undo a join that hasn't finished. Closing frees the dialog.
 */
#include "game/community/people/player_actions_modal.h"
#include "engine/base/flow.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "game/connections/friends/presence_manager.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/online/remote_config.h"
#include "game/connections/online/session/network_manager.h"
#include "game/connections/safety/report_modal.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/interface/widgets/motion/hasty_tap.h"
#include "game/ludo/match/game_setup.h"
#include "game/table/victory/match_company.h"

// `_actions` has to be initialised before the rows, since _add_action() puts them into it. The
// order of the members in the header decides this.
PlayerActionsModal::PlayerActionsModal()
    : _actions(add_part<Tray>(lay_out(360), "Actions")),
      _profile(_add_action("ProfileButton", "Voir le profil", "profile")),
      _message(_add_action("MessageButton", "Écrire un message", "chat")),
      _play(_add_action("PlayButton", "Inviter à jouer", "dice")),
      _watch_row(_add_action("WatchButton", "Regarder sa partie", "emoji_eyes")),
      _remove(_add_action("RemoveButton", "Retirer de mes amis", "exit")),
      _block(_add_action("BlockButton", "Bloquer", "block")),
      _report_row(_add_action("ReportButton", "Signaler", "report")),
      _confirmation(add_part<Column>(*content_box(), "ConfirmBox", 12.f)),
      _question(add_part<Label>(_confirmation, "ConfirmLabel", "", "BodyM")),
      _sure(add_part<Button>(_confirmation, "ConfirmButton", "", "CtaDestructive")),
      _error(add_part<Label>(*content_box(), "ErrorLabel", "", "BodyS"))
{
    hide();
    set_header("");
    expect_name_in_header();
    // _ask() sets a text that is already translated and contains the player's name.
    _question.set_translated(false);
    for (Label* text : {&_question, &_error})
        text->set_wrap(true);
    _error.override_theme("text", Tokens::color("accent_danger"));

    _profile.pressed.connect(this, &PlayerActionsModal::_open_page<ProfileDoor>);
    _message.pressed.connect(this, &PlayerActionsModal::_open_page<DmChatDoor>);
    _play.pressed.connect(this, [this] {
        // Has to be set before the push, so that the page finds the player when it opens.
        CreatePrivateGameDoor::preselected_user_id = _user_id;
        service<NavStack>().push(std::string(CreatePrivateGameDoor::SCENE));
    });
    _watch_row.pressed.connect(this, &PlayerActionsModal::_watch);
    _remove.pressed.connect(this, [this] {
        _ask(
            "Retirer %s de vos amis ?\n\n%s n'en sera pas averti. Vous pourrez lui renvoyer une demande à tout moment.",
            "Retirer", &SocialManager::remove_friend_async);
    });
    _block.pressed.connect(this, [this] {
        _ask("Bloquer %s ?\n\nVous ne serez plus amis : %s disparaîtra de votre liste, ne pourra plus vous écrire ni "
             "vous inviter.\n\nDébloquer plus tard ne rétablira PAS l'amitié — il faudra renvoyer une demande.",
            "Bloquer", &SocialManager::block_user_async);
    });
    _report_row.pressed.connect(this, &PlayerActionsModal::_report);
    _sure.pressed.connect(this, &PlayerActionsModal::_confirm);
    add_part<Button>(_confirmation, "CancelButton", "Annuler", "CtaTertiary")
        .pressed.connect(this, &PlayerActionsModal::_show_actions);
}

ListRow& PlayerActionsModal::_add_action(const char* name, const char* text, const char* icon)
{
    auto& row = add_part<ListRow>(_actions, name, text);
    row.set_icon_name(icon);
    return row;
}

void PlayerActionsModal::open(const std::string& user_id, const std::string& display_name, bool offer_message)
{
    // These fields come before _show_actions(), which reads the id and `_offers_message` to choose
    // the rows.
    _user_id = user_id;
    _name = service<PlayerIdentity>().resolve(user_id, display_name);
    _offers_message = offer_message;
    set_header(_name);
    _show_actions();
    show();
}

void PlayerActionsModal::close()
{
    hide();
    queue_free();
}

/// Returns the id of the match in which the other player can be watched, or "".
static std::string _match_of(const std::string& user_id)
{
    const auto presence = service<PresenceManager>().get_friend_presence(user_id);
    // Both conditions are needed: a friend who is online but not in a game gives "", and so does
    // one in a game while "spectate" is switched off.
    const bool can_watch =
        presence.status == PresenceManager::IN_GAME && service<RemoteConfig>().is_enabled("spectate");
    return can_watch ? presence.game_id : "";
}

void PlayerActionsModal::_show_actions()
{
    const bool is_friend = service<SocialManager>().existing_relation_state(_user_id) == SocialManager::FRIEND;
    const auto* messages = find_service<OpponentMessages>();
    _profile.set_visible(is_open<ProfileDoor>());
    // The service for messages may be missing, so the pointer is tested before can_message() is
    // called on it.
    _message.set_visible(_offers_message && is_open<DmChatDoor>() && messages && messages->can_message(_user_id));
    _play.set_visible(is_friend);
    _watch_row.set_visible(is_friend && !_match_of(_user_id).empty());
    _remove.set_visible(is_friend);
    // Also leads back from a question, which is why the list is shown and the question and an old
    // error are removed here.
    _actions.show();
    _confirmation.hide();
    set_optional_text(_error, "");
    _clamp_panel();
}

// Works for a door with the static fields `pending_user_id`, `pending_display_name` and `SCENE`.
// The first two are filled before the push, for the page to pick up.
template <class Door> void PlayerActionsModal::_open_page()
{
    Door::pending_user_id = _user_id;
    Door::pending_display_name = _name;
    service<NavStack>().push(std::string(Door::SCENE));
}

Task<> PlayerActionsModal::_watch()
{
    _watch_row.set_disabled(true);
    set_optional_text(_error, "");
    // Tells leave() that a join is under way. It is lowered as soon as the answer is there, before
    // the row is enabled again.
    Raised joining(_is_joining);
    // The match is looked up again, as the friend may have moved to another one since the row was
    // shown.
    const auto watched = co_await SpectateEntry::watch_async(_match_of(_user_id), _user_id);
    joining.lower();
    _watch_row.set_disabled(false);
    set_optional_text(_error, watched.error);
}

/// A player who closes the dialog before the match opens doesn't want to watch it any more.
void PlayerActionsModal::leave()
{
    ModalBase::leave();
    // If the game is already set up for spectating, the dialog is leaving because the match opens,
    // and the connection must stay. Otherwise the join is given up.
    if (_is_joining && !service<GameSetup>().spectating)
        service<NetworkManager>().leave_match_async();
}

void PlayerActionsModal::_report()
{
    // The report is added to the parent, not to this dialog, which is about to be freed along with
    // its children.
    parent()->add<ReportModal>().open_for_player(_user_id, _name);
    dismiss();
}

// ---------------------------------------------------------------------------------------------------------------------
// Actions that have to be confirmed

void PlayerActionsModal::_ask(const char* question, const char* answer, Change change)
{
    _change = change;
    // The name is passed twice because both questions contain two %s. A new question needs the
    // same number.
    _question.set_text(tr(question, _name, _name));
    _sure.set_text(answer);
    _sure.set_disabled(false);
    _actions.hide();
    _confirmation.show();
    _clamp_panel();
    // The button appears in place of the list, so a quick second tap on a row could otherwise
    // confirm the question unread.
    ignore_hasty_taps(_sure);
}

Task<> PlayerActionsModal::_confirm()
{
    _sure.set_disabled(true);
    set_optional_text(_error, "");
    // Noted before the wait: "Annuler" stays enabled meanwhile, so the player could go back and
    // choose another action, which replaces `_change`.
    const bool blocks = _change == &SocialManager::block_user_async;
    const CallResult done = co_await (service<SocialManager>().*_change)(_user_id);
    _sure.set_disabled(false);
    // The question stays open, and the button works again for another try.
    if (!done.ok)
        co_return set_optional_text(_error, "L'opération a échoué. Réessayez.");
    // Tells the owner about a block that has succeeded. A removal closes the dialog without this
    // signal.
    if (blocks)
        blocked.emit();
    dismiss();
}
