/*
 * Cuts a small sheet of dice frames using a JSON layout, then spoils that layout one key at a
 * time. Every fault must give an empty result and a log line that names the problem.
 */
#include "engine/base/log.h"
#include "engine/images/image.h"
#include "game/interface/widgets/dice/dice_face_frames.h"
#include <gtest/gtest.h>

TEST(DiceFaceFrames, LogWhatIsWrongWithASheet)
{
    const Image sheet(40, 20);
    // Four columns and two rows of 10x10 cells fill the 40x20 sheet. Seven of the eight cells are
    // used, and 10.0 counts as a number just like 10.
    const Json good{{"frame_count", 7}, {"columns", 4}, {"rows", 2}, {"frame_width", 10}, {"frame_height", 10.0},
        {"sheet_width", 40}, {"sheet_height", 20}};
    EXPECT_EQ(DiceFaceFrames::cut(sheet, good, "six").size(), 7u);

    std::string output;
    const LogCapture log([&](LogLevel, const std::string& line) { output = line; });
    // Changes one key in a copy of the good layout and returns the last line logged.
    const auto fault = [&](const char* key, Json value) {
        Json layout = good;
        layout[key] = std::move(value);
        EXPECT_TRUE(DiceFaceFrames::cut(sheet, layout, "six").empty());
        return output;
    };
    EXPECT_EQ(fault("rows", "2"), "DiceFaceFrames: clé 'rows' manquante ou non numérique dans six.json");
    EXPECT_EQ(fault("sheet_width", 80),
        "DiceFaceFrames: taille de six.png (40x20) ne correspond pas à sheet_width/height du JSON (80x20)");
    EXPECT_EQ(
        fault("frame_count", 9), "DiceFaceFrames: frame_count (9) dépasse la grille columns*rows (8) dans six.json");
    // A frame without width, five columns that need 50 of the 40 pixels, and a negative count
    // share one message.
    for (const auto& [key, value] :
        {std::pair("frame_width", 0), std::pair("columns", 5), std::pair("frame_count", -1)})
        EXPECT_EQ(fault(key, value), "DiceFaceFrames: métadonnées incohérentes dans six.json") << key;
    EXPECT_TRUE(DiceFaceFrames::cut({}, good, "six").empty());
    EXPECT_EQ(output, "DiceFaceFrames: texture introuvable ou invalide : six.png");
}
