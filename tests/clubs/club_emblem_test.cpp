/*
 * Checks that ClubEmblem::sanitize makes a valid emblem of malformed JSON and keeps valid ones,
 * random ones included, as they are.
 */
#include "game/identity/club_emblem.h"
#include <gtest/gtest.h>

TEST(ClubEmblem, CanAlwaysBeDrawn)
{
    const ClubEmblem usual;
    for (const Json& value : {Json("a text"), Json(nullptr), Json::array({1}), Json::object()})
        EXPECT_EQ(ClubEmblem::sanitize(value), usual) << value;
    // Numbers out of range and text give shape 0, whereas the fraction 2.9 below is cut to 2.
    for (const Json& shape : {Json(8), Json(-1), Json("2"), Json(1e300)})
        EXPECT_EQ(ClubEmblem::sanitize({{"shape", shape}}).shape, 0) << shape;
    EXPECT_EQ(ClubEmblem::sanitize({{"shape", 2.9}, {"c2", 3}}), (ClubEmblem{.shape = 2, .c2 = 3}));
    EXPECT_EQ(ClubEmblem::sanitize(usual.to_json()), usual);
    for (int i = 0; i < 1000; i++) {
        const ClubEmblem emblem = ClubEmblem::random_emblem();
        EXPECT_NE(emblem.c1, emblem.c2);
        EXPECT_EQ(ClubEmblem::sanitize(emblem.to_json()), emblem);
    }
}
