/*
 * Checks a list of players with check boxes, of whom a limited number can be selected. The helpers
 * turn its state into short strings: ids() joins the selected ids, and open() shows which boxes
 * can be pressed. The same list is set up several times, so that later steps also check what
 * remains of earlier rows and selections.
 */
#include "engine/ui/widgets/check_box.h"
#include "game/connections/friends/player_selection_list.h"
#include "tests/connections/friends/company.h"

TEST(PlayerSelection, IsLimited)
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
    /// Returns "x" for each enabled box, and "-" for each disabled one.
    const auto open = [&] {
        std::string all;
        for (const CheckBox* box : list.all<CheckBox>())
            all += box->is_disabled() ? '-' : 'x';
        return all;
    };
    // The entry without an id gets no row, and "c" is disabled as he is in a game. This leaves a,
    // b, c and d as "xx-x".
    list.setup(
        {{"a", "Zoé"}, {"", "nobody"}, {"b"}, {"c", "Tom", PresenceManager::IN_GAME, "Déjà en partie"}, {"d"}}, 2);
    EXPECT_EQ(open(), "xx-x");
    list.set_selected({"d", "c", "b", "a"});
    EXPECT_EQ(ids(), "ab") << "in the order of the rows, and no more than two";
    EXPECT_EQ(open(), "xx--");
    EXPECT_EQ(list.get_selected()[0].display_name, "Zoé");
    EXPECT_EQ(list.get_selected()[1].display_name, "") << "it contains the player's name, not the displayed substitute";

    // Deselecting "b" frees a place, so "d" is enabled again. "c" stays disabled for his own
    // reason.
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
    EXPECT_EQ(&list.child(0), &row) << "rows are updated in place, as the player may be pressing one";

    list.setup({{"a"}, {"b"}, {"c"}});
    list.set_selected({"a", "b", "c"});
    EXPECT_EQ(open() + ids(), "xxxabc") << "without a limit, all can be selected";
    counts.clear();
    // The selected rows disappear, which must be reported as one change to 0.
    list.setup({});
    EXPECT_EQ(counts, std::vector{0});
    EXPECT_EQ(list.child_count(), 0);
}
