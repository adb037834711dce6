/*
 * Loads the ranking for the chosen tab and shows it as a podium and a long list, with a copy of
 * the player's own row while the real one is out of sight. Choosing a tab, a change of player or a
 * new connection can lead to _load, which clears the screen, authenticates, fetches, and hands the
 * result to _set_standings. The podium, the rows and the own place all draw on _standings, and
 * _own is an index into it. _loads lets a load notice that a newer one or a reset has overtaken
 * it.
 */
#include "game/community/standings/ranking/leaderboard_screen.h"
#include "engine/base/amount.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/long_list.h"
#include "engine/ui/widgets/panel.h"
#include "game/community/standings/ranking/player_groups.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/table/sound/audio_manager.h"

static BackendTransport& _back_end()
{
    return service<BackendTransport>();
}

LeaderboardScreen::LeaderboardScreen()
    : _list(add_part<LongList>(_rows.add<Tray>(), "Standings", [this](int index) { return _make_row(index); }, 0.f))
{
    place(anchors::FULL);
    auto& ground = add<Panel>("Surface0");
    ground.place(anchors::FULL);
    // The initializers of the members have already added the other parts, so the ground has to
    // move to the front of the children to lie behind them.
    move_child(ground, 0);
    _content.place(anchors::FULL);
    _stage.set_horizontal(Align::FILL, 0.8f);
    _beside.set_horizontal(Align::FILL, 1);
    _tabs.set_fill(true);
    for (Control* part : std::initializer_list<Control*>{&_empty, &_scroll, &_loading})
        part->set_vertical(Align::FILL, 1);
    _own_place.set_variation("PaperRow");
    _own_place.set_theme(on_paper());
    _tabs.tab_selected.connect(this, &LeaderboardScreen::_choose);
    // Scrolling and a change in the list's length can both bring the own row into sight or out of
    // it.
    _scroll.scrolled.connect(this, &LeaderboardScreen::_update_own_place);
    _scroll.range_changed.connect(this, &LeaderboardScreen::_update_own_place);
    ScreenFrame::apply(&_content, &_bar);
    ButtonJuice::attach(*this);
}

void LeaderboardScreen::ready()
{
    AudioManager::choose(AudioManager::CLASSEMENT);
    Responsive::bind(this, [this] { _podium.find_place(_stage, _rows); });
    _back_end().player_changed.connect(this, [this] {
        if (_back_end().get_user_id().empty())
            _set_standings({}); // loading would create a guest account while the player is signing in
        else
            _load();
    });
    // A ranking that is already shown stays; only a screen with a message tries again.
    _back_end().socket_connected.connect(this, [this] {
        if (_empty.is_visible())
            _load();
    });
    _load();
}

// ---------------------------------------------------------------------------------------------------------------------
// Loading

void LeaderboardScreen::_choose(int filter)
{
    _filter = Filter(filter);
    _load();
}

Task<> LeaderboardScreen::_load()
{
    _set_standings({});
    // Must follow _set_standings, which shows the empty state when it clears the ranking.
    _show(_loading);
    // Must follow _set_standings too, because its end_all would end this load at once.
    const auto load = _loads.begin();
    const bool is_online = co_await _back_end().ensure_authenticated_async();
    // Checked after each wait for the server: here it spares an outdated load its fetch, and below
    // it keeps an old tab's ranking from replacing the new one.
    if (!load.is_current())
        co_return;
    Leaderboard standings;
    if (is_online)
        standings = co_await _fetch(_filter);
    if (!load.is_current())
        co_return;
    // This ends the current load as well, so is_current can't be asked from here on.
    _set_standings(standings.value_or(Standings()));
    // No value means that the server couldn't be reached, whereas an empty ranking means that
    // nobody is placed. This message replaces the one that _set_standings has just chosen.
    if (!standings)
        _explain("antenna", "Connexion requise", "Connexion au serveur impossible.");
    co_await next_frame(); // the rows are laid out then
    // Needs no check for a newer load, as it only reads the current _own and list.
    _update_own_place();
}

Task<Leaderboard> LeaderboardScreen::_fetch(Filter filter)
{
    // Only the first TOP_N places are fetched, so the player may be missing from them; _own is
    // then -1.
    if (filter == WORLD)
        co_return co_await _back_end().fetch_ranked_leaderboard_top_async(TOP_N);
    // The player comes first, so they are ranked along with the others, and ids[0] can be compared
    // with the members of the group below.
    std::vector<std::string> ids{_back_end().get_user_id()};
    auto& social = service<SocialManager>();
    // Without available friends or a group, the result is an empty ranking rather than no value,
    // so _explain_nothing can say what is needed.
    if (filter == FRIENDS && social.is_available()) {
        co_await social.refresh_friends_async();
        for (const FriendRecord& other : social.get_friends())
            ids.push_back(other.id);
    } else if (const std::string group = _group_id(); filter == GROUP && !group.empty()) {
        const GroupDetails details = co_await _back_end().fetch_group_details_async(group);
        // The player may be among the members and would otherwise be asked for twice.
        for (const GroupMember& member : details.members)
            if (member.user_id != ids[0])
                ids.push_back(member.user_id);
    } else
        co_return Standings();
    std::erase(ids, "");
    co_return co_await _back_end().fetch_ranked_leaderboard_for_owners_async(std::move(ids));
}

std::string LeaderboardScreen::_group_id()
{
    const auto* groups = find_service<PlayerGroups>();
    return groups ? groups->first_group_id() : "";
}

// ---------------------------------------------------------------------------------------------------------------------
// Display

void LeaderboardScreen::_set_standings(Standings standings)
{
    _loads.end_all();
    _standings = std::move(standings);
    // The player is found by id, not by name. _own must be known before the list is reset, since
    // _make_row uses it to mark the row.
    const auto own = std::ranges::find(_standings, _back_end().get_user_id(), &LeaderboardRecord::owner_id);
    _own = own == _standings.end() ? -1 : int(own - _standings.begin());
    _podium.show_standings(_standings);
    _list.reset(int(_standings.size()));
    _own_place.hide();
    if (_standings.empty())
        return _explain_nothing();
    _show(_scroll);
    if (_own < 0)
        return;
    _own_place.setup(own->rank, own->username, own->score, true);
    _own_place.set_user_id(own->owner_id);
    // The first place has nobody ahead and keeps its points as subtitle. Otherwise the gap to the
    // place before is shown: 940 points behind 1000 give 60. A tie gives 0, which takes the
    // singular like 1.
    if (_own > 0) {
        const auto behind = own[-1].score - own->score;
        _own_place.set_subtitle(
            tr(behind < 2 ? "%d point derrière %s" : "%d points derrière %s", amount_text(behind), own[-1].username));
    }
}

std::unique_ptr<LeaderboardRow> LeaderboardScreen::_make_row(int index)
{
    // Binds the fields by position, so this depends on their order in LeaderboardRecord.
    const auto& [rank, username, score, owner_id] = _standings[std::size_t(index)];
    auto row = std::make_unique<LeaderboardRow>();
    row->setup(rank, username, score, index == _own);
    row->set_user_id(owner_id);
    return row;
}

void LeaderboardScreen::_update_own_place()
{
    // _own is tested first, because -1 isn't a row that the list could look for.
    _own_place.set_visible(_own >= 0 && !_list.is_in_sight(_own));
}

// The part is recognised by its address. It must be one of these three, or all of them end up
// hidden.
void LeaderboardScreen::_show(const Control& part)
{
    for (Control* one : std::initializer_list<Control*>{&_loading, &_empty, &_scroll})
        one->set_visible(one == &part);
}

void LeaderboardScreen::_explain(const char* glyph, const char* title, const char* message)
{
    _empty.set_glyph(glyph);
    _empty.set_title(title);
    _empty.set_message(message);
    _show(_empty);
}

// The reason follows from the current tab. The last two branches are for FRIENDS, depending on
// whether friends are available to this player.
void LeaderboardScreen::_explain_nothing()
{
    if (_filter == WORLD)
        _explain(
            "leaderboard", "Classement vide", "Personne au classement pour l'instant — jouez une partie Classée !");
    else if (_filter == GROUP && _group_id().empty())
        _explain("flag", "Aucun groupe", "Rejoignez un groupe pour comparer votre classement avec ses membres.");
    else if (_filter == GROUP)
        _explain("flag", "Groupe non classé", "Personne de votre groupe n'a encore de score en Classé.");
    else if (service<SocialManager>().is_available())
        _explain("group", "Aucun ami classé", "Aucun de vos amis n'a encore de score en Classé.");
    else
        _explain("group", "Compte requis", "Créez un compte pour comparer votre classement avec vos amis.");
}
