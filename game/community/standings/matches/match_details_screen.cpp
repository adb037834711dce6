/*
 * Shows one finished match with its podium, course and ranking, and offers a rematch. ready()
 * takes the id from pending_match_id, and _look_up() searches the history page by page until it
 * ends in _show() or _fail(). _match_id guards this path: it is cleared when the player changes,
 * so an answer that arrives late is dropped. _show() keeps the other players and the variant for
 * _offer_rematch().
 */
#include "game/community/standings/matches/match_details_screen.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "game/community/standings/match_history_manager.h"
#include "game/community/standings/player_stats_manager.h"
#include "game/community/standings/ranking/podium.h"
#include "game/connections/invitations/rematch_modal.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/kit/tray.h"

static constexpr std::string_view SOCIAL_HUB = "scenes/ui/social/social_hub_screen";

static std::string _name_of(const MatchPlayer& player)
{
    return service<PlayerIdentity>().resolve(player.user_id, player.display_name);
}

static bool _is_me(const MatchPlayer& player)
{
    // Without the first check, a player without an id would count as the user whenever the
    // transport's id is empty too.
    return !player.user_id.empty() && player.user_id == service<BackendTransport>().get_user_id();
}

MatchDetailsScreen::MatchDetailsScreen()
    : ListPage("Partie"),
      _rematch(add_part<Button>(deck.add<Narrow>(560.f), "RematchButton", "", "CtaPrimary"))
{
    IconCatalog::decorate_button(_rematch, "Revanche", "refresh", 24);
    _rematch.pressed.connect(this, &MatchDetailsScreen::_offer_rematch);
}

void MatchDetailsScreen::ready()
{
    _match_id = pending_match_id;
    auto& transport = service<BackendTransport>();
    // Clearing the id makes a running search stop at its next answer, and keeps a later
    // reconnection from starting it again.
    transport.player_changed.connect(this, [this] {
        _match_id.clear();
        _fail("Cette partie n'est plus consultable.");
    });
    // Searches again only after a failure, when the empty state is showing. A match on display or
    // a search in progress is left alone.
    transport.socket_connected.connect(this, [this] {
        if (empty.is_visible() && !_match_id.empty())
            _look_up(_match_id);
    });
    if (_match_id.empty())
        _fail("Cette partie n'a pas pu être ouverte.");
    else
        _look_up(_match_id);
}

/// The back end searches one page of the player's matches at a time.
Task<> MatchDetailsScreen::_look_up(std::string match_id)
{
    show_loading();
    std::string cursor;
    // The limit bounds the number of requests for a match far back in the history. Reaching it
    // ends in the same message as a match that wasn't found.
    for (int page = 0; page < MAX_LOOKUP_PAGES; page++) {
        const auto found = co_await service<MatchHistoryManager>().fetch_details_async(match_id, cursor);
        // `match_id` is this search's own copy, while the member can change during the wait.
        if (match_id != _match_id) // another player has signed in
            co_return;
        if (found.ok && found.match)
            co_return _show(*found.match);
        // "not_found" covers only the page just searched, so the loop goes on. Any other error
        // ends the search with a message that suggests trying later.
        if (!found.ok && found.error != "not_found")
            co_return _fail("Détail indisponible pour le moment.");
        // An empty cursor means there are no more pages. An unchanged one would request the same
        // page again.
        if (found.cursor.empty() || found.cursor == cursor)
            break;
        cursor = found.cursor;
    }
    _fail("Cette partie n'est plus consultable.");
}

void MatchDetailsScreen::_fail(std::string message)
{
    // The podium can be in either the list or the stage, so both are emptied.
    list.free_children();
    stage.free_children();
    stage.hide();
    deck.hide();
    bar.set_title("Partie");
    bar.set_subtitle("");
    show_empty("folder", "Partie introuvable", std::move(message));
}

void MatchDetailsScreen::_show(const MatchDetails& match)
{
    // Stays "LOSS" if the user isn't among the players. The loop also collects the others for a
    // rematch, leaving out those without an id.
    std::string result = "LOSS";
    for (const MatchPlayer& player : match.players)
        if (_is_me(player))
            result = player.result;
        else if (!player.user_id.empty())
            _players.push_back(player);
    _variant = match.variant;
    bar.set_title(upper(MatchHistoryManager::result_label(result)));
    bar.set_subtitle(MatchHistoryManager::mode_label(match.game_mode));

    // Players without a placement are left off the podium but still appear in the ranking below.
    std::vector<LeaderboardRecord> first;
    for (const MatchPlayer& player : match.players)
        if (player.placement > 0)
            first.push_back({player.placement, _name_of(player), 0, player.user_id});
    auto& podium = list.add<Podium>();
    podium.show_standings(first);
    Responsive::bind(&podium, [this, &podium] { podium.find_place(stage, list); });
    _show_course(list.add<Section>("Déroulé").add<Tray>(), match);
    auto& ranking = list.add<Section>(tr("Classement (%d joueurs)", match.players.size())).add<Tray>();
    for (const MatchPlayer& player : match.players)
        _add_player(ranking, player);
    // Without another player who has an id, there is nobody to invite, so the rematch button is
    // hidden.
    deck.set_visible(!_players.empty());
    show_list();
}

void MatchDetailsScreen::_show_course(Node& tray, const MatchDetails& match)
{
    const auto& history = service<MatchHistoryManager>();
    const auto add_step = [&](std::string title, std::string subtitle, const char* icon) {
        auto& row = tray.add<ListRow>(std::move(title), std::move(subtitle));
        row.set_icon_name(icon);
        row.make_inert();
    };
    add_step("Début de la partie", history.format_when(match.started_at_ms), "timer");
    // Only "ABANDONED" adds a step here; a disconnection shows just as the player's result in the
    // ranking.
    for (const MatchPlayer& player : match.players)
        if (player.result == "ABANDONED")
            add_step(tr("%s a quitté la partie", _name_of(player)), "", "exit");
    if (!match.winner_id.empty()) {
        // A winner missing from the players is replaced by a record made from the id alone, so
        // that _name_of() can still look for a name. An empty winner_id adds no step at all.
        const auto winner = std::ranges::find(match.players, match.winner_id, &MatchPlayer::user_id);
        const MatchPlayer unknown{match.winner_id};
        add_step(tr("Victoire de %s", _name_of(winner == match.players.end() ? unknown : *winner)), "", "trophy");
    }
    add_step("Fin de la partie",
        tr("Durée %s  ·  %s", MatchHistoryManager::format_duration(match.duration_ms),
            history.format_when(match.ended_at_ms)),
        "finish_flag");
}

void MatchDetailsScreen::_add_player(Node& tray, const MatchPlayer& player)
{
    const bool is_me = _is_me(player);
    const std::string name = _name_of(player);
    auto& row = tray.add<ListRow>("", MatchHistoryManager::result_label(player.result));
    row.set_player(name, player.user_id);
    row.set_title(fmt::format(
        "{}  {}{}", PlayerStatsManager::format_placement(player.placement), name, is_me ? tr("  (vous)") : ""));
    row.set_rail(MatchHistoryManager::result_color(player.result));
    // The user's own row, players without an id and a closed ProfileDoor have no profile to open,
    // so the row doesn't react.
    if (is_me || player.user_id.empty() || !is_open<ProfileDoor>())
        return row.make_inert();
    // Copies the id and name, because `player` belongs to the search result, which is gone by the
    // time the row is pressed.
    row.pressed.connect(this, [id = player.user_id, name] {
        // The pending fields must be filled before the push, as they tell the profile whom to
        // show.
        ProfileDoor::pending_user_id = id;
        ProfileDoor::pending_display_name = name;
        service<NavStack>().push(std::string(ProfileDoor::SCENE));
    });
}

void MatchDetailsScreen::_offer_rematch()
{
    std::vector<RematchModal::Target> targets;
    // _players holds only others with an id, so each target can be addressed and the user isn't
    // invited.
    for (const MatchPlayer& player : _players)
        targets.push_back({player.user_id, player.display_name});
    auto& modal = add<RematchModal>();
    // Connected before the modal opens, so the signal that leads to the lobby can't be missed.
    modal.rematch_created.connect(this, [] { MatchEntry::enter_lobby(SOCIAL_HUB); });
    modal.open(targets, _variant);
}
