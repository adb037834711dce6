/*
 * Checks that pawn speeds are snapped to the allowed steps, survive the way through JSON and are
 * shown with the decimal sign of the language.
 */
#include "engine/base/translation.h"
#include "game/interface/settings/pawn_motion_style.h"
#include <gtest/gtest.h>

using Style = PawnMotionStyle;

TEST(PawnMotionStyle, SnapsToTheNearestSpeed)
{
    // A wish halfway between two speeds takes the lower one: 2.5 lies between 2 and 3 and gives 2.
    // NAN gives 1.
    for (const auto& [wish, speed] : {std::pair(1.25, 1.0), {2.5, 2.0}, {1.75, 1.5}, {10, 3}, {-4, 1}, {NAN, 1}})
        EXPECT_EQ(Style::snap_speed(wish), speed) << wish;
}

TEST(PawnMotionStyle, ReadsUntrustedInput)
{
    EXPECT_EQ(Style::from_wire("jump"), Style());
    EXPECT_EQ(Style::from_wire({{"mode", "JUMP"}}), Style());
    EXPECT_EQ(Style::from_wire({{"mode", "jump"}, {"speed", 2.2}}), (Style{Style::JUMP, 2}));
    // The unknown mode 7 is written as "jump".
    EXPECT_EQ((Style{7, 1.5}).to_wire(), (Json{{"mode", "jump"}, {"speed", 1.5}}));
}

TEST(PawnMotionStyle, ShowsSpeedsInThePlayersLanguage)
{
    set_locale("fr");
    EXPECT_EQ(Style::speed_label(3), "3×");
    EXPECT_EQ(Style::speed_label(1.5), "1,5×");
    set_locale("en");
    EXPECT_EQ(Style::speed_label(1.5), "1.5×");
    set_locale("fr");
}
