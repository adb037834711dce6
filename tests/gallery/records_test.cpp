/*
 * Tests two text helpers of the gallery's workshop: one writes tuning values back into an existing
 * settings text, the other tells whether a text looks French.
 */
#include "tools/gallery/workshop/shockwave/tuning_lines.h"
#include "tools/gallery/workshop/sweep/french.h"
#include <gtest/gtest.h>

TEST(TuningLines, KeepTheirPlacesAndNewOnesAreAddedAtTheEnd)
{
    BoardTuning tuning;
    // In doubles this sum is 0.30000000000000004, yet the line must say 0.3.
    tuning.shockwave_height = 0.1 + 0.2;
    tuning.shockwave_stretch_scale = {0.8, 1.3, 0.8};
    const std::string written = tuning_lines::written("; A record.\nshockwave_height = 1\nother = 2\n\n\n", tuning);
    EXPECT_TRUE(written.starts_with("; A record.\nshockwave_height = 0.3\nother = 2\nshockwave_duration = "
                                    "0.7\nshockwave_stretch_scale = [0.8, 1.3, 0.8]\n"))
        << written;
    EXPECT_TRUE(written.ends_with("shockwave_delay_per_cell = 0.005\n\n\n")) << written;
    // Writing the same tuning again must change nothing, or each save would add lines.
    EXPECT_EQ(tuning_lines::written(written, tuning), written);

    // Added lines must take over the line ends of the text, so both counts stay equal.
    const std::string of_windows = tuning_lines::written("other = 2\r\n", tuning);
    EXPECT_EQ(std::ranges::count(of_windows, '\n'), std::ranges::count(of_windows, '\r'));
}

TEST(LooksFrench, ChecksAccentsAndWholeWords)
{
    for (const char* text : {"Réglages", "Jouer !", "3 pions", "(du mardi)", "Retour", "one plus one"})
        EXPECT_TRUE(looks_french(text)) << text;
    // "Jouerie" only begins with a French word, "retour" lacks the capital, and the accent of
    // "naïve" is not enough.
    for (const char* text : {"", "Play", "lesson", "Jouerie", "retour", "Plusieurs", "naïve", "42"})
        EXPECT_FALSE(looks_french(text)) << text;
}
