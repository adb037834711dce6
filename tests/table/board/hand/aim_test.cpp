/*
 * Checks how a pointer position becomes a landing, using plain numbers instead of a running game.
 * The tests ask which landing a carried pawn aims at, how strongly it is drawn there, which
 * landing a tap means, and on which side of the finger the pawn is held. Aiming and carrying
 * depend on the previous answer, so it is passed in or the calls are made in a fixed order.
 */
#include "game/interface/settings/settings_manager.h"
#include "game/table/board/hand/carry_side.h"
#include "game/table/board/hand/landing_aim.h"
#include <gtest/gtest.h>

// The size is read after push_back, so new_progress counts from 1, while pick answers with an
// index from 0.
static DragDestinations _landings_at(std::initializer_list<float> cells)
{
    DragDestinations landings;
    for (const float x : cells) {
        landings.push_back({});
        landings.back().new_progress = int(landings.size());
        landings.back().world = {x * LudoBoardLayout::CELL_PITCH, 0, 0};
    }
    return landings;
}

/// All places are on one line, in cells.
TEST(Aim, KeepsItsTargetAndHasTheChosenReach)
{
    using enum SettingsManager::DragMagnetLevel;
    // aimed is the index picked before, or -1 for none, and picked is the expected answer. An
    // origin of 9 keeps the pawn's own cell out of the way.
    const struct {
        const char* name;
        int level;
        std::initializer_list<float> landings;
        float point, origin;
        int aimed, picked;
    } cases[] = {
        {"just too far", NORMAL, {0}, 0.71f, 9, -1, -1},
        {"but it was aimed at before", NORMAL, {0}, 0.71f, 9, 0, 0},
        {"and now is lost", NORMAL, {0}, 0.86f, 9, 0, -1},
        {"a little nearer to another does not count", NORMAL, {0, 1}, 0.55f, 9, 0, 0},
        {"much nearer does", NORMAL, {0, 1}, 0.6f, 9, 0, 1},
        {"a strong magnet reaches farther", STRONG, {0}, 1.9f, 9, -1, 0},
        {"and ends too", STRONG, {0}, 2.1f, 9, -1, -1},
        {"a pawn that is still nearer to its own cell stays there", STRONG, {0}, 1.5f, 2.5f, -1, -1},
        {"every drop plays", MAXIMAL, {0, 20}, 12, 30, -1, 1},
        {"except near home", MAXIMAL, {0, 20}, 12, 13, -1, -1},
        {"nothing to aim at", MAXIMAL, {}, 0, 0, -1, -1},
    };
    // A held target has an advantage: at 0.55 the other landing is nearer by 0.1 and loses, at 0.6
    // it is nearer by 0.2 and wins.
    for (const auto& [name, level, landings, point, origin, aimed, picked] : cases) {
        const auto at = [](float cells) { return Vec3(cells * LudoBoardLayout::CELL_PITCH, 0, 0); };
        EXPECT_EQ(LandingAim(BoardTuning(), level).pick(_landings_at(landings), at(point), at(origin), aimed), picked)
            << name;
    }
}

TEST(Aim, PullsAPawnTowardsItsTarget)
{
    const LandingAim aim(BoardTuning(), SettingsManager::MAXIMAL);
    // Returns the distance that is left after the pull. The height of 0.1 doesn't count, as the
    // result for 0 shows.
    const auto left = [&](float cells) {
        return cells_between(aim.pulled({cells * LudoBoardLayout::CELL_PITCH, 0.1f, 0}, Vec3(0)), Vec3(0));
    };
    EXPECT_NEAR(left(0.849f), 0.849f / 4, 0.001f);
    EXPECT_NEAR(left(0), 0, 0.001f);
    EXPECT_FLOAT_EQ(left(0.86f), 0.86f);
    EXPECT_FLOAT_EQ(aim.pulled({0, 0.1f, 0}, Vec3(0)).y, 0.1f);
}

TEST(Aim, ATapOnTheWaySelectsItsCell)
{
    // Cells 0, 1 and 2 on the cell_at of seat 0, and a place in a yard.
    DragDestinations landings(1);
    landings[0].cell = LudoBoardLayout::cell_of(0, 1);
    landings[0].world = LudoBoardLayout::center_of(*landings[0].cell);
    // The inner lambda ignores its argument, so each query finds the same place. hit is the cell
    // of the pawn under the tap, if there is one.
    const auto tapped = [&](Vec3 place, std::optional<Cell> hit = {}) {
        return LandingTap::pick(landings, hit, [&](float) { return std::optional(place); });
    };
    const auto cell_at = [](int progress) { return LudoBoardLayout::center_of(LudoBoardLayout::cell_of(0, progress)); };
    EXPECT_EQ(tapped(cell_at(1) + Vec3(0.09f, 0, 0.09f)), 0);
    EXPECT_EQ(tapped(glm::mix(cell_at(1), cell_at(2), 0.6f)), -1) << "the tap hits the next cell, although it is close";
    EXPECT_EQ(tapped(cell_at(20), landings[0].cell), 0) << "the tap hits the pawn on the landing";
    landings[0].forms_barrier = true;
    EXPECT_EQ(tapped(glm::mix(cell_at(1), cell_at(2), 0.6f)), 0) << "the ring around a barrier's cell belongs to it";
    EXPECT_EQ(tapped(glm::mix(cell_at(1), cell_at(2), 0.6f), LudoBoardLayout::cell_of(0, 2)), -1)
        << "the tap hits another pawn";
    EXPECT_EQ(tapped(cell_at(2)), -1);
    landings[0].forms_barrier = false;

    // Without a cell, the distance decides: 0.14 away is a hit and 0.16 is not.
    landings[0].cell = {};
    landings[0].world = {0.6f, 0, 0.6f};
    EXPECT_EQ(tapped({0.74f, 0, 0.6f}), 0);
    EXPECT_EQ(tapped({0.76f, 0, 0.6f}), -1);
}

TEST(Aim, KeepsADraggedPawnVisibleBesideTheFinger)
{
    const Rect room{{32, 32}, {326, 780}};
    CarrySide carry;
    // The side is remembered between calls, so their order matters. At 94, 94 - 63 = 31 is beyond
    // the edge at 32, so the pawn goes below. At 110, 47 would fit but isn't enough to change
    // back; at 119, 56 is.
    const auto held_at = [&](float y) { return carry.place({200, y}, 63, room).y; };
    EXPECT_FLOAT_EQ(held_at(400), 337);
    EXPECT_FLOAT_EQ(held_at(95), 32);
    EXPECT_FLOAT_EQ(held_at(94), 157) << "there is no room above the finger, so the pawn is below";
    EXPECT_FLOAT_EQ(held_at(110), 173) << "the pawn stays below";
    EXPECT_FLOAT_EQ(held_at(119), 56) << "there is enough room above again";
    EXPECT_EQ(carry.place({900, 400}, 63, room), Vec2(358, 337));
}
