/*
 * Surrounds the player with friends, groups, invitations and blocked players, and opens the
 * screens and dialogs that deal with them. A node on the tree's root signs the player in, fills
 * the back end in one grouped call, goes online, refreshes the friends and groups, and then hands
 * itself to the scene's last step. That step reads the node's `group` and `friends` to know what
 * to open. Most scenes exist for 0, 1 and 200 friends, to show an empty, a minimal and a crowded
 * screen.
 */
#include "tools/gallery/community/groups/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/community/groups/create_group_modal.h"
#include "game/community/groups/group_manager.h"
#include "game/community/groups/invite_friends_modal.h"
#include "game/community/groups/member_actions_modal.h"
#include "game/community/groups/rename_group_modal.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/connections/safety/blocked_screen.h"
#include "game/connections/safety/privacy_screen.h"
#include "game/connections/safety/report_modal.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "server/accounts/accounts.h"
#include "server/friends/friends.h"
#include "server/groups/groups.h"
#include "tools/gallery/community/faces/choose_face.h"

namespace {

/// Gives the player `count` friends, groups, invitations and blocked players, then opens a screen.
class Company final : public Node {
public:
    using Then = std::function<void(Company&)>;
    Company(int count, Then then) : _count(count), _then(std::move(then)) { }

    // The group created last, or empty if the count is 0.
    std::string group;
    // The friends' ids in the order of their creation; there are exactly `_count` of them after
    // `_meet`.
    std::vector<std::string> friends;

private:
    void ready() override { _gather(); }
    Task<> _gather();
    void _meet(BackEnd& back_end, const std::string& me);

    const int _count;
    const Then _then;
};

}

Task<> Company::_gather()
{
    auto* inside = find_service<InsideNetwork>();
    if (!inside)
        co_return;
    auto& network = service<NetworkManager>();
    co_await network.signup_email_async("mai@example.com", "12345678");
    co_await network.set_display_name_async("Maïmouna D.");
    BackEnd& back_end = inside->back_end();
    // The player's id is read in here, so the sign-in has to come first.
    back_end.calls.together([&] {
        _meet(back_end, network.get_user_id());
        return Reply();
    });
    co_await network.ensure_online_ready_async();
    // The client's lists are fetched before the last step, so that the screens open on what
    // `_meet` has created.
    co_await service<SocialManager>().refresh_friends_async();
    co_await service<GroupManager>().synchronize_async();
    _then(*this);
}

void Company::_meet(BackEnd& back_end, const std::string& me)
{
    static constexpr const char* NAMES[] = {"Papi Gérard", "LeRoiDuDoubleSix_972", "Awa", "Inès", "Tonton Bakary"};
    static constexpr const char* GROUPS[] = {"Les Dés Pipés", "Dimanche chez Mamie", "Cousins", "Équipe du midi"};
    static constexpr const char* AVATARS[] = {"🎲", "👑", "🍀", "🚀"};
    auto& accounts = back_end.part<Accounts>();
    auto& friendships = back_end.part<Friends>();
    auto& groups = back_end.part<Groups>();
    // The number decides the address, the name and the face, so it must not be used twice in a
    // scene.
    const auto meet = [&](int number) {
        const std::string id = accounts.create({"email", fmt::format("{}@example.com", number)});
        accounts.rename(id, std::string(NAMES[number % 5]) + (number < 5 ? "" : fmt::format(" {}", number)));
        if (number < 12 && number % 4 > 0) // drawing faces takes a while, so only some players get one
            choose_face(back_end, id, number % 36);
        return id;
    };
    choose_face(back_end, me, 7);
    // Each round creates two players: a friend with number i and a blocked one with i + `_count`.
    // With 200, the friends are 0 to 199 and the blocked players 200 to 399.
    for (int i = 0; i < _count; i++) {
        const std::string id = friends.emplace_back(meet(i));
        friendships.add(id, me);
        friendships.add(me, id);
        friendships.block(me, meet(i + _count));
        // The friend creates a group of his own and invites the player, who does not join it, so
        // the invitation stays open.
        groups.invite(groups.create(id, GROUPS[i % 4], AVATARS[i % 4]), me, id);
    }
    // At most ten groups that the player belongs to. Rounds 1, 4 and 7 are created by the first
    // friend, the others by the player. The last round is 0 or 9 for the counts used here, so
    // `group` ends up as one of the player's own.
    for (int i = 0; i < std::min(_count, 10); i++) {
        group = groups.create(i % 3 == 1 ? friends[0] : me, GROUPS[i % 4], AVATARS[i % 4]);
        groups.join(group, me);
        // At most 19 friends join, which makes twenty with the player. The limit also keeps the
        // index within `friends`.
        for (int member = 0; member < std::min(_count, 19); member++)
            groups.join(group, friends[std::size_t(member)]);
        // Only every other group gets a message, so the list shows groups with and without one.
        if (i % 2 == 0)
            back_end.part<Messages>().write(group, friends[0], "On remet ça dimanche ? J'apporte le gâteau.", group);
    }
    // With a count of 0 there is neither a group nor a first friend to promote.
    if (!group.empty())
        groups.set_admin(group, friends[0], true);
}

static void _open(std::string_view scene)
{
    service<NavStack>().push(std::string(scene));
}

void open_gallery_groups(Tree& tree)
{
    const auto add = [&tree](const std::string& name, int count, Company::Then then) {
        // The count is part of the scene's name, as in "scenes/test/groups_200".
        scenes::add(fmt::format("scenes/test/{}_{}", name, count), [&tree, count, then = std::move(then)] {
            tree.root().add<Company>(count, then);
            return std::make_unique<Control>();
        });
    };
    // Wraps `show` into a last step that first lays a full-size control on the root, for the
    // dialog to be added to.
    const auto over_cloth = [&tree](auto show) {
        return [&tree, show](Company& company) {
            auto& layer = tree.root().add<Control>();
            layer.place(anchors::FULL);
            show(layer, company);
        };
    };
    for (const int count : {0, 1, 200}) {
        add("groups", count, [](Company&) { _open(GroupsDoor::SCENE); });
        add("group", count, [](Company& company) {
            // Set before the push, so that the screen knows which group to show.
            GroupInfoDoor::pending_group_id = company.group;
            _open(GroupInfoDoor::SCENE);
        });
        add("privacy", count, [](Company&) { _open(PrivacyScreen::SCENE); });
        add("blocked", count, [](Company&) { _open(BlockedScreen::SCENE); });
        add("new_group", count, over_cloth([](Node& layer, Company&) { layer.add<CreateGroupModal>().open(); }));
        add("group_invitations", count, over_cloth([](Node& layer, Company& company) {
            layer.add<InviteFriendsModal>().open(company.group, {}, 5);
        }));
    }
    // The count must be at least 1 here, because the dialog takes the first friend. Its role
    // agrees with `_meet`, which made this friend an admin of the group.
    add("group_member", 1, over_cloth([](Node& layer, Company& company) {
        layer.add<MemberActionsModal>().open(company.group,
            {.user_id = company.friends[0], .display_name = "Papi Gérard", .role = "ADMIN"}, GroupManager::ROLE_OWNER,
            3);
    }));
    add("group_name", 1, over_cloth([](Node& layer, Company&) { layer.add<RenameGroupModal>().ask("Les Dés Pipés"); }));
    add("report_player", 1, over_cloth([](Node& layer, Company& company) {
        layer.add<ReportModal>().open_for_player(company.friends[0], "LeRoiDuDoubleSix_972");
    }));
    // Reports a fixed text under made-up ids; only the reported player exists at the back end.
    add("report_message", 1, over_cloth([](Node& layer, Company& company) {
        layer.add<ReportModal>().open_for_message(company.friends[0], "Papi Gérard", "match:1", "1",
            "Tu joues comme une casserole, retourne donc au jeu de l'oie avec tes pions en mousse !");
    }));
}
