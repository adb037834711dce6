/*
 * Checks text functions that work on characters instead of bytes, the filling of patterns, and
 * translation from a catalogue. Patterns are translated first and filled afterwards, so the text
 * of an argument is never taken for a pattern. The language is global state: the tests that change
 * it set it back to French at the end, since others expect French texts.
 */
#include "engine/base/amount.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include <gtest/gtest.h>

TEST(Text, CountsAndCutsCharacters)
{
    EXPECT_EQ(text_length("À toi 🎲"), 7);
    // The second number is the start and the third a count of characters. A start past the end
    // gives an empty text.
    EXPECT_EQ(text_part("élève", 1, 3), "lèv");
    EXPECT_EQ(text_part("élève", 4), "e");
    EXPECT_EQ(text_part("élève", 9), "");
}

TEST(Text, HandlesCaseAccentsAndSpaces)
{
    EXPECT_EQ(upper("récompenses œuf"), "RÉCOMPENSES ŒUF");
    EXPECT_EQ(lower("ÉPIQUE"), "épique");
    EXPECT_EQ(capitalized("école À"), "École À");
    // Folding also splits ligatures, so the result can have more letters than the input.
    EXPECT_EQ(folded("Éloïse ÇA, Cœur ÆŒ"), "eloise ca, coeur aeoe");
    EXPECT_EQ(trimmed(" \t\u00A0Zoé B.\u202F\n"), "Zoé B.");
    EXPECT_EQ(trimmed(" \n"), "");
    // A byte that isn't valid UTF-8 becomes the replacement character.
    EXPECT_EQ(upper("\xFF"), "\uFFFD");
}

TEST(Text, FillsPatterns)
{
    EXPECT_EQ(filled("%s joue le %d", std::string("Zoé"), 6), "Zoé joue le 6");
    EXPECT_EQ(filled("%02d:%02d %+d %+d", 7, -3, 4, -4), "07:-3 +4 -4");
    // 12.25 lies exactly between two results and is rounded to the even digit, 12.2. The whole
    // number 1 is accepted by %f.
    EXPECT_EQ(filled("%.1f %% %.0f %6.2f|%f", 12.25, 2.0f, 3.14159, 1), "12.2 % 2   3.14|1.000000");
    // Padding counts characters, so "été" gets two spaces despite its five bytes. Zeros go between
    // the sign and the digits.
    EXPECT_EQ(filled("%-5s|%5s|%05d", "été", "🎲", -42), "été  |    🎲|-0042");
}

TEST(Text, ShortensDeBeforeAVowel)
{
    EXPECT_EQ(filled("La partie de %s", "Éloïse"), "La partie d'Éloïse");
    EXPECT_EQ(filled("De %s et de %s", "Œdipe", "Zoé"), "D'Œdipe et de Zoé");
    // Nothing is shortened without a "de" directly before the value, before a digit or before an
    // empty text.
    EXPECT_EQ(filled("Le code %s, la part de %d, de %s", "ABC", 8, ""), "Le code ABC, la part de 8, de ");
}

TEST(Text, SurvivesInvalidPatternsAndValues)
{
    EXPECT_EQ(filled("%s et %s", "un"), "un et %s");
    EXPECT_EQ(filled("rien", 1, 2), "rien");
    // A value of the wrong type is shown as well as possible: text stays text, and 2.9 is cut to 2
    // for %d.
    EXPECT_EQ(filled("%d %d %s", "trois", 2.9, 2.5), "trois 2 2.5");
    // Unknown or unfinished patterns stay as they are and don't use up an argument.
    EXPECT_EQ(filled("50 % de %x %999d %", 3), "50 % de %x %999d %");
    EXPECT_EQ(filled("%s gagne %d", "%d%s", 3), "%d%s gagne 3") << "patterns in arguments are not replaced";
}

static constexpr const char* ENGLISH = R"(msgid ""
msgstr "Language: en\n"

#: game/table/hud.cpp:12
msgid "À toi, %s !"
msgstr "Your turn, %s!"

msgctxt "initiale de difficulté"
msgid "M"
msgstr "H"

msgid "Retour"
msgstr ""

msgid "%d pion"
msgid_plural "%d pions"
msgstr[0] "%d pawn"
msgstr[1] "%d pawns"

msgid ""
"Deux "
"lignes\n"
msgstr ""
"Two "
"lines\n"
)";

TEST(Text, TemplatesAreTranslatedBeforeTheyAreFilled)
{
    struct Listener : Object {
        std::string text;
        // Runs at each change of language and records which text was in force, so the new
        // catalogue must be in place before the signal is emitted.
        void hear() { text += tr("Retour") + locale(); }
    } listener;
    locale_changed.connect(&listener, &Listener::hear);
    EXPECT_EQ(tr("À toi, %s !", "Zoé"), "À toi, Zoé !");
    set_locale("en", ENGLISH);
    EXPECT_EQ(tr("À toi, %s !", "Retour"), "Your turn, Retour!");
    EXPECT_EQ(tr("Deux lignes\n"), "Two lines\n");
    // The catalogue has "M" only with a context, so the plain lookup falls back to the original
    // text.
    EXPECT_EQ(tr("M"), "M");
    EXPECT_EQ(tr_context("initiale de difficulté", "M"), "H");
    EXPECT_EQ(tr("100 %"), "100 %");
    EXPECT_EQ(amount_text(1500) + " " + amount_text(-999), "1,500 -999");
    set_locale("fr");
    EXPECT_EQ(amount_text(-1234567) + " " + amount_text(-999), "-1\u00a0234\u00a0567 -999");
    EXPECT_EQ(tr_context("initiale de difficulté", "M"), "M");
    EXPECT_EQ(listener.text, "RetourenRetourfr") << "an empty translation shows the French text";
}

TEST(Text, ADamagedCatalogueIsUsedAsFarAsItIsReadable)
{
    std::vector<std::string> lines;
    {
        const LogCapture log([&](LogLevel, const std::string& line) { lines.push_back(line); });
        set_locale("en", ENGLISH);
        EXPECT_TRUE(lines.empty());
        // The third line lacks its closing quote, so "Jouer" stays untranslated and that line is
        // logged. Reading continues with the next entry, and "Retour" becomes "Back". The bare
        // msgid at the end adds no message.
        set_locale("en", "# Menu\nmsgid \"Jouer\"\nmsgstr \"Play\n\nmsgid \"Retour\"\nmsgstr \"Back\"\nmsgid");
    }
    EXPECT_EQ(tr("Retour") + tr("Jouer"), "BackJouer");
    EXPECT_EQ(lines, std::vector<std::string>{"Traduction « en » : la ligne 3 est illisible"});
    set_locale("fr");
}
