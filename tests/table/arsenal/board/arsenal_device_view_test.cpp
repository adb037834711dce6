/*
 * Checks that device figures and frost marks follow the events of a match rather than its bare
 * state, and that they catch up after a timeout if an event never comes. Each test edits the
 * session or sends events through the table, then lets simulated time pass.
 */
#include "game/table/arsenal/board/pawn_marks.h"
#include "tests/table/arsenal/board/arsenal_on_board.h"

TEST(ArsenalDeviceView, ADeviceStaysVisibleUntilItsEvent)
{
    ArsenalOnBoard table;
    auto& objects = table.session->objects;
    objects.add_device(ItemId::RESSORT, 2, {17}, 8);
    objects.add_device(ItemId::GLACE, 1, {22}, 8);
    objects.add_device(ItemId::PORTAILS, 0, {5, 14}, 8);
    objects.add_device(ItemId::TREMPLIN, 0, {30}, 8);
    table.announce_state();
    // Keys have the form kind:owner:cells, with the cells joined by commas. The expected list is
    // alphabetical although the devices were added in another order, so the view has to hand out
    // its keys sorted.
    const auto shown = [&] {
        std::vector<std::string> keys;
        for (const auto& [key, device] : table.view->devices().devices())
            keys.push_back(key);
        return keys;
    };
    EXPECT_EQ(shown(), (std::vector<std::string>{"glace:1:22", "portails:0:5,14", "ressort:2:17", "tremplin:0:30"}));

    objects.devices.clear();
    table.announce_state();
    EXPECT_EQ(shown().size(), 4);
    // Each event identifies its device differently: by one ring index, by a list of cells, or by
    // the two ends of a portal. The pawn goes from 14 to 5, so the portal must be found against
    // the order of its cells. The tremplin gets no event.
    table.announce({{"type", "device_triggered"}, {"kind", "ressort"}, {"owner", 2}, {"ring_index", 17}});
    table.announce({{"type", "device_expired"}, {"kind", "glace"}, {"owner", 1}, {"cells", {22}}});
    table.announce({{"type", "portal_traversed"}, {"pawn_id", 0}, {"from_ring", 14}, {"to_ring", 5}});
    EXPECT_EQ(shown(), std::vector<std::string>{"tremplin:0:30"});
    table.tree.run_for(1);
    // The keys vanish with the events, but the figures may stay in the tree for up to a second
    // while they disappear.
    EXPECT_FALSE(table.shows("ressort:2:17") || table.shows("glace:1:22") || table.shows("portails:0:5,14"));
    table.tree.run_for(3.2);
    EXPECT_TRUE(shown().empty()) << "devices disappear even without an event";
}

TEST(ArsenalDeviceView, APawnIsFrozenWithItsEvent)
{
    ArsenalOnBoard table;
    auto& effects = table.session->pawn_effects;
    effects.freeze(4, 1, 0);
    effects.freeze(5, 1, 0);
    table.announce_state();
    EXPECT_FALSE(table.has_mark(4, FrostMark::NAME));
    table.announce({{"type", "pawn_frozen"}, {"pawn_id", 4}, {"player", 1}, {"source", "gel"}});
    EXPECT_TRUE(table.has_mark(4, FrostMark::NAME));
    EXPECT_FALSE(table.has_mark(5, FrostMark::NAME));
    // Pawn 5 never gets an event, so its frost has to come from the timeout.
    table.tree.run_for(4.2);
    EXPECT_TRUE(table.has_mark(5, FrostMark::NAME)) << "the effect appears even without an event";
    // Thawing works the other way round: the state alone removes the mark, without an event or a
    // delay.
    effects.frozen.clear();
    table.announce_state();
    EXPECT_FALSE(table.has_mark(4, FrostMark::NAME));
}

/// A server may send anything.
TEST(ArsenalDeviceView, SurvivesInvalidEvents)
{
    ArsenalOnBoard table;
    // Sends 11 types with 3 numbers each, 33 events in all: a negative number, a small one and one
    // far beyond the ring. Each event carries the fields of all types, so handlers don't stop
    // early at a missing one.
    for (const char* type : {"device_placed", "device_triggered", "device_expired", "forced_move", "portal_traversed",
             "pawn_frozen", "freeze_ended", "mine_triggered", "mine_expired", "mine_moved", "box_taken"})
        for (const int number : {-7, 3, 99999})
            table.announce({{"type", type}, {"kind", "?"}, {"seat", number}, {"owner", number}, {"player", number},
                {"pawn_id", number}, {"ring_index", number}, {"cells", {number, number, number}}, {"from", number},
                {"from_ring", number}, {"to_ring", number}, {"from_progress", 0}, {"to_progress", number}});
    // Effects and timeouts that the events started must also run out without a crash; there is
    // nothing else to expect.
    table.tree.run_for(5);
}
