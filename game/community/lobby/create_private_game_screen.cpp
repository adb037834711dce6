/*
 * Takes the player from choosing a party size and friends to the lobby of a new private room.
 * _begin shows either these choices or the account box, depending on whether invitations are
 * available, and runs again when the socket connects while the box is shown. _create then goes
 * through energy, sign-in, socket, room and invitations in that order, and any failure before the
 * room exists ends in _fail, which makes the screen usable again. _is_busy and _is_entering_lobby
 * tell leave() whether a room has to be given up.
 */
#include "game/community/lobby/create_private_game_screen.h"
#include "engine/base/log.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/community/lobby/private_lobby_screen.h"
#include "game/connections/invitations/game_invitation_manager.h"
#include "game/connections/online/account_demand.h"
#include "game/connections/online/match_energy.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/home/menus/online/mode_select_online.h"
#include "game/home/menus/setup/match_setup_kit.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/motion/button_juice.h"

static NetworkManager& _network()
{
    return service<NetworkManager>();
}

static SegmentedTabs& _add_sizes(Column& column)
{
    MatchSetupKit::add_caption(column, "PartySizeCaption", "NOMBRE DE JOUEURS");
    auto& sizes = add_part<SegmentedTabs>(column, "PartySizeTabs", std::vector<std::string>{"2", "3", "4"}, 2);
    sizes.set_fill(true);
    return sizes;
}

/// Low screens hide the message. If there is no button either, the title has to say what to do.
static EmptyState& _add_account_box(Control& screen)
{
    if (is_open<AccountDoor>())
        return screen.add<EmptyState>("Un compte est requis",
            "Avec un compte, tu invites tes amis d'un geste. Sans compte, crée un salon et envoie-leur son code.",
            "friends", "Créer un compte");
    return screen.add<EmptyState>("Crée un salon et envoie son code à tes amis", "", "friends");
}

CreatePrivateGameScreen::CreatePrivateGameScreen() : _sizes(_add_sizes(_choices)), _account_box(_add_account_box(*this))
{
    place(anchors::FULL);
    _ground.place(anchors::FULL);
    _content.place(anchors::FULL);
    _account_box.place(anchors::FULL);
    _scroll.set_vertical(Align::FILL, 1);
    _hint.set_translated(false);
    _hint.set_wrap(true);
    _status.set_translated(false);
    _status.set_wrap(true);
    _status.set_text_align(HorizontalAlign::CENTER);
    IconCatalog::decorate_button(_create_button, "Créer le salon", "group", 24);

    // The index is clamped to the three entries of PARTY_SIZES. A new size changes how many
    // friends may be selected, so the list is offered again.
    _sizes.tab_selected.connect(this, [this](int index) {
        _party_size = PARTY_SIZES[std::size_t(std::clamp(index, 0, 2))];
        _offer_friends();
    });
    _friends.selection_changed.connect(this, &CreatePrivateGameScreen::_show_selection);
    _create_button.pressed.connect(this, [this] { _create(); });
    _account_box.action_pressed.connect(this, [this] { AccountDemand::answer(_account_box); });
    ButtonJuice::attach(*this);
}

void CreatePrivateGameScreen::ready()
{
    service<PresenceManager>().presence_changed.connect(this, &CreatePrivateGameScreen::_offer_friends);
    // A connection can make invitations available, so the account box may give way to the choices.
    // If these are already shown, nothing is restarted.
    _network().socket_connected.connect(this, [this] {
        if (_account_box.is_visible())
            _begin();
    });
    // With an empty message, _fail is a plain reset: it enables the controls and clears the
    // status.
    _fail("");
    _begin();
}

void CreatePrivateGameScreen::_begin()
{
    const bool is_available = service<GameInvitationManager>().is_available();
    _content.set_visible(is_available);
    _account_box.set_visible(!is_available);
    if (!is_available) {
        // This player has an account already, so the text that asks for one is replaced.
        if (_network().has_account())
            _account_box.say(AccountDemand::words(""));
        return;
    }
    _offer_friends();
    _network().ensure_online_ready_async(); // restores a lost connection immediately
    service<PresenceManager>().refresh_friends_presence_async();
}

void CreatePrivateGameScreen::resize()
{
    ScreenFrame::apply(&_content, &_top_bar);
}

void CreatePrivateGameScreen::_offer_friends()
{
    // The player takes one place, so a party of 4 leaves 3 to invite. The preselection is used up
    // by the first call; FriendChoice remembers it when a change of presence or size rebuilds the
    // list.
    _friends.offer(_party_size - 1, nullptr, std::exchange(preselected_user_id, ""));
    _show_selection();
}

void CreatePrivateGameScreen::_show_selection()
{
    _hint.set_text(_friends.has_friends()
            ? tr("%d / %d ami(s) sélectionné(s)", _friends.get_selected_count(), _party_size - 1)
            : tr("Aucun ami dans votre liste — ajoutez-en depuis l'onglet Social."));
}

void CreatePrivateGameScreen::_set_busy(bool is_busy)
{
    _is_busy = is_busy;
    _create_button.set_disabled(is_busy);
    // The size is read again after several waits, so the tabs are locked until the attempt has
    // failed or the screen is left.
    for (int i = 0; i < _sizes.tab_count(); i++)
        _sizes.set_tab_disabled(i, is_busy);
}

void CreatePrivateGameScreen::_fail(const std::string& message)
{
    _set_busy(false);
    set_optional_text(_status, message);
}

Task<> CreatePrivateGameScreen::_create()
{
    if (_is_busy)
        co_return;
    // This is a copy made before the first wait, because a change of presence can rebuild the list
    // in the meantime.
    const auto invited = _friends.get_selected();
    if (const std::string refusal = MatchEnergy::refusal(); !refusal.empty())
        co_return _fail(refusal);
    _set_busy(true);
    set_optional_text(_status, tr("Connexion…"));
    if (!co_await _network().ensure_authenticated_async())
        co_return _fail(tr("Connexion au serveur impossible."));
    // Connects only if there is no socket yet; co_await isn't reached otherwise.
    if (!_network().is_socket_connected() && !co_await _network().connect_socket_async())
        co_return _fail(tr("Connexion au socket impossible."));
    set_optional_text(_status, tr("Création de la partie…"));
    const std::string code = co_await _network().create_private_match_async(_party_size, Json::object(), _variant);
    if (code.empty())
        co_return _fail(_network().take_join_error_message(tr("Impossible de créer la partie.")));

    auto& invitations = service<GameInvitationManager>();
    // The id is copied so that each invitation names this room, even if the network's match
    // changes between two waits.
    const std::string match_id = _network().match_id;
    invitations.begin_hosting(match_id);
    int failures = 0;
    for (const auto& [id, name] : invited) {
        set_optional_text(_status, tr("Invitation de %s…", name));
        const auto sent = co_await invitations.invite_async(id, name, match_id);
        // A refused invitation doesn't stop the others. With three friends and one refusal, the
        // lobby still opens, with a notice that counts 1.
        if (sent.ok)
            continue;
        failures++;
        log_warning("CreatePrivateGameScreen: invitation refusée pour {} ({})", id, sent.error);
    }
    if (failures > 0)
        PrivateLobbyScreen::pending_notice = tr("%d invitation(s) n'ont pas pu être envoyées.", failures);
    // Must be set before the change of screen, which can call leave(). _is_busy is still true at
    // that point, so only this flag keeps the new room open.
    _is_entering_lobby = true;
    MatchEntry::enter_lobby(ModeSelectOnline::SCENE);
}

/// Closes the new room if the player leaves before its screen opens. Otherwise, the invited friends would wait in vain.
void CreatePrivateGameScreen::leave()
{
    if (_is_busy && !_is_entering_lobby)
        _network().leave_match_async();
}
