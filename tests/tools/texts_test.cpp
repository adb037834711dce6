/*
 * Runs the tool that collects the game's texts on small source files, records and translations
 * written for each case. With --check it reports faults through its exit code and messages;
 * without it, it adds missing entries to the en.po of each module and writes a template of all
 * texts. The tests cover which literals count as texts, what the tool may change in existing
 * files, and which translations it refuses.
 */
#include "tests/tools/run_tool.h"

namespace {

struct Texts : testing::Test {
    static constexpr const char *COMPLETE = LUDO_EXTRACT_TRANSLATIONS, *CHECK = LUDO_EXTRACT_TRANSLATIONS " --check";
    /// Returns true if this line of code adds a text that needs a translation.
    bool brings(const std::string& code, const std::string& text)
    {
        // Replaces the previous example, so that each one is judged alone.
        folder.write("game/belongings/shop/open.cpp", code);
        folder.run(CHECK);
        return folder.has_said("« " + text + " » n'est pas traduit");
    }
    ToolFolder folder;
};

}

TEST_F(Texts, AreFoundInCodeAndRecords)
{
    // Literals in a row are one text, even with a comment between them. The last two cases hold
    // quotes in a character, a digit separator and a raw string, which must not make the scan lose
    // track of where "Déjà là" starts.
    for (const auto& [code, text] : {std::pair(R"(tr("Jouer"))", "Jouer"),
             {R"(tr(is_won ? "Gagné" : "Perdu"))", "Perdu"}, {R"(label.text = "Jouer";)", "Jouer"},
             {R"(label.set_text("Jouer"))", "Jouer"}, {R"(row.add<Button>("Jouer", "CtaPrimary"))", "Jouer"},
             {"tr(\"À toi, \"\n   // and on\n   \"%s !\", name)", "À toi, %s !"},
             {R"(return "Rien ici pour le moment";)", "Rien ici pour le moment"},
             {R"(const char q = '"'; int n = 1'000; f("Déjà là"))", "Déjà là"},
             {R"(auto s = R"x(" quoted )x"; f("Déjà là"))", "Déjà là"}})
        EXPECT_TRUE(brings(code, text)) << code;
    // Messages for the log, comments, faults in records, compared values, mere placeholders and
    // names of nodes are not texts for players.
    for (const auto& [code, text] : {std::pair(R"(log_warning("Rien n'est là"))", "Rien n'est là"),
             {R"(// tr("Jouer"))", "Jouer"}, {R"(/* tr("Jouer") */)", "Jouer"}, {R"(tr("ok"))", "ok"},
             {R"(record.fault(fmt::format("Déjà là")))", "Déjà là"}, {R"(tr(mode == "Jouer" ? a : b))", "Jouer"},
             {R"(tr("%s : %d"))", "%s : %d"}, {R"(find("JouerButton"))", "JouerButton"}})
        EXPECT_FALSE(brings(code, text)) << code;
}

TEST_F(Texts, AreAddedToTheirModuleAndNothingElseChanges)
{
    // The comment, the flag and the context must survive byte for byte.
    const std::string old =
        "# The shop, in English.\nmsgid \"Offres\"\nmsgstr \"Offers\"\n\n#, fuzzy\nmsgctxt \"club\"\n"
        "msgid \"Ouvert\"\nmsgstr \"Open\"\n";
    // "Parti" has no translation and is used nowhere, so the tool is expected to drop it.
    folder.write("game/belongings/shop/en.po", old + "\nmsgid \"Parti\"\nmsgstr \"\"\n");
    folder.write("game/belongings/shop/open.cpp",
        "tr(\"Offres\"); tr_context(\"club\", \"Ouvert\"); tr(\"Dit \\\"oui\\\"\\n\");");
    // Texts are also found inside lists: "Bravo" is nested in `steps`. Both go to the en.po of the
    // module game/shared/goods, not to the folder of the records.
    folder.write("game/shared/goods/records/skins.cfg",
        "[skin_hat]\ndisplay_name = \"Chapeau\"\nsteps = [{\"say\": \"Bravo\"}]\n");
    EXPECT_EQ(folder.run(CHECK), 1);
    EXPECT_TRUE(folder.has_said("game/shared/goods/records/skins.cfg : « Chapeau » n'est pas traduit")) << folder.log;

    ASSERT_EQ(folder.run(COMPLETE), 0) << folder.log;
    EXPECT_EQ(folder.read("game/belongings/shop/en.po"), old + "\nmsgid \"Dit \\\"oui\\\"\\n\"\nmsgstr \"\"\n");
    const std::string added = folder.read("game/shared/goods/en.po");
    EXPECT_EQ(added, "msgid \"Chapeau\"\nmsgstr \"\"\n\nmsgid \"Bravo\"\nmsgstr \"\"\n");
    const std::string all = folder.read("build/translations/messages.pot");
    EXPECT_NE(all.find("\n\n#: game/shared/goods/records/skins.cfg\n#. display_name\nmsgid \"Chapeau\"\nmsgstr \"\"\n"),
        all.npos);
    // An entry with an empty msgstr still counts as untranslated.
    EXPECT_EQ(folder.run(CHECK), 1) << "the texts have no translation yet";

    // A second run finds its own entries and must not add them again.
    ASSERT_EQ(folder.run(COMPLETE), 0);
    EXPECT_EQ(folder.read("build/translations/messages.pot"), all);
    EXPECT_EQ(folder.read("game/shared/goods/en.po"), added);
}

TEST_F(Texts, HaveOneTranslationWithTheSamePlaceholders)
{
    folder.write("game/belongings/shop/open.cpp", "tr(\"Offres\"); tr(\"%s a %d pièces\");");
    const std::string good =
        "msgid \"Offres\"\nmsgstr \"Offers\"\n\nmsgid \"%s a %d pièces\"\nmsgstr \"%s has %d coins\"\n";
    folder.write("game/belongings/shop/en.po", good);
    EXPECT_EQ(folder.run(CHECK), 0) << folder.log;
    for (const auto& [entry, fault] : {std::pair("msgid \"Offres\"\nmsgstr \"Deals\"\n", "se dit « Offers » dans"),
             {"msgid \"%s a %d pièces\"\nmsgstr \"%d coins for %s\"\n", "n'ont pas les mêmes champs"},
             {"msgid \"Offre du jour\"\nmsgstr \"Daily deal\"\n", "n'est plus dans le jeu"},
             {"msgid \"Offres\"\nmsgstr \"Offers\n",
                 "game/prizes/wheel/en.po:2 : le jeu ne sait pas lire cette ligne"}}) {
        folder.write("game/prizes/wheel/en.po", entry);
        EXPECT_EQ(folder.run(CHECK), 1) << entry;
        EXPECT_TRUE(folder.has_said(fault)) << folder.log;
    }
}
