/*
 * Checks which names have an icon, how emojis and names lead to textures, and which icons are
 * colored. The two lookups treat a miss differently: glyph_texture() returns nothing and stays
 * silent, whereas get_icon() also logs a line. The log is therefore captured to tell them apart.
 */
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "game/theme/icons/icon_catalog.h"
#include <gtest/gtest.h>

TEST(IconCatalog, HasEveryNameThatScreensUse)
{
    // Adjacent literals become one string, so each line but the last ends with a space. Without
    // it, "settings" and "save" would merge into one name.
    for (const std::string& name :
        split("back close chevron chevron_down home search leaderboard rewards inventory shop social history settings "
              "save emote emote_burst chat dice pause gift ad profile friends group message add report block "
              "notification lock check alert info more send mic mic_off speaker_off sticker wardrobe pawn bot human "
              "coin gem xp energy fragment music volume_on volume_off view_3d view_2d inbox timer trophy shield unlock "
              "swords wave target check_circle lightbulb replay crown globe play hourglass medal emoji_medal_gold",
            " "))
        EXPECT_TRUE(IconCatalog::has_icon(name)) << name;
}

TEST(IconCatalog, TellsIconsFromTexts)
{
    std::vector<std::string> log;
    const LogCapture capture([&](LogLevel, const std::string& line) { log.push_back(line); });

    EXPECT_EQ(IconCatalog::glyph_texture("🎲").name, "emoji_dice");
    EXPECT_EQ(IconCatalog::glyph_texture("🪙").name, "coin");
    // Case counts: "back" is an icon but "Back" is a text. Names with path parts must not lead to
    // a drawing either.
    for (const char* text : {"", "AB", "Back", "?", "../back", "back/close", "no_such_icon", "é"})
        EXPECT_FALSE(IconCatalog::glyph_texture(text)) << text;
    EXPECT_FALSE(IconCatalog::medal(0) || IconCatalog::medal(4));
    EXPECT_EQ(IconCatalog::medal(2).name, "emoji_medal_silver");
    // Must stay before get_icon(), which adds the one line expected below.
    EXPECT_TRUE(log.empty());

    EXPECT_FALSE(IconCatalog::get_icon("🎲"));
    EXPECT_EQ(log, std::vector<std::string>{"IconCatalog: icône inconnue '🎲'"});
}

TEST(IconCatalog, KnowsWhichIconsKeepTheirColors)
{
    for (const char* name : {"gem", "emoji_star", "🪙", "🏷"})
        EXPECT_TRUE(IconCatalog::is_colored(name)) << name;
    // The whole name counts: "emoji_star" is colored and "star" is not.
    for (const char* name : {"back", "star", ""})
        EXPECT_FALSE(IconCatalog::is_colored(name)) << name;
}
