/*
 * Checks that the icon catalog tells icons from ordinary texts, reports unknown icons once,
 * accepts added icons and knows which of them keep their own colours.
 */
#include "engine/base/log.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include <gtest/gtest.h>

TEST(IconCatalog, DistinguishesIconsFromTexts)
{
    std::vector<std::string> log;
    const LogCapture capture([&](LogLevel, const std::string& line) { log.push_back(line); });

    EXPECT_EQ(IconCatalog::glyph_texture("🎲").name, "emoji_dice");
    EXPECT_EQ(IconCatalog::glyph_texture("🪙").name, "coin");
    // Looking up a text that is no icon gives an empty result and must not fill the log.
    for (const char* text : {"", "AB", "Back", "?", "../back", "back/close", "no_such_icon", "é"})
        EXPECT_FALSE(IconCatalog::glyph_texture(text)) << text;
    // Medals exist for places 1 to 3.
    EXPECT_FALSE(IconCatalog::medal(0) || IconCatalog::medal(4));
    EXPECT_EQ(IconCatalog::medal(2).name, "emoji_medal_silver");
    EXPECT_TRUE(log.empty());

    // The second round shows that each unknown icon is logged only once. Short texts such as "x2"
    // are accepted silently, but a misspelled name is reported. get_icon() wants a name, so it
    // doesn't know the dice glyph.
    for (int i = 0; i < 2; i++) {
        EXPECT_FALSE(IconCatalog::get_icon("🎲"));
        for (const char* glyph : {"x2", "AB", "🎲", "", "notifcation"})
            IconCatalog::expect_glyph(glyph);
    }
    EXPECT_EQ(log,
        (std::vector<std::string>{"IconCatalog: icône inconnue '🎲'", "IconCatalog: icône inconnue 'notifcation'"}));
}

TEST(IconCatalog, ModulesCanAddIcons)
{
    IconCatalog::add_sign("roof", "M 2 12 L 12 2 L 22 12 Z");
    IconCatalog::add_picture("owl", "pictures/widgets/owl.png");
    // A sign is painted from its path and has no colours of its own, while a picture keeps those
    // of its texture.
    EXPECT_TRUE(IconCatalog::get_icon("roof").paint && !IconCatalog::is_colored("roof"));
    EXPECT_TRUE(IconCatalog::get_icon("owl").texture && IconCatalog::is_colored("owl"));
}

TEST(IconCatalog, KnowsWhichIconsKeepTheirColors)
{
    for (const char* name : {"gem", "emoji_star", "🪙", "🏷"})
        EXPECT_TRUE(IconCatalog::is_colored(name)) << name;
    for (const char* name : {"back", "star", ""})
        EXPECT_FALSE(IconCatalog::is_colored(name)) << name;
}
