#include "game/table/board/gestures/seat_gestures.h"
#include "game/table/board/pawns/pawn_looks.h"
#include "tests/table/board/hand/player.h"

using enum PawnState;

/// Returns how deep one pawn is inside another, even if they are tilted.
static float _overlap(const PawnFigure& a, const PawnFigure& b)
{
    constexpr Vec2 BODY[] = {{0.045f, 0.065f}, {0.08f, 0.048f}, {0.115f, 0.042f}, {0.154f, 0.058f}}; // height, radius
    const Mat4 place_a = a.mesh_node->global_transform();
    const Mat4 place_b = b.mesh_node->global_transform();
    const auto width = [](const Mat4& place) { return glm::length(Vec3(place[0])); };
    float deepest = 0;
    for (const Vec2 ball : BODY)
        for (const Vec2 other : BODY) {
            const float apart = glm::distance(place_a * Vec4(0, ball.x, 0, 1), place_b * Vec4(0, other.x, 0, 1));
            deepest = std::max(deepest, ball.y * width(place_a) + other.y * width(place_b) - apart);
        }
    return deepest;
}

static float _deepest(const Player& player)
{
    float deepest = 0;
    for (int a = 0; a < 16; a++)
        for (int b = 0; b < a; b++)
            deepest = std::max(deepest, _overlap(player.figure(a), player.figure(b)));
    return deepest;
}

TEST(Gestures, NeverMovePawnsThroughEachOther)
{
    Player player;
    player.open({on_ring(0, 20), on_ring(1, 20), on_ring(2, 21), on_ring(8, 47), {4, -1, HOME_LANE, 53},
        {5, -1, HOME_LANE, 54}, {9, -1, FINI, 56}, {10, -1, FINI, 56}, {12, -1, CAPTURED, -1, 0}, {13, -1, FINI, 56}});
    player.tree.run_for(1);
    const float at_rest = _deepest(player);
    auto& gestures = player.pawns().get_gestures();
    for (const char* move : {"dance", "tease", "shrug", "shush", "bow", "spin"})
        for (int seat = 0; seat < 4; seat++) {
            ASSERT_TRUE(gestures.play_seat_emote(seat, {"", move}));
            while (gestures.is_seat_emote_playing(seat)) {
                player.tree.step(1.0 / 60);
                ASSERT_LT(_deepest(player), at_rest + 0.02f) << move << " of seat " << seat;
            }
        }
}

TEST(Gestures, EndAtRestEvenIfAPawnIsMovedMeanwhile)
{
    Player player;
    player.open({on_ring(0, 2), on_ring(1, 20)});
    player.roll(3, 4);
    player.pawns().get_gestures().play_seat_emote(0, {"", "spin", "🌀"});
    player.tree.run_for(0.4);
    EXPECT_GT(player.figure(0).visual_pivot.position().y, 0.2f);
    EXPECT_TRUE(player.pawns().find("EmoteProp"));
    player.turns().play_pawn_to_landing(0, RING, 5);
    player.tree.run_for(0.12);
    EXPECT_EQ(player.figure(0).visual_pivot.transform(), Mat4(1));
    EXPECT_NE(player.figure(1).visual_pivot.transform(), Mat4(1));
    player.tree.run_for(2);
    EXPECT_EQ(player.figure(1).visual_pivot.transform(), Mat4(1));
    EXPECT_FALSE(player.pawns().find("EmoteProp"));
}

TEST(Gestures, WaitOnlyForThePawnsOfTheirSeat)
{
    Player player;
    player.open({on_ring(0, 2), on_ring(4, 20)});
    player.roll(6, 4);
    auto& gestures = player.pawns().get_gestures();
    std::vector<std::string> started;
    gestures.seat_emote_started.connect(&player.device, [&](int, const std::string& id) { started.push_back(id); });
    player.turns().play_pawn_to_landing(0, RING, 8);
    player.tree.run_for(0.1);
    EXPECT_TRUE(gestures.play_seat_emote(1, {"other", "bow"}));
    EXPECT_FALSE(gestures.play_seat_emote(0, {"first", "bow"}));
    EXPECT_FALSE(gestures.play_seat_emote(0, {"last", "bow"}));
    player.wait();
    player.tree.run_for(0.2);
    EXPECT_EQ(started, (std::vector<std::string>{"other", "last"}));
    EXPECT_TRUE(gestures.is_seat_emote_playing(0));
}

TEST(Gestures, SkinsChangeWhenTheBoardIsStill)
{
    Player player;
    player.open({on_ring(0, 2), on_ring(4, 20)});
    player.roll(6, 4);
    auto& gestures = player.pawns().get_gestures();
    const auto worn = [&](int id) { return PawnFigure::find_mesh_instance(player.figure(id).mesh_root)->mesh(); };
    const auto own = worn(4);
    const PawnSkin skins[] = {{PawnLooks::mesh_of(2)}, {PawnLooks::mesh_of(3)}};
    int swapped = -1;
    gestures.skin_swapped.connect(&player.device, [&](int seat) { swapped = seat; });

    player.turns().play_pawn_to_landing(0, RING, 8);
    EXPECT_FALSE(gestures.swap_player_skin(1, skins[0]));
    EXPECT_FALSE(gestures.swap_player_skin(1, skins[1]));
    player.tree.step(0.1);
    EXPECT_EQ(worn(4), own);
    EXPECT_FALSE(gestures.play_seat_emote(1, {"", "bow"})) << "the pawns change their looks first";
    player.wait();
    player.tree.run_for(0.5);
    EXPECT_EQ(swapped, 1);
    for (const int id : {4, 5, 6, 7})
        EXPECT_EQ(worn(id), skins[1].mesh);
    player.tree.run_for(2);

    EXPECT_TRUE(gestures.swap_player_skin(1, {}, false));
    EXPECT_EQ(worn(4), own) << "the change is immediate";
    EXPECT_EQ(player.figure(4).visual_pivot.transform(), Mat4(1));
}
