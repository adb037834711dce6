/*
 * Measures and breaks texts with the real fonts, and checks relations between the results rather
 * than fixed pixel widths. Most tests first measure a text or a part of it and derive the width to
 * wrap at. Positions in a text are counted in visible characters, and byte_at() leads from there
 * to the bytes of the string. That is how the tests look at what stands on either side of a line
 * break.
 */
#include "engine/ui/text/text_layout.h"
#include <gtest/gtest.h>

static TextStyle wrapped(int most_lines = 0)
{
    return {.size = 20, .wrap = TextWrap::WORDS, .most_lines = most_lines};
}

TEST(TextLayout, ScalesWithTheTextSize)
{
    const Vec2 small = text_size("À toi, Éloïse !", {}, 10);
    const Vec2 large = text_size("À toi, Éloïse !", {}, 40);
    EXPECT_GT(small.x, 40);
    EXPECT_NEAR(small.x * 4, large.x, 0.01);
    EXPECT_FLOAT_EQ(small.y, text_line_height({}, 10));
    // A space at the end counts, so a caret behind it can move on while somebody types.
    EXPECT_GT(text_size("LUDO ", {}, 40).x, text_size("LUDO", {}, 40).x);
    // An empty text still has the height of a line.
    EXPECT_EQ(text_size("", {}, 40), Vec2(0, text_line_height({}, 40)));
}

TEST(TextLayout, BreaksBetweenWordsAndInsideTooLongOnes)
{
    const std::string text = "Le dé tombe, le pion avance de six cases.";
    const float natural = text_size(text, {}, 20).x;
    // The text's own width must suffice. A rounding error here would break texts in areas that
    // were sized to fit them.
    EXPECT_EQ(TextLayout(text, wrapped(), natural).line_count(), 1);

    const TextLayout narrow(text, wrapped(), natural * 0.4f);
    EXPECT_GE(narrow.line_count(), 3);
    EXPECT_LE(narrow.size().x, natural * 0.4f + 1);
    for (int line = 1; line < narrow.line_count(); line++)
        EXPECT_EQ(text[narrow.byte_at(narrow.line_start(line)) - 1], ' ');
    EXPECT_FLOAT_EQ(narrow.size().y, float(narrow.line_count()) * narrow.line_height());

    const TextLayout word("Anticonstitutionnellement", wrapped(), 60);
    EXPECT_GE(word.line_count(), 3);
    EXPECT_LE(word.size().x, 61);
    // The four lines are "a", an empty one, "b" and another empty one after the final line break.
    EXPECT_EQ(TextLayout("a\n\nb\n", wrapped(), 100).line_count(), 4);
}

TEST(TextLayout, KeepsFrenchPunctuationWithItsWords)
{
    // Each underscore below stands for a gap before or after a sign. It is replaced by an ordinary
    // space, two kinds of non-breaking space and nothing at all, since players type any of them.
    for (const std::string blank : {" ", "\u00a0", "\u202f", ""}) {
        std::string text = "Touche «_Poser_» pour relier_: on y va_? Oui_! Anticonstitutionnellement_; ‹_bon_›_!_· fin";
        for (std::size_t at; (at = text.find('_')) != std::string::npos;)
            text.replace(at, 1, blank);
        for (const TextWrap wrap : {TextWrap::WORDS, TextWrap::ANYWHERE})
            for (float width = 60; width < 400; width += 7) {
                const TextLayout lines(text, {.size = 20, .wrap = wrap}, width);
                for (int line = 1; line < lines.line_count(); line++) {
                    // Splits the text at the line's start. No closing sign may begin the lower
                    // part, and no opening quotation mark, with its gap, may end the upper one.
                    const std::string before = text.substr(0, lines.byte_at(lines.line_start(line)));
                    const std::string after = text.substr(before.size());
                    for (const char* sign : {"»", "›", ":", "?", "!", ";", "·"})
                        EXPECT_FALSE(after.starts_with(sign)) << before << "/" << after;
                    for (const char* sign : {"«", "‹"})
                        EXPECT_FALSE(before.ends_with(sign + blank)) << before << "/" << after;
                }
            }
    }
    const TextLayout cry("Noooon !!!!!!!!!!!!!!!!!!!!", wrapped(), 120);
    EXPECT_EQ(cry.line_count(), 2) << "a row of exclamation marks is broken like a long word";
    // "Noooon " has 7 characters, so at least 4 marks stay beside the word. Moving the whole row
    // of marks down would leave the first line short.
    EXPECT_GT(cry.line_start(1), 10);
}

TEST(TextLayout, KeepsNumbersWithTheirUnits)
{
    // Returns the text with a slash at each break, wrapped at the width of the given sample. The
    // slashes are inserted from the last line to the first, because each one shifts the bytes
    // behind it.
    const auto lines = [](const std::string& text, const char* widest) {
        const TextLayout layout(text, wrapped(), text_size(widest, {}, 20).x);
        std::string broken = text;
        for (int line = layout.line_count(); --line > 0;)
            broken.insert(layout.byte_at(layout.line_start(line)), "/");
        return broken;
    };
    // The sample is wide enough for "4 " on the first line but not for the whole word after it.
    // The number must then move down with its unit.
    EXPECT_EQ(lines("Contre l'IA · 4 joueurs", "Contre l'IA · 4 jou"), "Contre l'IA · /4 joueurs");
    EXPECT_EQ(lines("Gagne 1 000 pièces", "Gagne 1 000 pi"), "Gagne /1 000 pièces");
    EXPECT_EQ(lines("4 joueurs", "joueurs"), "4 /joueurs") << "a number is only separated if there is no other gap";
}

TEST(TextLayout, MarkupCanChangeTheWeightWithinAWord)
{
    // A mark applies from its start until the next one, so the second mark ends the bold part. The
    // middle "LUD" alone is bold.
    const TextMark marks[] = {{.start = 3, .is_bold = true}, {.start = 6}};
    const float width = TextLayout("LUDLUDLUD", {.size = 20}, 0, marks).size().x;
    EXPECT_NEAR(width, 2 * text_size("LUD", {}, 20).x + text_size("LUD", {.bold = true}, 20).x, 0.5f);
    EXPECT_GT(width, text_size("LUDLUDLUD", {}, 20).x);
}

TEST(TextLayout, CutsWithAnEllipsis)
{
    const std::string text = "Une très longue annonce qui ne tient pas";
    const TextLayout line(text, {.size = 20}, 120);
    EXPECT_TRUE(line.is_cut());
    EXPECT_LE(line.size().x, 120.3f);
    // The lower limit makes sure that the text is cut near the edge and not much too early.
    EXPECT_GT(line.size().x, 90);

    const TextLayout two(text, wrapped(2), 120);
    EXPECT_EQ(two.line_count(), 2);
    EXPECT_TRUE(two.is_cut());
    // Only the last permitted line carries the ellipsis, and must still fit with it.
    EXPECT_LE(two.line_width(1), 120.3f);
    EXPECT_FALSE(TextLayout(text, wrapped(2), 400).is_cut());
    // The width is ample here. The text counts as cut because its second line is not shown.
    EXPECT_TRUE(TextLayout("un\ndeux", wrapped(1), 400).is_cut());
}

TEST(TextLayout, CountsVisibleCharacters)
{
    const struct {
        const char* text;
        int characters;
    } cases[] = {
        {"été", 3}, {"e\u0301te\u0301", 3}, // combining accents
        {"👍🏽!", 2}, // with a skin tone
        {"👩‍👩‍👧‍👦", 1}, // a family made of four characters
        {"🇫🇷🇧🇪", 2}, {"1️⃣❤️", 2}, {"a\r\nb", 3}, {"\xff\xc3", 2}, // the last one is invalid UTF-8
    };
    for (const auto& [text, characters] : cases) {
        const TextLayout layout(text, {.size = 20});
        EXPECT_EQ(layout.character_count(), characters) << text;
        // Each caret must be to the right of the one before, so no character may have zero width.
        // The text with a line break is left out, as its caret returns to the left. Its "\\r\\n"
        // counts as one character.
        for (int i = 0; i < characters && layout.line_count() == 1; i++)
            EXPECT_LT(layout.caret(i).position.x, layout.caret(i + 1).position.x) << text << i;
    }
    // An emoji is as wide as any other, no matter how many characters it consists of.
    EXPECT_FLOAT_EQ(text_size("👩‍👩‍👧‍👦", {}, 20).x, text_size("👍", {}, 20).x);
    EXPECT_FLOAT_EQ(text_size("🇫🇷", {}, 20).x, text_size("👍🏽", {}, 20).x);
}

TEST(TextLayout, FindsTheCharacterUnderAPoint)
{
    const TextLayout layout("Salut 👋🏽 à tous, on joue ?", wrapped(), 120);
    ASSERT_GE(layout.line_count(), 2);
    // Goes there and back: a point just right of each caret must give the same index, also on
    // later lines and at the end of the text. Points outside give the nearest end.
    for (int i = 0; i <= layout.character_count(); i++) {
        const Rect caret = layout.caret(i);
        EXPECT_EQ(layout.character_at(caret.position + Vec2(0.1f, 5)), i);
    }
    EXPECT_EQ(layout.character_at({-50, -50}), 0);
    EXPECT_EQ(layout.character_at({999, 999}), layout.character_count());
}

TEST(TextLayout, WritesArabicFromRightToLeft)
{
    const TextLayout layout("مرحبا بك", {.size = 20});
    // The text has 8 characters. Index 0 is at the right edge and index 8 at the left.
    EXPECT_GT(layout.caret(0).position.x, layout.caret(8).position.x);
    const TextLayout mixed("Joueur مرحبا 3", {.size = 20});
    EXPECT_LT(mixed.caret(0).position.x, mixed.caret(6).position.x);
    EXPECT_GT(mixed.caret(8).position.x, mixed.caret(10).position.x);
    EXPECT_EQ(mixed.selection(0, 14).size(), 1u);
    // Characters 5 to 8 are "r", a space and the first two Arabic letters. Those letters are at
    // the right end of their word, so the rest of the word lies between the two parts. The whole
    // text, in contrast, is one unbroken area.
    EXPECT_EQ(mixed.selection(5, 9).size(), 2u) << "the selection is shown in two parts";
}

TEST(TextLayout, GivesDigitsTheSameWidthOnDemand)
{
    const Font tabular{.tabular_digits = true};
    EXPECT_FLOAT_EQ(text_size("11:11", tabular, 20).x, text_size("00:00", tabular, 20).x);
    // Shows that the option matters: by default, a 1 is narrower than a 0 in this font.
    EXPECT_LT(text_size("11:11", {}, 20).x, text_size("00:00", {}, 20).x);
}

TEST(TextLayout, WritesEveryScriptThatPlayersType)
{
    // All missing characters have the same width.
    const float missing = text_size("\U0010FFFE", {}, 20).x;
    for (const char* text : {"ع", "ש", "ж", "λ", "中", "한", "あ", "ก", "अ", "😀", "→", "−", "♟", "★"})
        EXPECT_NE(text_size(text, {}, 20).x, missing) << text;
}
