/*
 * Fills the page about one other player, whose id is fixed at construction. Changes in presence,
 * friends or country lead to _show_player, which draws the head of the page and then updates the
 * buttons through _refresh_actions. _load fetches the statistics first and the matches played
 * together second, and hands the latter to _show_together. The buttons either open another screen,
 * after leaving the player's id for it, or send a request and report a failure in the status line.
 */
#include "game/community/profile/other_profile.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/community/lobby/match_friend_targets.h"
#include "game/community/profile/profile_screen.h"
#include "game/community/standings/match_history_manager.h"
#include "game/community/standings/player_stats_manager.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/invitations/game_invitation_manager.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/kit/country_flag.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/kit/loading_state.h"
#include "game/interface/widgets/kit/tray.h"

OtherProfile::OtherProfile(ProfileStage& stage, std::string user_id, std::string name)
    : Column(16),
      _stage(stage),
      _user_id(std::move(user_id)),
      _name(std::move(name))
{
    _status.set_wrap(true);
    _status.set_text_align(HorizontalAlign::CENTER);
    _status.hide();
    _career.hide();
    IconCatalog::decorate_button(_message, "Message", "chat", 24);
    _message.pressed.connect(this, [this] {
        // These must be set before the push, so that they are in place when the chat opens.
        DmChatDoor::pending_user_id = _user_id;
        DmChatDoor::pending_display_name = _name;
        service<NavStack>().push(std::string(DmChatDoor::SCENE));
    });
    _play.set_horizontal(Align::FILL, 1);
    _play.pressed.connect(this, &OtherProfile::_invite);
    _friend.set_horizontal(Align::FILL, 1);
    _friend.pressed.connect(this, &OtherProfile::_press_friend);
}

void OtherProfile::ready()
{
    service<PresenceManager>().presence_changed.connect(this, [this](const std::string& user_id) {
        if (user_id == _user_id)
            _show_player();
    });
    service<SocialManager>().friends_updated.connect(this, &OtherProfile::_show_player);
    if (auto* countries = find_service<PlayerCountries>())
        countries->country_changed.connect(this, [this](const std::string& user_id) {
            if (user_id == _user_id)
                _show_player();
        });
    service<BackendTransport>().socket_connected.connect(this, [this] {
        // The career row is hidden until statistics have arrived, so its visibility tells whether
        // a new connection still has to load them.
        if (!_career.is_visible())
            _load();
    });
    _show_player();
    _load();
}

void OtherProfile::_show_player()
{
    // The name shown so far goes in with the id, and the result replaces it for the texts built
    // later, such as the question before unblocking.
    _name = service<PlayerIdentity>().resolve(_user_id, _name);
    auto* countries = find_service<PlayerCountries>();
    const bool is_friend = service<SocialManager>().existing_relation_state(_user_id) == SocialManager::FRIEND;
    ProfileStage::Person person{
        .user_id = _user_id, .name = _name, .country = countries ? countries->country_for(_user_id) : ""};
    if (is_friend) // the presence of others is private
        person.presence = service<PresenceManager>().get_presence(_user_id);
    _stage.show_player(person);
    _refresh_actions();
}

void OtherProfile::_refresh_actions()
{
    const auto& social = service<SocialManager>();
    const auto* messages = find_service<OpponentMessages>();
    _actions.set_visible(social.is_available());
    // The service is optional, so the pointer is tested before can_message is called on it.
    _message.set_visible(social.is_available() && is_open<DmChatDoor>() && messages && messages->can_message(_user_id));
    if (!social.is_available())
        return;
    const auto relation =
        MatchFriendTargets::action_state({.friendable = true, .relation = social.existing_relation_state(_user_id)});
    // A block outweighs the relation: the friend button then serves to unblock and stays enabled
    // whatever the relation says, and the play button disappears.
    const bool is_blocked = social.is_blocked(_user_id);
    _friend.set_text(is_blocked ? "Débloquer" : relation.text);
    _friend.set_disabled(!is_blocked && !relation.enabled);
    // The obstacle doubles as the label. If it is empty, the button reads "Jouer", shows the dice
    // and can be pressed; otherwise it shows the reason without an icon and is disabled.
    const std::string obstacle = service<GameInvitationManager>().invite_blocked_reason(_user_id);
    IconCatalog::decorate_button(_play, obstacle.empty() ? "Jouer" : obstacle, obstacle.empty() ? "dice" : "", 24);
    _play.set_disabled(!obstacle.empty());
    _play.set_visible(!is_blocked);
}

// ---------------------------------------------------------------------------------------------------------------------
// Statistics

Task<> OtherProfile::_load()
{
    auto& stats = service<PlayerStatsManager>();
    // Without the service, nothing is requested. The status line tells a player with an account to
    // check the connection, and one without an account to sign in.
    if (!stats.is_available()) {
        set_optional_text(_status,
            service<BackendTransport>().has_account()
                ? "Vérifie ta connexion, puis réessaie."
                : "Connecte-toi pour voir ce joueur, l'ajouter en ami et jouer avec lui.");
        co_return _show_together({});
    }
    set_optional_text(_status, "");
    // Stays in place during both requests, until _show_together empties the column.
    _together.add<LoadingState>().set_show_spinner(false);
    const PlayerStatsResult result = co_await stats.fetch_stats_of_async(_user_id);
    if (result.ok && !result.display_name.empty()) {
        // The name is stored before _show_player runs, because that resolves the name again and
        // should find the new one.
        service<PlayerIdentity>().remember(_user_id, result.display_name);
        _show_player();
    }
    _career.set_visible(result.ok);
    _career.show_career(result.stats);
    // Only private statistics get a text of their own. After any failure here, the matches played
    // together are still requested.
    if (!result.ok)
        set_optional_text(_status,
            result.error == "stats_private" ? "Ce joueur garde ses statistiques privées."
                                            : "Statistiques indisponibles pour le moment.");
    _show_together(co_await service<MatchHistoryManager>().fetch_head_to_head_async(_user_id));
}

void OtherProfile::_show_together(const HeadToHeadResult& result)
{
    const auto& matches = service<MatchHistoryManager>();
    const HeadToHead& record = result.head_to_head;
    _together.free_children();
    const auto add_line = [this](std::string text) -> Label& {
        auto& line = _together.add<Label>(std::move(text), "HistoryEntryDetail");
        line.set_wrap(true);
        return line;
    };
    auto& header = _together.add<Label>(tr("Vous et %s", _name), "HudTurnHelper");
    // tr() has already translated the sentence and put the name in, so the label must not
    // translate the result again.
    header.set_translated(false);
    header.set_cut(true);
    if (record.games_together <= 0) {
        // Zero matches are taken as the answer if the request succeeded or the history isn't
        // available at all. Only a failed request to an available history is reported as such.
        const bool is_known = result.ok || !matches.is_available();
        add_line(is_known ? "Vous n'avez pas encore joué ensemble." : "Historique indisponible pour le moment.");
        return;
    }
    // With 3 wins for the player, 2 for the other and 6 matches together, this shows "3" above
    // "Vous", "—" above "sur 6" and "2" above the other's name. The last argument keeps that name
    // from being translated.
    _together.add<FigureRow>(24.f).show_figures({{std::to_string(record.my_wins), "Vous"},
        {"—", tr("sur %d", record.games_together)}, {std::to_string(record.their_wins), _name, true}});
    // A time of zero or less means that no date is known, and the line is left out.
    if (record.last_played_at_ms > 0)
        add_line(tr("Dernière partie : %s", matches.format_when(record.last_played_at_ms)));
    if (record.truncated)
        add_line("(sur vos parties les plus récentes)");
    auto& again = _together.add<Tray>().add<ListRow>(tr("Rejouer avec %s", _name));
    again.set_icon_name("replay");
    again.pressed.connect(this, &OtherProfile::_invite);
}

// ---------------------------------------------------------------------------------------------------------------------
// Actions

void OtherProfile::_invite()
{
    // Set before the push, as the new screen takes the invited player from it.
    CreatePrivateGameDoor::preselected_user_id = _user_id;
    service<NavStack>().push(std::string(CreatePrivateGameDoor::SCENE));
}

Task<> OtherProfile::_press_friend()
{
    // The same button unblocks a blocked player, so the state is read at the time of the press.
    if (service<SocialManager>().is_blocked(_user_id))
        co_return co_await _unblock();
    // Keeps a second press from sending the request twice. While the social service is available,
    // _refresh_actions then sets the button from the current relation, after a failure too.
    _friend.set_disabled(true);
    const CallResult sent = co_await service<SocialManager>().send_friend_request_async(_user_id);
    set_optional_text(_status, sent.ok ? "" : "Demande impossible pour le moment.");
    _refresh_actions();
}

Task<> OtherProfile::_unblock()
{
    // The dialog belongs to the screen, so this page has to sit inside a ProfileScreen.
    const auto answer = co_await above<ProfileScreen>()->question().ask(tr("Débloquer %s ?", _name),
        "Vous ne redeviendrez PAS amis : il faudra renvoyer une demande d'ami pour pouvoir rejouer ou discuter "
        "ensemble.",
        "Débloquer");
    // Any other answer leaves the block in place.
    if (answer != ConfirmModal::CONFIRMED)
        co_return;
    _friend.set_disabled(true);
    const CallResult unblocked = co_await service<SocialManager>().unblock_user_async(_user_id);
    set_optional_text(_status, unblocked.ok ? "" : "Le déblocage n'a pas abouti. Réessayez.");
    _refresh_actions();
}
