/*
 * Fills the player's own page: the head, from the identity and account services, and one of three
 * contents below the tabs. _show_tab empties the area below the tabs and builds it again for the
 * selected one, after a tab press, a finished load or, on the friends tab, a change of friends.
 * _load refreshes the identity, the statistics and the matches, and leaves its outcome in _games,
 * _games_error and _has_loaded for the tabs to read. The friends tab works on its own copy of the
 * friends, which _refresh_friend searches to update a single row.
 */
#include "game/community/profile/own_profile.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/long_list.h"
#include "game/community/profile/achievement_preview.h"
#include "game/community/profile/picture_choice.h"
#include "game/community/profile/sign_in_links.h"
#include "game/community/standings/match_history_manager.h"
#include "game/community/standings/matches/match_row.h"
#include "game/community/standings/player_stats_manager.h"
#include "game/community/standings/ranking/player_groups.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/online/session/network_manager.h"
#include "game/home/menus/online/player_account.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/country_flag.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/kit/loading_state.h"
#include "game/interface/widgets/kit/tray.h"

static NetworkManager& _network()
{
    return service<NetworkManager>();
}

/// The page also works while the back end can't be reached.
OwnProfile::OwnProfile(ProfileStage& stage) : Column(16), _stage(stage), _links(_aside.add<SignInLinks>())
{
    // A hidden place for _links while no tab shows them, since the contents of a tab are destroyed
    // at each change.
    _aside.hide();
    _links.status_changed.connect(this, [this](const std::string& text) { set_optional_text(_status, text); });
    _tabs.set_fill(true);
    _tabs.tab_selected.connect(this, &OwnProfile::_show_tab);
    _status.set_wrap(true);
    _status.set_text_align(HorizontalAlign::CENTER);
    _status.hide();
    IconCatalog::decorate_button(_pawn, "Mon pion", "palette", 24);
    _actions.set_packing(Align::CENTER);
    _pawn.set_horizontal(Align::FILL, 1);
    _pawn.set_visible(is_open<InventoryDoor>());
    _pawn.pressed.connect(this, [] { service<NavStack>().reset(std::string(InventoryDoor::SCENE)); });
    _primary.set_wrap(true); // in landscape, small phones have little room beside the other button
    _primary.pressed.connect(this, &OwnProfile::_rename);
}

void OwnProfile::ready()
{
    _stage.photo_pressed.connect(this, &OwnProfile::_change_photo);
    service<PlayerIdentity>().identity_changed.connect(this, &OwnProfile::_show_player);
    if (auto* countries = find_service<PlayerCountries>())
        countries->country_changed.connect(this, &OwnProfile::_show_player);
    service<SocialManager>().friends_updated.connect(this, [this] {
        // The other tabs don't show friends, so they needn't be built again.
        if (_tabs.selected() == FRIENDS)
            _show_tab();
    });
    // A change of presence only touches one row, where a call of _show_tab would rebuild the whole
    // list.
    service<PresenceManager>().presence_changed.connect(this, &OwnProfile::_refresh_friend);
    _network().socket_connected.connect(this, &OwnProfile::_load);
    // ready() doesn't call _show_player directly, so the first drawing of the head relies on this
    // binding.
    Responsive::bind(this, &OwnProfile::_show_player);
    // Shown before the load, so that the tab has a loading state while _has_loaded is false. _load
    // shows the tab again when it is done.
    _show_tab();
    _load();
}

void OwnProfile::_show_player()
{
    const auto& identity = service<PlayerIdentity>();
    const std::string name = identity.my_display_name();
    const auto* countries = find_service<PlayerCountries>();
    const bool has_account = _network().has_account();
    // Without an account, the handle stays empty. The country is empty too if its service is
    // missing.
    _stage.show_me({.user_id = _network().get_user_id(),
                       .name = name,
                       .handle = has_account ? PlayerIdentity::handle_for(name, _network().get_account_username()) : "",
                       .country = countries ? countries->my_country() : ""},
        find_service<PictureChoice>());

    _actions.set_direction(has_account && !Responsive::is_compact() ? Box::ROW : Box::COLUMN);
    // Without an account, creating one is the main action, so the button comes first and gets the
    // prominent style. Place, style and label are set on each call, because the account can change
    // while the page is open.
    _primary.move_to(_actions, has_account ? -1 : 0);
    _primary.set_variation(has_account ? "FlatButton" : "CtaPrimary");
    if (has_account)
        IconCatalog::decorate_button(_primary, "Modifier mon pseudo", "edit", 18);
    else
        IconCatalog::decorate_button(_primary, "Créer un compte", "key", 24);
}

// ---------------------------------------------------------------------------------------------------------------------
// Statistics and matches

/// Called each time the player gets online.
Task<> OwnProfile::_load()
{
    // Loads can overlap, as each new connection starts one. This marks the latest, so that an
    // older one can tell after its last wait that it has been overtaken, and leave the matches
    // alone.
    const auto load = _loads.begin();
    auto& stats = service<PlayerStatsManager>();
    const bool has_account = _network().has_account();
    _career.set_visible(has_account);
    // Shows the statistics already at hand during the wait; they are shown again once refreshed.
    _career.show_career(stats.get_my_stats());
    // Keep any other text: while the player signs in with a provider, it may be a code to enter there.
    if (constexpr char NO_ACCOUNT[] = "Connecte-toi pour suivre tes statistiques.";
        !has_account || _status.text() == NO_ACCOUNT)
        set_optional_text(_status, has_account ? "" : NO_ACCOUNT);
    co_await service<PlayerIdentity>().refresh_async();
    if (stats.is_available())
        co_await stats.refresh_async(); // a match that the player has left only counts once it is over
    _career.show_career(stats.get_my_stats());
    const MatchHistoryPage page = co_await service<MatchHistoryManager>().fetch_page_async();
    if (!load.is_current())
        co_return;
    // A failed request keeps the matches of an earlier load. _add_games then goes on showing them,
    // and only shows the error if there are none.
    if (page.ok)
        _games = page.entries;
    _games_error = page.ok ? ""
        : has_account      ? "Historique indisponible pour le moment."
                           : "Connecte-toi pour retrouver tes parties.";
    // Also set after a failure, or the tab would show the loading state instead of the error.
    _has_loaded = true;
    _show_tab();
}

// ---------------------------------------------------------------------------------------------------------------------
// Below the tabs

static Column& _add_section(Node& page, std::string title)
{
    auto& section = page.add<Column>(8);
    section.add<Label>(std::move(title), "HudTurnHelper").set_cut(true);
    return section;
}

static void _add_note(Node& column, std::string text)
{
    column.add<Label>(std::move(text), "HistoryEntryDetail").set_wrap(true);
}

static ListRow& _add_link(Node& tray, std::string title, std::string subtitle, std::string icon, std::string_view scene)
{
    auto& row = tray.add<ListRow>(std::move(title), std::move(subtitle));
    row.set_icon_name(std::move(icon));
    // The lambda keeps only a view of the scene's name, so the text behind it must last as long as
    // the row, as a literal does.
    row.pressed.connect(&row, [scene] { service<NavStack>().push(std::string(scene)); });
    return row;
}

void OwnProfile::_show_tab()
{
    // Must come before free_children(), which would otherwise destroy the links if the last tab
    // held them. _add_links moves them back when they are needed.
    _links.move_to(_aside);
    _tab_content.free_children();
    switch (_tabs.selected()) {
    case OVERVIEW:
        _add_games(_add_section(_tab_content, "Parties récentes"), RECENT_GAMES_SHOWN);
        _tab_content.add<AchievementPreview>();
        _add_links();
        break;
    case HISTORY:
        _add_games(_tab_content, _games.size());
        break;
    default:
        _add_friends();
    }
}

void OwnProfile::_add_games(Node& column, std::size_t most)
{
    if (!_has_loaded) {
        column.add<LoadingState>().set_show_spinner(false);
        return;
    }
    // An empty list has two meanings: with no error, the player has no online matches; otherwise
    // the error says why they are missing.
    if (_games.empty()) {
        _add_note(column, _games_error.empty() ? "Aucune partie en ligne pour l'instant." : _games_error);
        return;
    }
    auto& tray = column.add<Tray>();
    // The limit may exceed the number of matches: with 2 matches and a limit of 5, the loop stops
    // after 2.
    for (std::size_t i = 0; i < std::min(most, _games.size()); i++)
        tray.add<MatchRow>(_games[i]).match_pressed.connect(this, &MatchRow::open);
    _add_link(tray, "Voir tout l'historique", "", "trophy", MatchHistoryDoor::SCENE);
}

/// Only adds links to modules that are available.
void OwnProfile::_add_links()
{
    // This service may be missing, in which case the subtitle counts 0 groups.
    const auto* groups = find_service<PlayerGroups>();
    const std::string account =
        _network().has_account() ? _network().get_account_email() : "Créer un compte ou se connecter";
    struct PageLink {
        const char* title;
        std::string subtitle;
        const char* icon;
        std::string_view scene;
    };
    const PageLink links[] = {
        {"Mon identité", "Pays, cadre, badge, titre…", "id_card", CustomizationDoor::SCENE},
        {"Mes stickers", "Provocations à équiper", "sticker", StickersDoor::SCENE},
        {"Mes groupes", tr("%d groupe(s)", groups ? groups->count() : 0), "flag", "scenes/ui/social/groups_screen"},
        {"Confidentialité", "Qui peut vous inviter et vous écrire", "lock", "scenes/ui/social/privacy_screen"},
        {"Mon compte", account, "key", AccountDoor::SCENE},
    };
    auto& tray = _add_section(_tab_content, "Réglages").add<Tray>();
    for (const PageLink& link : links)
        if (is_open(link.scene))
            _add_link(tray, link.title, link.subtitle, link.icon, link.scene);
    if (!_network().has_account())
        return;
    // An account can be known while the player isn't authenticated. Then the sign-in links are
    // left out, but signing out is still offered.
    if (_network().is_authenticated()) {
        _links.refresh();
        _links.move_to(_tab_content);
    }
    // This button lives in the tab area, so it is destroyed and made anew whenever this tab is
    // rebuilt.
    _sign_out_button = &add_part<Button>(_tab_content, "LogoutButton", "", "CtaDestructive");
    _sign_out_button->set_minimum_size({0, 52});
    IconCatalog::decorate_button(*_sign_out_button, "Se déconnecter", "exit", 24);
    _sign_out_button->pressed.connect(this, &OwnProfile::_sign_out);
}

void OwnProfile::_add_friends()
{
    auto& social = service<SocialManager>();
    // The list below asks for rows by their index in this copy, so the copy may only change
    // together with the list. Both are renewed here, after _show_tab has removed the old list.
    _friends = social.get_friends();
    if (!social.is_available())
        return _add_note(_tab_content,
            _network().has_account() ? "Vérifie ta connexion, puis réessaie."
                                     : "Connecte-toi pour retrouver tes amis.");
    if (_friends.empty())
        return _add_note(_tab_content, "Aucun ami pour l'instant.");
    // Builds the row for one index on request. The name and presence are looked up at that time,
    // so building a row again is enough to update it.
    _friend_list = _tab_content.add<Tray>().add<LongList>(
        [this](int index) {
            const std::string& id = _friends[std::size_t(index)].id;
            const std::string name = service<PlayerIdentity>().resolve_entry(_friends[std::size_t(index)]);
            auto row = std::make_unique<ListRow>();
            // The title is left empty here, as set_player gives the row its name.
            row->set_row("", PresenceManager::status_label(service<PresenceManager>().get_presence(id)));
            row->set_player(name, id);
            // Captures copies, because a reference into _friends would dangle once the friends are
            // fetched again.
            row->pressed.connect(row.get(), [id, name] {
                ProfileDoor::pending_user_id = id;
                ProfileDoor::pending_display_name = name;
                service<NavStack>().push(std::string(ProfileDoor::SCENE));
            });
            return row;
        },
        0.f);
    _friend_list->reset(int(_friends.size()));
}

void OwnProfile::_refresh_friend(const std::string& user_id)
{
    const auto found = std::ranges::find(_friends, user_id, &FriendRecord::id);
    // The position in _friends is also the row's index: the third friend is row 2. Nothing happens
    // for a player who isn't in the copy, or without a list.
    if (_friend_list && found != _friends.end())
        _friend_list->change(int(found - _friends.begin()));
}

// ---------------------------------------------------------------------------------------------------------------------
// Actions

Task<> OwnProfile::_rename()
{
    // Without an account, the same button leads to the account screen, so the state is read at the
    // time of the press.
    if (!_network().has_account())
        co_return service<NavStack>().push(std::string(AccountDoor::SCENE));
    const auto naming = service<PlayerAccount>().ask_for_name();
    // The result is only read if the dialog ended with one. Otherwise the name stays empty, and
    // nothing is sent.
    const std::string name = co_await ended(naming) ? naming.result() : "";
    if (name.empty())
        co_return;
    // Keeps a second press from starting another change while this one is sent.
    _primary.set_disabled(true);
    const bool is_named = co_await _network().set_display_name_async(name);
    _primary.set_disabled(false);
    set_optional_text(_status, is_named ? "" : "Le pseudo n'a pas pu être enregistré. Réessaie plus tard.");
}

Task<> OwnProfile::_change_photo()
{
    const auto choice = service<PictureChoice>().choose_picture();
    // A choice that ends without a result counts as no change, which leaves the status line as it
    // was.
    const auto change = co_await ended(choice) ? choice.result() : PictureChoice::NONE;
    if (change != PictureChoice::NONE)
        set_optional_text(
            _status, change == PictureChoice::SAVED ? "Photo de profil mise à jour." : "Photo de profil supprimée.");
}

Task<> OwnProfile::_sign_out()
{
    // The tab may be rebuilt during the wait, which destroys the button. The weak reference shows
    // afterwards whether it still exists.
    const Weak<Button> button = _sign_out_button;
    button->set_disabled(true);
    co_await ended(service<PlayerAccount>().sign_out());
    if (button)
        button->set_disabled(false);
}
