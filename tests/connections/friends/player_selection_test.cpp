#include "engine/ui/widgets/check_box.h"
#include "game/connections/friends/player_selection_list.h"
#include "tests/connections/friends/company.h"

TEST(PlayerSelection, TicksNoMoreThanItMay)
{
    Person player(nullptr, {});
    auto& list = player.tree.root().add<PlayerSelectionList>();
    std::vector<int> counts;
    list.selection_changed.connect([&](int count) { counts.push_back(count); });
    const auto ids = [&] {
        std::string all;
        for (const auto& chosen : list.get_selected())
            all += chosen.id;
        return all;
    };
    /// Which boxes can be ticked or unticked.
    const auto open = [&] {
        std::string all;
        for (const CheckBox* box : list.all<CheckBox>())
            all += box->is_disabled() ? '-' : 'x';
        return all;
    };
    list.setup(
        {{"a", "Zoé"}, {"", "nobody"}, {"b"}, {"c", "Tom", PresenceManager::IN_GAME, "Déjà en partie"}, {"d"}}, 2);
    EXPECT_EQ(open(), "xx-x");
    list.set_selected({"d", "c", "b", "a"});
    EXPECT_EQ(ids(), "ab") << "in the order of the rows, and no more than two";
    EXPECT_EQ(open(), "xx--");
    EXPECT_EQ(list.get_selected()[0].display_name, "Zoé");
    EXPECT_EQ(list.get_selected()[1].display_name, "") << "not the name that is shown";

    list.all<CheckBox>()[1]->press();
    EXPECT_EQ(open(), "xx-x");
    list.set_selected({"d"});
    EXPECT_EQ(ids(), "d");
    list.clear_selection();
    EXPECT_EQ(list.get_selected_count(), 0);
    EXPECT_EQ(counts.back(), 0);

    const Node& row = list.child(0);
    list.setup({{"a"}, {"b", "", PresenceManager::IN_GAME, "Déjà en partie"}, {"c"}, {"d"}});
    EXPECT_EQ(open(), "x-xx");
    EXPECT_EQ(&list.child(0), &row) << "he may be pressing it";

    list.setup({{"a"}, {"b"}, {"c"}});
    list.set_selected({"a", "b", "c"});
    EXPECT_EQ(open() + ids(), "xxxabc") << "any number";
    counts.clear();
    list.setup({});
    EXPECT_EQ(counts, std::vector{0});
    EXPECT_EQ(list.child_count(), 0);
}
