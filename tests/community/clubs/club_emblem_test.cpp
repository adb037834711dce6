/*
 * Checks emblems in two ways: as data, where malformed JSON has to become a valid emblem, and as
 * pictures, where the symbol has to stand out from its background. For the pictures, a sheet of
 * emblems is drawn off screen, read back and measured pixel by pixel.
 */
#include "engine/gpu/device.h"
#include "game/community/clubs/club_emblem_view.h"
#include "tests/interface/widgets/stage.h"

TEST(ClubEmblem, InvalidEmblemsAreCorrected)
{
    const ClubEmblem usual;
    for (const Json& value : {Json("a text"), Json(nullptr), Json::array({1}), Json::object()})
        EXPECT_EQ(ClubEmblem::sanitize(value), usual) << value;
    // 1e300 does not fit into an int, so the range has to be checked before the conversion, which
    // would be undefined otherwise.
    for (const Json& shape : {Json(8), Json(-1), Json("2"), Json(1e300)})
        EXPECT_EQ(ClubEmblem::sanitize({{"shape", shape}}).shape, 0) << shape;
    EXPECT_EQ(ClubEmblem::sanitize({{"shape", 2.9}, {"c2", 3}}), (ClubEmblem{.shape = 2, .c2 = 3}));
    EXPECT_EQ(ClubEmblem::sanitize(usual.to_json()), usual);
    // Many draws make it likely that a rare pair of equal colours or a value out of range shows
    // up.
    for (int i = 0; i < 1000; i++) {
        const ClubEmblem emblem = ClubEmblem::random_emblem();
        EXPECT_NE(emblem.c1, emblem.c2);
        EXPECT_EQ(ClubEmblem::sanitize(emblem.to_json()), emblem);
    }
}

namespace {

/// Draws emblems in the smallest size that the game uses.
struct Emblems : Stage {
    static constexpr int SIDE = 24, SYMBOL = 13;

    void SetUp() override
    {
        // Skipping in SetUp() also keeps the test's body from running.
        if (!gpu::start_off_screen())
            GTEST_SKIP() << "there is no OpenGL, not even in software";
        // Room for one column for each first colour and one row for each second colour.
        turn_to(Vec2(SIDE * ClubEmblem::COLOR_COUNT));
    }
    static double light(const std::uint8_t* pixel)
    {
        // Undoes the gamma curve, approximated by the power 2.2, because brightness can only be
        // added up in linear light.
        const auto part = [&](int i) { return std::pow(pixel[i] / 255., 2.2); };
        // The 0.05 belongs to the contrast formula. It keeps the ratio finite for black: white on
        // black gives 1.05 / 0.05 = 21.
        return 0.2126 * part(0) + 0.7152 * part(1) + 0.0722 * part(2) + 0.05;
    }
    /// Returns how many pixels of the symbol's area differ from the background by the contrast that large letters need.
    static int clear_pixels(const Image& picture, int left, int top, Color ground)
    {
        const std::uint8_t fill[] = {
            std::uint8_t(ground.r * 255), std::uint8_t(ground.g * 255), std::uint8_t(ground.b * 255)};
        // (24 - 13) / 2 is 5, so the pixels 5 to 17 of each side are examined.
        constexpr int EDGE = (SIDE - SYMBOL) / 2;
        int count = 0;
        for (int y = top + EDGE; y < top + EDGE + SYMBOL; y++)
            for (int x = left + EDGE; x < left + EDGE + SYMBOL; x++) {
                const double one = light(picture.at(x, y)), other = light(fill);
                // Dividing the larger by the smaller value treats light symbols on dark ground and
                // dark ones on light ground alike.
                count += std::max(one, other) / std::min(one, other) > 2;
            }
        return count;
    }
};

}

TEST_F(Emblems, AreReadableInAllColors)
{
    auto& sheet = tree.root().add<Control>();
    for (int symbol = 0; symbol < ClubEmblem::SYMBOL_COUNT; symbol++) {
        sheet.free_children();
        std::vector<ClubEmblem> emblems;
        for (int c1 = 0; c1 < ClubEmblem::COLOR_COUNT; c1++)
            for (int c2 = 0; c2 < ClubEmblem::COLOR_COUNT; c2++)
                if ((c1 + c2 + symbol) % 3 == 0) // each pair of colours is tested with eight symbols
                    emblems.push_back({(symbol + 5 * c1 + c2) % ClubEmblem::SHAPE_COUNT, symbol, c1, c2});
        for (const ClubEmblem& emblem : emblems)
            sheet.add<ClubEmblemView>(SIDE, emblem).set_position(Vec2(emblem.c1, emblem.c2) * float(SIDE));
        step(2);
        const Image picture = service<Interface>().take_picture();
        // At least 20 of the 13 * 13 = 169 pixels have to stand out.
        for (const ClubEmblem& emblem : emblems)
            EXPECT_GE(clear_pixels(picture, emblem.c1 * SIDE, emblem.c2 * SIDE, ClubEmblem::color_of(emblem.c1)), 20)
                << emblem.to_json();
    }
}
