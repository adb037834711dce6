/*
 * Exports the goods as a TypeScript module into a temporary folder, then parses the JSON in it and
 * compares some entries. The option --check compares an existing file with a new export and fails
 * if it is missing or differs. The steps build on each other, since the first check needs the
 * folder to be still empty.
 */
#include "engine/base/json.h"
#include "tests/tools/run_tool.h"

TEST(EconomyCatalogue, ExportsTheRecords)
{
    constexpr const char* FILE_NAME = "server/src/economy_catalog_data.ts";
    ToolFolder folder;
    EXPECT_EQ(folder.run(LUDO_EXPORT_ECONOMY_CATALOG " --check"), 1) << "the file doesn't exist yet";
    ASSERT_EQ(folder.run(LUDO_EXPORT_ECONOMY_CATALOG), 0) << folder.log;
    const std::string module = folder.read(FILE_NAME);
    EXPECT_EQ(folder.run(LUDO_EXPORT_ECONOMY_CATALOG " --check"), 0);
    ASSERT_EQ(folder.run(LUDO_EXPORT_ECONOMY_CATALOG " again.ts"), 0);
    // Two exports must give the same bytes, or --check would fail without a change.
    EXPECT_EQ(folder.read("again.ts"), module);

    // The JSON lies between the first "= " and the last semicolon: `x = {"a":1};` gives `{"a":1}`.
    const std::size_t from = module.find("= ") + 2;
    const auto catalog = parse_json(module.substr(from, module.rfind(';') - from));
    ASSERT_TRUE(catalog);
    const Json& items = (*catalog)["items"];
    for (const auto& [id, kind, coins, is_everybodys] :
        {std::tuple("yard_marelle", "yard", 200, false), {"offer_marelle", "shop", 200, false},
            {"skin_tortue", "shop", 0, false}, {"capture_hammer_basic", "emote", 0, true},
            {"capture_hammer_lot2_01", "emote", 400, false}, {"throw_water", "reaction", 500, false}}) {
        const Json& item = dictionary_in(items, id);
        EXPECT_EQ(text_in(item, "kind"), kind) << id;
        // The default of -1 makes a missing price fail even where 0 is expected.
        EXPECT_EQ(int_in(item, "priceCoins", -1), coins) << id;
        EXPECT_EQ(bool_in(item, "defaultOwned"), is_everybodys) << id;
    }
    EXPECT_EQ((*catalog)["passTiers"][1]["free"], Json({{"coins", 0}, {"itemId", "die_ardoise"}}));
    EXPECT_EQ((*catalog)["missions"]["daily_play"]["period"], "DAILY");
    EXPECT_GT((*catalog)["events"].size(), 50u) << "the weekend cups and the festivals";

    // A single extra space is enough to make the file outdated.
    folder.write(FILE_NAME, module + " ");
    EXPECT_EQ(folder.run(LUDO_EXPORT_ECONOMY_CATALOG " --check"), 1);
    folder.write("server/taken", "");
    EXPECT_EQ(folder.run(LUDO_EXPORT_ECONOMY_CATALOG " server/taken/data.ts"), 1) << "the path leads through a file";
}
