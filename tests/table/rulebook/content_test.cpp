/*
 * Checks the content of the rulebook against the game. The examples are played by the simulator
 * and their verdicts compared with what the book expects, and entries, links, translations and
 * search are verified on the loaded catalog. The tests share one catalog through book(), which
 * also records what is logged while it loads. The last tests feed the simulator with steps of
 * their own, to see how it treats invalid input and other rules.
 */
#include "engine/base/log.h"
#include "engine/base/translation.h"
#include "engine/files/assets.h"
#include "game/ludo/rules/rule_facts.h"
#include "game/table/rulebook/content/rulebook_catalog.h"
#include "game/table/rulebook/content/rulebook_simulator.h"
#include <gtest/gtest.h>
#include <set>

/// Everything that was logged while the book was loaded.
static std::string faults;

// Loads the catalog at the first call and keeps it. The capture lives just as long as the lambda,
// so faults receives what is logged during loading and nothing from later tests.
static const RulebookCatalog& book()
{
    static const RulebookCatalog& classic = []() -> const RulebookCatalog& {
        const LogCapture log([](LogLevel, const std::string& line) { faults += line + "\n"; });
        return RulebookCatalog::classic();
    }();
    return classic;
}

// The game must do what the book tells players.
TEST(Rulebook, PlaysEachExampleAsItsAuthorExpects)
{
    // The number is fixed so that an example lost in loading is noticed. Adding one means changing
    // it here.
    ASSERT_EQ(book().all_examples.size(), 30u);
    for (const RulebookExample& example : book().all_examples) {
        const auto frames = RulebookSimulator::run(example);
        // The first frame shows the position before any step, so the verdict on step i is in frame
        // i + 1.
        ASSERT_EQ(frames.size(), example.steps.size() + 1) << example.id;
        EXPECT_FALSE(frames.back().conclusion.empty()) << example.id;
        for (std::size_t i = 0; i < example.steps.size(); i++) {
            const Json& verdict = frames[i + 1].verdict;
            EXPECT_FALSE(verdict.contains("error")) << example.id << ", step " << i << ": " << verdict.dump();
            // Compares only the keys that the author has listed. A verdict may contain more.
            for (const auto& [key, value] : example.steps[i].expect.items())
                EXPECT_TRUE(verdict.contains(key) && same_value(verdict[key], value))
                    << example.id << ", step " << i << ": " << key << " of " << verdict.dump();
        }
    }
}

TEST(Rulebook, IsConsistent)
{
    EXPECT_EQ(book().categories.size(), 14u);
    EXPECT_EQ(book().entries.size(), 104u);

    // Categories and entries share one set of ids, so an entry may not be named like a category
    // either. An example shown by several entries counts once in the other set.
    std::set<std::string> ids, shown;
    for (const RulebookCategory& category : book().categories) {
        EXPECT_TRUE(ids.insert(category.id).second) << category.id;
        EXPECT_FALSE(book().entries_of(category.id).empty()) << category.id;
    }
    for (const RulebookEntry& entry : book().entries) {
        EXPECT_TRUE(ids.insert(entry.id).second) << entry.id << " is listed twice";
        EXPECT_FALSE(entry.title.empty() || entry.rule.empty()) << entry.id;
        EXPECT_TRUE(entry.place.empty() || !RuleFacts::place_text(entry.place).empty()) << entry.id;
        for (const std::string& topic : entry.see_also)
            EXPECT_TRUE(book().resolve_topic(topic)) << entry.id << " points to " << topic;
        for (const std::string& example : entry.examples) {
            EXPECT_TRUE(book().example(example)) << entry.id << " shows " << example;
            shown.insert(example);
        }
    }
    // Each id in the set was found in the book, so equal sizes mean that no example is left over.
    EXPECT_EQ(shown.size(), book().all_examples.size()) << "some examples are never shown";
    // The topic must lead to an entry. A category alone would not be enough.
    for (const char* topic : {"barriere_bloque", "sortir", "liberer", "former", "capture_simple", "entrer_couloir"})
        EXPECT_TRUE(book().resolve_topic(topic).entry) << "tips in the match link to " << topic;
    // Meaningful only after book() has been called, which the checks above have done.
    EXPECT_EQ(faults, "");
}

TEST(Rulebook, IsTranslated)
{
    // The texts come from two files, joined by a line break so that the last line of one doesn't
    // run into the next.
    set_locale("en",
        *assets::read("translations/en/game_rulebook.po") + "\n" + *assets::read("translations/en/game_rules.po"));
    const auto check = [](const std::string& id, std::initializer_list<std::string> texts) {
        for (const std::string& text : texts)
            EXPECT_TRUE(text.empty() || detail::translation(text, "")) << id << ": " << text;
    };
    check("cover", {book().title, book().small_words});
    for (const RulebookCategory& category : book().categories)
        check(category.id, {category.title, category.short_title, category.intro});
    for (const RulebookEntry& entry : book().entries) {
        check(entry.id, {entry.title, entry.rule, entry.why, entry.remember, entry.keywords});
        for (const std::string& detail : entry.details)
            check(entry.id, {detail});
    }
    for (const RulebookExample& example : book().all_examples) {
        check(example.id, {example.title, example.situation, example.conclusion});
        for (const RulebookExample::Step& step : example.steps)
            check(example.id, {step.say});
    }
    EXPECT_EQ(book().search("What does a double six do?")[0].entry->id, "q_double_six");
    // The locale is shared by the whole program, and the other tests expect French.
    set_locale("fr");
}

TEST(Rulebook, ResolvesTopics)
{
    // Writes a result as "category entry", with "-" for a part that was not found.
    const auto names = [](std::string_view topic) {
        const auto [category, entry] = book().resolve_topic(topic);
        return (category ? category->id : "-") + " " + (entry ? entry->id : "-");
    };
    EXPECT_EQ(names("des"), "des -");
    EXPECT_EQ(names("double_six"), "des double_six");
    EXPECT_EQ(names("faq/double_six"), "faq double_six");
    // An unknown entry in a known category falls back to the category. An unknown category or a
    // third part gives nothing at all, even if "double_six" exists elsewhere.
    EXPECT_EQ(names("des/nothing"), "des -");
    for (const char* unknown : {"", "nothing", "nothing/double_six", "des/double_six/x"})
        EXPECT_EQ(names(unknown), "- -") << unknown;
}

TEST(Rulebook, SearchToleratesSpelling)
{
    // Returns the id of the best result, or an empty text if there is none.
    const auto first = [](std::string_view query) {
        const auto results = book().search(query);
        return results.empty() ? "" : results[0].entry->id;
    };
    EXPECT_EQ(first("double 6"), "double_six");
    EXPECT_EQ(first("LIBÉRER"), "liberer");
    EXPECT_EQ(first("liberer"), "liberer");
    EXPECT_EQ(first("manger"), "capture_simple") << "found by its keyword";
    // Whole sentences must lead to the entry that answers them, in spite of words such as "je peux
    // pas" that say nothing about the topic.
    for (const auto& [question, answer] :
        {std::pair("C'est quoi, une barrière ?", "former"), {"Que fait un double 6 ?", "q_double_six"},
            {"pourquoi ce pion ne peut pas sortir", "sortir"}, {"je peux pas sortir", "sortir"},
            {"passer mon tour", "de_inutilisable"}, {"comment jouer", "but"}, {"Qui gagne ?", "gagner"}})
        EXPECT_EQ(first(question), answer) << question;
    // Covers a plural with a capital letter, a missing letter and two letters in the wrong order.
    for (const char* typed : {"barrière", "Barrières", "barière", "barrirèe"})
        EXPECT_EQ(first(typed), "former") << typed;
    for (const char* nothing : {"", " ?! ", "a", "bot", "xyzzy"})
        EXPECT_EQ(first(nothing), "") << nothing;
}

// ---------------------------------------------------------------------------------------------------------------------

/// Returns the verdicts on the steps of an example with these rules.
static std::vector<Json> verdicts(
    std::string_view steps, const PawnList& pawns, const std::vector<int>& dice, const MatchRules& rules = TAMO_RULES)
{
    // The steps are read from JSON as in the book, while pawns and dice are set directly. The
    // result begins with the frame before the first step, so step n, counted from 1, is at index
    // n.
    RulebookExample example;
    const Json fields{{"steps", *parse_json(steps)}};
    Record("test", fields).read_into(example);
    example.pawns = pawns;
    example.dice = dice;
    std::vector<Json> all;
    for (const RulebookFrame& frame : RulebookSimulator::run(example, rules))
        all.push_back(frame.verdict);
    return all;
}

TEST(RulebookSimulator, SkipsInvalidSteps)
{
    // The first six steps ask for a pawn that doesn't exist, a 5 that wasn't rolled, a combination
    // of one die, two 3s where there is one, a roll of a single die and again pawn 9.
    const auto all = verdicts(R"([{"do": "move", "pawn": 9, "die": 3}, {"do": "move", "pawn": 0, "die": 5},
        {"do": "combined", "pawn": 0, "dice": [3]}, {"do": "combined", "pawn": 0, "dice": [3, 3]},
        {"do": "roll", "dice": [1]}, {"do": "pawn_dice", "pawn": 9}, {"do": "move", "pawn": 0, "die": 3}])",
        {{0, 0, PawnState::RING, 10}}, {3, 4});
    for (int step = 1; step < 7; step++)
        EXPECT_TRUE(all[std::size_t(step)].contains("error")) << step;
    // The seventh step is valid and moves from 10 to 13. That shows that the six before it neither
    // moved the pawn nor used up the 3.
    EXPECT_EQ(all[7]["new_progress"], 13);
}

TEST(RulebookSimulator, FollowsTheGivenRules)
{
    const PawnList pawns{{0, 0, PawnState::RING, 10}, {8, 2, PawnState::RING, 39}}; // red is on blue's cell 13
    // The 3 takes blue from 10 to 13, onto red.
    const char* capture = R"([{"do": "move", "pawn": 0, "die": 3}])";
    EXPECT_TRUE(verdicts(capture, pawns, {3, 5})[1]["merged"]);
    MatchRules rules;
    // With merging turned off, the same move is judged as a capture.
    rules.merge_wasted_dice = false;
    EXPECT_TRUE(verdicts(capture, pawns, {3, 5}, rules)[1]["capture"]);

    // The step names the dice in a different order from the roll, and the pawn still moves by
    // their sum, 10 + 8 = 18.
    const auto both = verdicts(R"([{"do": "combined", "pawn": 0, "dice": [5, 3]}])", pawns, {3, 5});
    EXPECT_EQ(both[1]["new_progress"], 18);

    // The classic rules use one die. The first six earns another roll, and the third in a row ends
    // in a bust.
    const auto classic =
        verdicts(R"([{"do": "roll", "dice": [6]}, {"do": "roll", "dice": [6]}, {"do": "roll", "dice": [6]}])", pawns,
            {}, MatchRules::classic());
    EXPECT_TRUE(classic[1]["reroll"]);
    EXPECT_TRUE(classic[3]["bust"]);
}
