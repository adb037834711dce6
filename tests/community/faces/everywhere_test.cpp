/*
 * Plays with two clients at once to see that a picture chosen by one player reaches the other's
 * screen too, first in the waiting room and then on the name plates of the match. Each client has
 * its own tree and services, so that tree must be made current before its services are used.
 */
#include "game/community/faces/avatar_catalog.h"
#include "game/community/faces/open.h"
#include "game/community/faces/profile_picture_manager.h"
#include "game/table/nameplate/player_tag_renderer.h"
#include "tests/community/lobby/gathering.h"

namespace {

struct PicturesOnAllScreens : Gathering {
    Home& come(const std::string& name)
    {
        Home& home = add(name);
        // Must come first, so that what opens the faces finds this player's services and not those
        // of the player added before.
        home.tree.make_current();
        open_faces(home.tree);
        return home;
    }
    void choose(Home& home, int face)
    {
        home.tree.make_current();
        const auto pair = AvatarCatalog::upload_pair(face);
        const auto sent = service<ProfilePictureManager>().upload_my_picture_async(pair.full, pair.thumb);
        // One second is enough for the upload and for the news to reach the others, which the
        // tests count on right after this call.
        run(1);
        EXPECT_TRUE(sent.is_done() && sent.result().ok);
    }
    /// Returns how many of the visible avatars show a photo.
    static int photos(const Home& home)
    {
        const auto avatars = home.tree.current_scene()->all<Avatar>();
        return int(std::ranges::count_if(
            avatars, [](const Avatar* avatar) { return avatar->is_shown() && avatar->is_showing_photo(); }));
    }
};

}

TEST_F(PicturesOnAllScreens, ANewPictureAppearsOnAllScreensImmediately)
{
    Home &zoe = come("Zoé"), &max = come("Max");
    choose(zoe, 14);
    press(zoe, "CreateRoomButton");
    join(max, zoe.manager->private_match_code);
    run(1);
    EXPECT_EQ(photos(zoe), 1);
    EXPECT_EQ(photos(max), 1);
    choose(max, 11);
    // Nobody reloads anything here: the screens are already open and must update themselves.
    EXPECT_EQ(photos(zoe), 2) << "the picture changes while both players wait";
    EXPECT_EQ(photos(max), 2);

    press(zoe, "StartButton");
    run(8);
    for (Home* home : {&zoe, &max}) {
        home->tree.make_current();
        ASSERT_TRUE(home->manager->last_match_start().contains("avatars"));
        auto& plate = home->tree.current_scene()->add<PlayerTagRenderer>();
        // Both seats are checked on both clients, so each player's own picture and the opponent's
        // have to be found.
        for (const int seat : {zoe.manager->local_seat, max.manager->local_seat}) {
            plate.show_seat(seat);
            EXPECT_TRUE(plate.all<Avatar>().at(0)->is_showing_photo()) << seat;
        }
    }
}
