/*
 * Puts the player into sample club situations and opens the club screens on them. Each scene but
 * the menu hangs a node on the tree's root and returns an empty control; the node signs the player
 * in, asks its arrange function for a record, installs that in the club manager and pushes the
 * screen. The club records are written by hand, while their members are accounts created at the
 * in-process back end. Arrange functions also set the screens' static pending fields, because they
 * run just before the push.
 */
#include "tools/gallery/clubhouse/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/clubhouse/club_chat_screen.h"
#include "game/clubhouse/club_editor_screen.h"
#include "game/clubhouse/club_menu_modal.h"
#include "game/clubs/club_manager.h"
#include "game/navigation/doors.h"
#include "game/navigation/nav_stack.h"
#include "game/online/session/inside_network.h"
#include "game/online/session/network_manager.h"
#include "server/accounts/accounts.h"
#include "tools/gallery/faces/choose_face.h"

namespace {

/// Signs the player in, gives him a club or none, and shows a screen.
class Visit final : public Node {
public:
    using Arrange = std::function<ClubRecord()>;
    Visit(Arrange arrange, std::string_view scene) : _arrange(std::move(arrange)), _scene(scene) { }

private:
    void ready() override { _begin(); }
    Task<> _begin()
    {
        auto& network = service<NetworkManager>();
        co_await network.signup_email_async("mai@example.com", "12345678");
        co_await network.ensure_online_ready_async();
        // Must follow the sign-in, because `_own` reads the player's user id from the network
        // manager.
        ClubRecord club = _arrange();
        // A record without a role is not the player's club: the manager then gets an empty club
        // and a card made from the record. With a role it gets the record itself and an empty
        // card.
        const bool is_asked = club.role.empty(); // to let him in
        service<ClubManager>().install(is_asked ? ClubRecord() : club, is_asked ? ClubCard(club) : ClubCard());
        service<NavStack>().push(std::string(_scene));
    }

    const Arrange _arrange;
    // A copy of its own, since the push happens only after several suspensions.
    const std::string _scene;
};

}

static constexpr std::int64_t HOUR = 3'600'000;

// Creates `count` accounts, numbered from `first`, and returns them as members. The number goes
// into the address, so two ranges in one scene must not overlap: `_busy` uses 0 to 28, then 30 and
// 31. A `count` of 0 gives an empty list.
static std::vector<ClubMember> _meet(int count, int first)
{
    static constexpr const char* NAMES[] = {"Papi Gérard", "LeRoiDuDoubleSix_972", "Awa", "Inès", "Tonton Bakary"};
    BackEnd& back_end = dynamic_cast<InsideNetwork&>(service<Network>()).back_end();
    std::vector<ClubMember> all;
    // `all` is captured by reference and returned right after, so this relies on the calls having
    // run by the time `together` returns.
    back_end.calls.together([&] {
        for (int i = first; i < first + count; i++) {
            // The five names repeat with the number attached, so 7 becomes "Awa 7".
            const std::string name = std::string(NAMES[i % 5]) + (i < 5 ? "" : fmt::format(" {}", i));
            const std::string id = back_end.part<Accounts>().create({"email", fmt::format("club{}@example.com", i)});
            back_end.part<Accounts>().rename(id, name);
            if (i < 6)
                choose_face(back_end, id, i * 5);
            all.push_back({id, name, i == 1 ? ClubRules::ROLE_ADMIN : ClubRules::ROLE_MEMBER});
        }
        return Reply();
    });
    return all;
}

static ClubRecord _cousins()
{
    ClubRecord club;
    club.group_id = "cousins";
    club.tag = "COUZ";
    club.name = "Les Cousins du Six";
    club.motto = "Qui perd fait la vaisselle.";
    club.mode = ClubRules::MODE_OPEN;
    club.level = 7;
    club.emblem = {ClubEmblem::SHIELD, 23, 1, 11};
    return club;
}

static ClubRecord _own(int count, const std::string& role)
{
    ClubRecord club = _cousins();
    club.role = role;
    // The player is one of the `count`, so a club of 1 meets nobody.
    club.members = _meet(count - 1, 0);
    const std::string me = service<NetworkManager>().get_user_id();
    club.members.insert(club.members.begin(), {me, "Maïmouna D.", role});
    club.member_count = count;
    club.prestige = 1320;
    club.rank_week = 18;
    club.recruit_code = "MA2FK";
    const std::int64_t now = Tree::current().clock().unix_milliseconds();
    ClubProgress progress{7, 11'210, 10'500, 14'000, now + 54 * HOUR, {"2027-01-04", 610, 7}, {}, {}};
    // A reference, so the next lines fill `progress` itself, which is copied into the club at the
    // end.
    ClubWeek& week = progress.week;
    week.active = true;
    week.chests = {{"bronze", 280, true, true, false, {15, 5}}, {"silver", 560, true, false, true, {20, 7}},
        {"gold", 840, false, false, false, {25, 10}}};
    if (role == ClubRules::ROLE_OWNER)
        week.chief = {ClubRules::CHIEF_TIER, 840, false, false, false, {60}, 12};
    // The value falls as the list grows: 90, 70, 50. The smaller of 3 and `count` keeps `first`
    // within the members when the chief is alone.
    for (const ClubMember& member : std::span(club.members).first(std::size_t(std::min(3, count))))
        progress.top.push_back({member.user_id, 90 - int(progress.top.size()) * 20});
    club.progress = progress;
    return club;
}

/// Much is going on at once, and all of it has long words.
static ClubRecord _busy()
{
    ClubRecord club = _own(30, ClubRules::ROLE_OWNER);
    club.tag = "WMWM";
    club.name = "Mamadou et Compagnie WWW";
    club.motto = "Rira bien qui rira le dernier, dit Mamie en lançant ses dés.";
    club.announcement =
        "Dimanche à 18 h, grand match contre les Lions de Lomé : soyez tous là, et que chacun apporte un gâteau, "
        "sauf Papi Gérard, on se souvient du dernier !";
    club.requests = _meet(2, 30);
    // Needs the progress that `_own` has filled in; last week becomes a copy of the current one.
    club.progress->prev_week = club.progress->week;
    club.my_recruit = {.status = "pending",
        .recruiter_name = "LeRoiDuDoubleSix_972",
        .games = 4,
        .opponents = 3,
        .expires_at_ms = club.progress->week_ends_at_ms + 400 * HOUR,
        .gift = {100, 5}};
    return club;
}

void open_gallery_clubhouse(Tree& tree)
{
    const auto add = [&tree](
                         const std::string& name, Visit::Arrange arrange, std::string_view scene = ClubDoor::SCENE) {
        // The builder keeps a reference to the tree, which must therefore outlive the registered
        // scenes.
        scenes::add("scenes/test/club_" + name, [&tree, arrange = std::move(arrange), scene] {
            tree.root().add<Visit>(arrange, scene);
            return std::make_unique<Control>();
        });
    };
    add("none", [] { return ClubRecord(); });
    add("asked", [] {
        ClubRecord club = _cousins();
        club.role.clear();
        club.member_count = 23;
        return club;
    });
    add("member", [] { return _own(23, ClubRules::ROLE_MEMBER); });
    add("chief", [] { return _own(1, ClubRules::ROLE_OWNER); });
    add("busy", _busy);
    add("new", [] { return ClubRecord(); }, ClubEditorScreen::SCENE);
    for (const char* role : {ClubRules::ROLE_OWNER, ClubRules::ROLE_ADMIN})
        add(
            fmt::format("edit_{}", role),
            [role] {
                ClubEditorScreen::pending_mode = ClubEditorScreen::MODE_EDIT;
                return _own(5, role);
            },
            ClubEditorScreen::SCENE);
    add(
        "chat",
        [] {
            // Must equal the `group_id` that `_cousins` sets.
            ClubChatScreen::pending_club_id = "cousins";
            return _own(5, ClubRules::ROLE_MEMBER);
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
