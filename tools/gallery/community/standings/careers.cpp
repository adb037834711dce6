/*
 * Registers scenes for the ranking, the match history, the details of a match and the country
 * picker. A Career node under the root signs the player in, creates the people of a fixed table as
 * friends, and records finished matches straight in the gallery's own back end. Friends come
 * before matches, because matches pick their players by position in that table. Only at the end
 * does it open the screen whose path it was given.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/panel.h"
#include "game/community/standings/matches/match_details_screen.h"
#include "game/community/standings/matches/match_history_screen.h"
#include "game/community/standings/ranking/leaderboard_screen.h"
#include "game/connections/countries/country_picker.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/top_bar.h"
#include "server/accounts/accounts.h"
#include "server/friends/friends.h"
#include "server/matches/match_extra.h"
#include "tools/gallery/community/faces/choose_face.h"
#include "tools/gallery/community/standings/open.h"

namespace {

// One row of PEOPLE. The country may be empty, for a player without one.
struct Acquaintance {
    const char *name, *country;
    int face; ///< -1 for none
};

/// Signs the player in, adds `matches` finished matches, each against three friends, then opens a screen.
class Career final : public Node {
public:
    Career(int matches, std::string scene) : _matches(matches), _scene(std::move(scene)) { }

private:
    void ready() override { _live(); }
    Task<> _live();
    void _meet(const Acquaintance& friendly);
    void _play(int number);

    const int _matches;
    const std::string _scene;
    BackEnd* _back_end = nullptr;
    std::string _me;
    // Ids in the order of PEOPLE, so that an index means the same person in both.
    std::vector<std::string> _friends;
};

/// Shows the country picker as a screen.
class CountryScreen final : public Control {
public:
    CountryScreen()
    {
        place(anchors::FULL);
        add<Panel>("Surface0").place(anchors::FULL);
        auto& content = add<Margin>();
        content.place(anchors::FULL);
        content.add<CountryPicker>();
        ScreenFrame::apply(&content, &add<TopBar>("Pays"));
    }
    static constexpr char SCENE[] = "scenes/test/country_picker";
};

}

/// The strongest player comes first.
static constexpr Acquaintance PEOPLE[] = {{"Tonton Ousmane", "SN", 28}, {"Zoé & Tom", "CA", 8},
    {"Jean-Baptiste", "CH", 9}, {"Éloïse", "FR", 14}, {"LeRoiDuDoubleSix_972", "MQ", 20},
    {"Grand-mère Françoise", "BE", 3}, {"Awa", "CI", 13}, {"Nguyễn Minh Khai", "VN", 26}, {"Ti-Jean", "HT", 12},
    {"Yacine", "DZ", 11}, {"Joueur sans pays", "", -1}, {"Papi Gérard", "FR", 18}, {"Fatou", "ML", 21},
    {"Théodore-Alexandre", "LU", 32}, {"Inès", "MA", 2}, {"Manon", "RE", 16}, {"Kofi", "GH", 10}, {"Léa", "INTL", 15},
    {"Mehdi", "TN", 22}, {"Rose", "GP", 23}, {"Oumar", "GN", 4}, {"Sacha", "MC", 24}, {"Lucie", "PF", 33},
    {"Noé", "NC", 25}};

Task<> Career::_live()
{
    auto* inside = find_service<InsideNetwork>();
    if (!inside)
        co_return;
    _back_end = &inside->back_end();
    auto& network = service<NetworkManager>();
    co_await network.signup_email_async("mai@example.com", "12345678");
    co_await network.set_display_name_async("Maïmouna D.");
    co_await network.set_account_country_async("SN");
    _me = network.get_user_id();
    choose_face(*_back_end, _me, 7);
    co_await network.fetch_account_async();
    for (const Acquaintance& friendly : PEOPLE)
        _meet(friendly);
    for (int i = 0; i < _matches; i++)
        _play(i);
    co_await network.ensure_online_ready_async(); // late, to avoid a notice about each new friend
    // Names the latest match, "match-99" out of 100. With no matches it becomes "match--1", which
    // does not exist, so "details_0" shows the screen without a match.
    MatchDetailsScreen::pending_match_id = fmt::format("match-{}", _matches - 1);
    service<NavStack>().reset(_scene, {std::string(NavStack::MAIN_MENU_SCENE)});
}

void Career::_meet(const Acquaintance& friendly)
{
    auto& accounts = _back_end->part<Accounts>();
    // The number of friends so far makes each address unique, as the id is added to the list at
    // the end.
    const std::string id = accounts.create({"email", fmt::format("{}@example.com", _friends.size())});
    accounts.rename(id, friendly.name);
    const std::string token = text_in(accounts.open_session(id), "token");
    _back_end->calls.take(
        {.name = "update_account", .text = Json{{"location", friendly.country}}.dump(), .token = token},
        [](int, const std::string&) { });
    auto& friends = _back_end->part<Friends>();
    // Added in both directions, since one alone would only be a request.
    friends.add(id, _me);
    friends.add(_me, id);
    if (friendly.face >= 0)
        choose_face(*_back_end, id, friendly.face);
    _friends.push_back(id);
}

void Career::_play(int number)
{
    constexpr std::int64_t HOUR = 3'600'000;
    // Matches lie seven hours apart, and the last one ended 20 minutes ago. Out of 100, number 0
    // ended 693 hours and 20 minutes ago.
    const std::int64_t end = _back_end->clock.unix_milliseconds() - 7 * HOUR * (_matches - 1 - number) - HOUR / 3;
    MatchFacts match{.id = fmt::format("match-{}", number),
        .mode = number % 3 == 1 ? "quick" : "ranked",
        .began_at_ms = end - HOUR / 4,
        .ended_at_ms = end};
    // Stronger friends are 0 to 6 and weaker ones 8 to 22, and 23 joins every match, so PEOPLE
    // needs at least 24 entries.
    const int stronger = number % 7, weaker = 8 + number % 15;
    // Listed from first to last. The player comes second, except in every fourth match, where he
    // changes places with friend 23 and comes last.
    for (const std::string& id : {_friends[std::size_t(stronger)], number % 4 == 0 ? _friends[23] : _me,
             _friends[std::size_t(weaker)], number % 4 == 0 ? _me : _friends[23]})
        match.players.push_back({.user_id = id, .seat = int(match.players.size()), .turns = 20});
    // Seats are already given and move along with the players, while places are set below. In
    // match 5 the player thus wins from seat 1; in match 0 friend 23 wins and the player stays
    // last.
    if (number % 5 == 0)
        std::swap(match.players[0], match.players[1]);
    for (int i = 0; i < 4; i++)
        match.players[std::size_t(i)].place = i + 1;
    // In every second match the last player was thrown out for being too slow. In matches 0, 4, 8
    // and so on that is the player himself.
    if (number % 2 == 0)
        match.players[3].left_because = "timeout_ejected";
    _back_end->calls.together([&] {
        // Nothing was really played, so each MatchExtra is told of the end directly.
        for (MatchExtra* extra : _back_end->all<MatchExtra>())
            extra->ended(match);
        return Reply();
    });
}

void open_gallery_standings(Tree& tree)
{
    // Registered under its own path because "scenes/test/country" signs the player in first and
    // then has Career open this one.
    scenes::add<CountryScreen>(CountryScreen::SCENE);
    const auto add = [&tree](std::string path, int matches, std::string_view scene) {
        // The lambda keeps its own string, since it runs long after the view was passed in.
        scenes::add("scenes/test/" + path, [&tree, matches, scene = std::string(scene)] {
            tree.root().add<Career>(matches, scene);
            return std::make_unique<Control>();
        });
    };
    for (const int matches : {0, 1, 100}) {
        add(fmt::format("ranking_{}", matches), matches, LeaderboardScreen::SCENE);
        add(fmt::format("history_{}", matches), matches, MatchHistoryScreen::SCENE);
        add(fmt::format("details_{}", matches), matches, MatchDetailsScreen::SCENE);
    }
    add("country", 0, CountryScreen::SCENE);
}
