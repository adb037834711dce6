/*
 * Opens a waiting room through the menu and resizes the window to two upright phones and one lying
 * on its side, checking that the named parts stay within the width.
 */
#include "game/menus/online/mode_select_online.h"
#include "game/menus/online/waiting_room.h"
#include "tests/menus/desk.h"

using Online = Desk;

TEST_F(Online, ARoomFitsThePhone)
{
    hold({360, 640});
    go(ModeSelectOnline::SCENE);
    press("CreateRoomButton");
    step(60);
    ASSERT_TRUE(dynamic_cast<WaitingRoom*>(tree.current_scene()));
    for (const Vec2 window : {Vec2(320, 568), {390, 844}, {844, 390}}) {
        hold(window);
        for (const char* name : {"RoomCode", "RuleLine", "Players", "StatusLabel", "StartButton"}) {
            // Only the left and right edges are compared; the height is not checked.
            const Rect place = part(name).interface_rect();
            EXPECT_TRUE(place.position.x >= 0 && place.end().x <= metrics->viewport_size.x) << name << window.x;
        }
    }
}
