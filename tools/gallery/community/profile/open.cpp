/*
 * Registers scenes that show the profile page in different states. Each adds a Visit under the
 * root, which signs the player in, or stays a guest, and for the richer kinds writes friends and
 * finished matches straight into the gallery's own back end. Only then does it push ProfileScreen,
 * so the page finds its data complete.
 */
#include "tools/gallery/community/profile/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/community/profile/profile_screen.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/nav_stack.h"
#include "server/accounts/accounts.h"
#include "server/friends/friends.h"
#include "server/matches/match_extra.h"
#include "tools/gallery/community/faces/choose_face.h"

namespace {

/// Signs the player in and opens a profile page.
class Visit final : public Node {
public:
    // The order counts: `_whose >= REGULAR` gives friends and matches to REGULAR and all kinds
    // after it, so GUEST and NEWCOMER must stay in front.
    enum Whose { GUEST, NEWCOMER, REGULAR, LONG_NAME, FRIEND, PRIVATE, OFFLINE };
    explicit Visit(Whose whose) : _whose(whose) { }

private:
    void ready() override { _go(); }
    Task<> _go();
    static std::string _meet(BackEnd& back_end, const char* name, int face);
    static void _play(BackEnd& back_end, std::vector<std::string> ids, int number);

    const Whose _whose;
};

}

Task<> Visit::_go()
{
    constexpr int MATCHES = 100;
    auto* inside = find_service<InsideNetwork>();
    if (!inside)
        co_return;
    auto& network = service<NetworkManager>();
    if (_whose != GUEST)
        co_await network.signup_email_async("mai@example.com", "12345678");
    // A guest skipped the sign-up above, so this is the step that gives him a user id.
    co_await network.ensure_authenticated_async();
    if (_whose != GUEST) {
        co_await network.set_display_name_async(_whose == LONG_NAME ? "LeRoiDuDoubleSix_972" : "Maïmouna D.");
        co_await network.set_account_country_async("SN");
    }
    // Index 0 is the player. From REGULAR on, 1 is Papi Gérard, 2 LeRoiDuDoubleSix_972 and 3 Awa;
    // the code below relies on these places.
    std::vector<std::string> ids{network.get_user_id()};
    BackEnd& back_end = inside->back_end();
    for (const auto& [name, face] : {std::pair("Papi Gérard", 18), {"LeRoiDuDoubleSix_972", 20}, {"Awa", 21}})
        if (_whose >= REGULAR)
            ids.push_back(_meet(back_end, name, face));
    if (_whose >= REGULAR) {
        choose_face(back_end, ids[0], 7);
        co_await network.fetch_account_async();
    }
    for (int i = 0; i < MATCHES && _whose >= REGULAR; i++)
        _play(back_end, ids, i);
    co_await network.ensure_online_ready_async(); // late, to avoid a notice about each new friend
    co_await service<SocialManager>().refresh_friends_async();
    // Must be set before the screen is pushed. FRIEND shows index 2 and PRIVATE index 3; the other
    // kinds leave it alone.
    if (_whose == FRIEND || _whose == PRIVATE)
        ProfileScreen::pending_user_id = ids[_whose == FRIEND ? 2 : 3];
    if (_whose == PRIVATE) {
        // Only the owner can hide her statistics, so a session is opened in Awa's name to make the
        // call.
        const std::string token = text_in(back_end.part<Accounts>().open_session(ids[3]), "token");
        back_end.calls.take({.name = "rpc_set_privacy_settings", .text = R"({"stats": "NOBODY"})", .token = token},
            [](int, const std::string&) { });
    }
    // Comes after all calls that need the connection. The other kinds pass false.
    inside->set_cut(_whose == OFFLINE);
    service<NavStack>().push(std::string(ProfileScreen::SCENE));
}

/// Creates a player with an account, who is the player's friend, and returns the id.
std::string Visit::_meet(BackEnd& back_end, const char* name, int face)
{
    const std::string me = service<NetworkManager>().get_user_id();
    const std::string id = back_end.part<Accounts>().create({"email", std::string(name) + "@example.com"});
    back_end.part<Accounts>().rename(id, name);
    choose_face(back_end, id, face);
    // One add is only a request; the second, in the other direction, makes the two friends.
    back_end.part<Friends>().add(id, me);
    back_end.part<Friends>().add(me, id);
    return id;
}

// Records a finished match without playing it. `ids` must hold four players and is a copy, because
// it gets rotated.
void Visit::_play(BackEnd& back_end, std::vector<std::string> ids, int number)
{
    constexpr std::int64_t HOUR = 3'600'000;
    MatchFacts match{.id = fmt::format("match-{}", number), .mode = number % 3 == 1 ? "quick" : "ranked"};
    // Match 0 ended 100 hours ago and match 99 one hour ago; each lasted 15 minutes.
    match.ended_at_ms = back_end.clock.unix_milliseconds() - HOUR * (100 - number);
    match.began_at_ms = match.ended_at_ms - HOUR / 4;
    // The shift runs 0, 3, 2, 1 and repeats, so the player, first in `ids`, finishes 1st, 2nd, 3rd
    // and 4th in turn.
    std::ranges::rotate(ids, ids.begin() + number * 7 % 4);
    for (int i = 0; i < 4; i++)
        match.players.push_back({.user_id = ids[std::size_t(i)], .seat = i, .place = i + 1, .turns = 20});
    back_end.calls.together([&] {
        for (MatchExtra* extra : back_end.all<MatchExtra>())
            extra->ended(match);
        return Reply();
    });
}

void open_gallery_profile(Tree& tree)
{
    const auto add = [&tree](const char* path, Visit::Whose whose) {
        scenes::add(path, [&tree, whose] {
            tree.root().add<Visit>(whose);
            return std::make_unique<Control>();
        });
    };
    add("scenes/test/profile_guest", Visit::GUEST);
    add("scenes/test/profile_new", Visit::NEWCOMER);
    add("scenes/test/profile", Visit::REGULAR);
    add("scenes/test/profile_long", Visit::LONG_NAME);
    add("scenes/test/profile_friend", Visit::FRIEND);
    add("scenes/test/profile_private", Visit::PRIVATE);
    add("scenes/test/profile_offline", Visit::OFFLINE);
}
