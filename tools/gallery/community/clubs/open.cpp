/*
 * Acts out small club histories at the gallery's in-process back end and opens the club screens on
 * the result. A node on the tree's root signs the player in, runs the scene's arrange function,
 * brings the player online, looks up the player's own club and only then pushes the screen.
 * Arrange functions build their situation from the node's helpers, which found clubs, create
 * players and report finished matches. Those helpers share two running counters, so that players
 * and matches stay distinct within a scene. The menu scene needs none of this.
 */
#include "tools/gallery/community/clubs/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/community/clubs/club_chat_screen.h"
#include "game/community/clubs/club_editor_screen.h"
#include "game/community/clubs/club_leaderboard_screen.h"
#include "game/community/clubs/club_manager.h"
#include "game/community/clubs/club_menu_modal.h"
#include "game/community/clubs/club_page.h"
#include "game/community/clubs/club_search_screen.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "server/accounts/accounts.h"
#include "server/clubs/clubs.h"
#include "server/matches/match_extra.h"
#include "tools/gallery/community/faces/choose_face.h"

namespace {

/// Creates the clubs that a scene needs at the back end, then opens the scene.
class Town final : public Node {
public:
    using Arrange = std::function<void(Town&)>;
    Town(Arrange arrange, std::string_view scene) : _arrange(std::move(arrange)), _scene(scene) { }

    // Returns the new club's id. The owner must already have an account.
    std::string found(const std::string& owner_id, Clubs::Club club);
    /// Creates the player's own club, with `count` members who have played matches.
    std::string found_own(Clubs::Role role, int count, Clubs::Club club);
    std::string meet();
    /// The opponent belongs to no club.
    void play(const std::string& user_id, int times);

    // Initialised as soon as the node is built, so the in-process network must exist by then; the
    // scene builder checks for it first. `clubs` is taken from `back_end` and has to stay declared
    // after it.
    BackEnd& back_end = service<InsideNetwork>().back_end();
    Clubs& clubs = back_end.part<Clubs>();
    std::string me;

private:
    void ready() override { _begin(); }
    Task<> _begin();

    const Arrange _arrange;
    const std::string _scene;
    // Numbers for the next player and the next match. They only go up, which keeps addresses and
    // match ids from repeating.
    int _people = 0, _matches = 0;
};

}

static Clubs::Club _cousins()
{
    return {.tag = "COUZ",
        .name = "Les Cousins du Six",
        .motto = "Qui perd fait la vaisselle.",
        .mode = ClubRules::MODE_OPEN,
        .emblem = {ClubEmblem::SHIELD, 23, 1, 11}};
}

Task<> Town::_begin()
{
    auto& network = service<NetworkManager>();
    co_await network.signup_email_async("mai@example.com", "12345678");
    co_await network.set_display_name_async("Maïmouna D.");
    // Set before the arrange function runs, because `found_own` and several scenes use it.
    me = network.get_user_id();
    // Groups the whole arrangement in one call. It comes before the player goes online and before
    // the club is looked up, so that both find the finished situation.
    back_end.calls.together([&] {
        choose_face(back_end, me, 7);
        _arrange(*this);
        return Reply();
    });
    co_await network.ensure_online_ready_async();
    co_await club_page::look_up_own(this);
    service<NavStack>().push(_scene);
}

std::string Town::meet()
{
    static constexpr const char* NAMES[] = {"Papi Gérard", "LeRoiDuDoubleSix_972", "Awa", "Inès", "Tonton Bakary"};
    const int number = _people++;
    const std::string id = back_end.part<Accounts>().create({"email", fmt::format("{}@example.com", number)});
    back_end.part<Accounts>().rename(
        id, std::string(NAMES[number % 5]) + (number < 5 ? "" : fmt::format(" {}", number)));
    if (number < 6) // drawing faces takes a while, so only the first players get one
        choose_face(back_end, id, number * 5);
    return id;
}

std::string Town::found(const std::string& owner_id, Clubs::Club club)
{
    club.owner_id = owner_id;
    return clubs.create(club);
}

// Returns the club's id. The player founds the club as its owner; for another role a new player
// founds it and the player joins.
std::string Town::found_own(Clubs::Role role, int count, Clubs::Club club)
{
    const std::string id = found(role == Clubs::OWNER ? me : meet(), std::move(club));
    if (role != Clubs::OWNER)
        clubs.join(id, me);
    // Raises the player for `ADMIN` only; with the other roles this passes false.
    clubs.set_admin(id, me, role == Clubs::ADMIN);
    // `count` is the size to reach, so those who already belong are included in it. A club that is
    // larger already gets nobody new.
    while (clubs.member_count(id) < count)
        clubs.join(id, meet());
    // Each call also creates a rival. In a club of nine that includes the player, this makes nine
    // rivals and 5 + 8 = 13 matches.
    for (const std::string& member : clubs.members(id))
        play(member, member == me ? 5 : 1);
    clubs.add_points(id, 10'900);
    return id;
}

void Town::play(const std::string& user_id, int times)
{
    // One rival serves for all the matches of this call.
    const std::string rival = meet();
    for (int i = 0; i < times; i++) {
        // Nobody plays this match: it is written down as finished, with `user_id` in first place
        // and the rival in second.
        const MatchFacts match{.id = fmt::format("match {}", _matches++),
            .mode = "quick",
            .players = {{.user_id = user_id, .seat = 0, .place = 1, .turns = 20},
                {.user_id = rival, .seat = 2, .place = 2, .turns = 20}}};
        // Tells the back end's `MatchExtra` parts directly, in place of a real match's end.
        for (MatchExtra* extra : back_end.all<MatchExtra>())
            extra->ended(match);
    }
}

/// Fills every part of the club's page, with long texts.
static void _arrange_busy(Town& town)
{
    Clubs::Club club = _cousins();
    club.name = "Mamadou et Compagnie WWW";
    club.tag = "WMWM";
    club.motto = "Rira bien qui rira le dernier, dit Mamie en lançant ses dés.";
    club.announcement = "Dimanche à 18 h, grand match contre les Lions de Lomé : soyez tous là, et que chacun apporte "
                        "un gâteau, sauf Papi Gérard, on se souvient du dernier !";
    // The player is the chief of 29 members, and two more players ask to join.
    const std::string id = town.found_own(Clubs::OWNER, 29, club);
    for (int i = 0; i < 2; i++)
        town.clubs.ask({town.meet(), id, "", ""});
}

static void _arrange_many(Town& town)
{
    static constexpr const char* NAMES[] = {"Les Lions de Lomé", "Mamadou et Compagnie WWW", "Les Cousins du Six",
        "Dimanche chez Mamie", "La Bande à Bakary"};
    for (int i = 0; i < 40; i++) {
        const std::string owner = town.meet();
        // The tags run from "CA0" to "CD9", which tells clubs of the same name apart. Without the
        // cast to `char` the letter would be printed as a number: 23 would give "C673" instead of
        // "CC3".
        town.found(owner,
            {.tag = fmt::format("C{}{}", char('A' + i / 10), i % 10),
                .name = NAMES[i % 5],
                .motto = i % 3 == 0 ? "Rugir ensemble" : "",
                .mode = i % 4 == 0 ? ClubRules::MODE_REQUEST : ClubRules::MODE_OPEN,
                .emblem = ClubEmblem::random_emblem()});
        // One to five matches, so the clubs do not all have the same results.
        town.play(owner, 1 + i % 5);
    }
    // The player belongs to a club as well, a small one beside the forty others.
    town.found_own(Clubs::MEMBER, 2, _cousins());
}

void open_gallery_clubs(Tree& tree)
{
    const auto add = [&tree](const std::string& name, Town::Arrange arrange, std::string_view scene = ClubDoor::SCENE) {
        scenes::add("scenes/test/club_" + name, [&tree, arrange = std::move(arrange), scene] {
            // Building a `Town` without the in-process network would fail in its field
            // initialisers.
            if (find_service<InsideNetwork>())
                tree.root().add<Town>(arrange, scene);
            return std::make_unique<Control>();
        });
    };
    add("none", [](Town&) { });
    add("asked", [](Town& town) { town.clubs.ask({town.me, town.found(town.meet(), _cousins()), "", ""}); });
    add("other", [](Town& town) {
        // The page is pushed after the arrangement, so the door's fields are set in time.
        ClubDoor::pending_group_id = town.found(town.meet(), _cousins());
        ClubDoor::pending_ref = "MA2FK";
    });
    add("member", [](Town& town) { town.found_own(Clubs::MEMBER, 9, _cousins()); });
    add("chief", [](Town& town) { town.found_own(Clubs::OWNER, 1, _cousins()); });
    add("busy", _arrange_busy);
    add("search", _arrange_many, ClubSearchScreen::SCENE);
    add("board", _arrange_many, ClubLeaderboardScreen::SCENE);
    add("new", [](Town&) { }, ClubEditorScreen::SCENE);
    for (const Clubs::Role role : {Clubs::OWNER, Clubs::ADMIN})
        add(
            fmt::format("edit_{}", Clubs::name_of(role)),
            [role](Town& town) {
                ClubEditorScreen::pending_mode = ClubEditorScreen::MODE_EDIT;
                town.found_own(role, 5, _cousins());
            },
            ClubEditorScreen::SCENE);
    for (const bool is_silent : {true, false})
        add(
            is_silent ? "chat_empty" : "chat",
            [is_silent](Town& town) {
                // Assigns from right to left: the new club's id goes to the chat screen first and
                // then to `id`.
                const std::string id = ClubChatScreen::pending_club_id = town.found_own(Clubs::MEMBER, 4, _cousins());
                const std::vector<std::string> members = town.clubs.members(id);
                // The silent variant never enters the loop. Otherwise the members take turns: with
                // four of them, the six messages come from 0, 1, 2, 3, 0 and 1.
                for (int i = 0; i < 6 && !is_silent; i++)
                    town.back_end.part<Messages>().write(id, members[std::size_t(i) % members.size()],
                        i % 2 ? "J'apporte le gâteau." : "On remet ça dimanche ?", std::to_string(i));
            },
            ClubChatScreen::SCENE);
    scenes::add("scenes/test/club_menu", [] {
        auto layer = std::make_unique<Control>();
        layer->place(anchors::FULL);
        layer->add<ClubMenuModal>().open_menu("LeRoiDuDoubleSix_972",
            {{"profile", "Voir le profil"}, {"demote", "Retirer le grade de lieutenant"},
                {"transfer", "Nommer chef du club", true}, {"kick", "Exclure du club", true}});
        return layer;
    });
}
