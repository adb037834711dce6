/*
 * Runs the tool on a copy of the game's records, first unchanged and then with one faulty section
 * at a time, and expects exit code 1 and a message about that fault.
 */
#include "tests/tools/run_tool.h"

/// The tool looks for records beside itself.
TEST(Content, ExplainsMistakesOfAuthors)
{
    ToolFolder folder;
    // The records are copied because the loop below writes to them. The game and the sounds are
    // links into the project, so nothing may be written through them.
    ASSERT_EQ(
        folder.run(
            "cp '" LUDO_RECORDS "' tool && mkdir -p assets/resources && ln -s '" LUDO_PROJECT "/game' . && "
            "ln -s '" LUDO_PROJECT "/assets/sounds' assets && cp -r game/shared/goods/records assets/resources/goods"),
        0)
        << folder.log;
    // The unchanged records must pass, or a failure below would prove nothing about the added
    // section.
    ASSERT_EQ(folder.run("./tool"), 0) << folder.log;
    for (const auto& [file, section, fault] :
        {std::tuple("skins", "[skin_x]\ndisplay_name = \"Toupie\nfrom = \"coins\"", "[skin_x] : « display_name »"),
            {"skins", "[skin_x]\ndisplay_name = \"X\"\nfrom = \"coins\"", "« skin_x » (X) n'a pas encore d'image"},
            {"skins", "[skin_tuque]\ndisplay_name = \"X\"", "« skin_tuque » est décrit deux fois"},
            {"yard_skins", "[yard_x]\ndisplay_name = \"X\"\nfrom = \"mission\"", "Rien ne donne « yard_x »"},
            {"missions", "[x]\ndisplay_name = \"X\"\nreward_item_id = \"hat\"", "donne « hat », que rien ne décrit"},
            {"events", "[x]\ndisplay_name = \"X\"\ndays = 1\ntheme_color = \"red\"", "« red » n'est pas une couleur"},
            {"arena_skins", "[arena_x]\ndisplay_name = \"X\"", "game/prizes/events/drawings/arena_x.svg"}}) {
        const std::string path = std::string("assets/resources/goods/") + file + ".cfg", before = folder.read(path);
        folder.write(path, before + "\n" + section + "\n");
        EXPECT_EQ(folder.run("./tool"), 1) << section;
        EXPECT_TRUE(folder.has_said(fault)) << section << "\n" << folder.log;
        // Takes the section out again, so that the next run meets a single fault.
        folder.write(path, before);
    }
}
