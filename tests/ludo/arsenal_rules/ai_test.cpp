#include "game/ludo/arsenal_rules/arsenal_ai.h"
#include "tests/ludo/arsenal_rules/match.h"

/// Returns the choice of seat 0 as "slot on target".
static std::string _choice(const ArsenalMatch& match, AiDifficulty difficulty = AiDifficulty::GREEDY)
{
    Random random(1);
    const auto choice = ArsenalAi::choose_activation(match.session, match.turn(), difficulty, random);
    return choice ? fmt::format("{} on {}", choice->slot, choice->target) : "";
}

TEST(ArsenalAi, UsesTheMostUsefulItemAndKeepsTheRest)
{
    struct Case {
        std::initializer_list<Pawn> pawns;
        DicePool dice;
        std::initializer_list<ItemId> bag;
        const char* choice;
    };
    const Case cases[] = {
        {{}, {}, {}, ""},
        // Doubled, a three becomes a six and takes a pawn out of the yard.
        {{}, {{0, 3}}, {ItemId::TURBO}, "0 on -1"},
        {{on_ring(0, 10)}, {{0, 3}}, {ItemId::TURBO}, ""},
        // Capturing by moving backwards is worth most.
        {{on_ring(0, 10), on_cell(4, 7)}, {{0, 3}}, {ItemId::TURBO, ItemId::REVERSER}, "1 on 0"},
        {{on_ring(0, 10)}, {{0, 3}}, {ItemId::REVERSER}, ""},
        // The cell where the most opponents can land. Of equal cells, the first one is chosen.
        {{on_cell(4, 20), on_cell(8, 27)}, {}, {ItemId::MINE}, "0 on 28"},
        {{on_cell(4, 11)}, {}, {ItemId::MINE}, ""}, // about to enter its lane
        // A spring must not throw opponents onto the player's own pawns.
        {{on_cell(4, 20), on_ring(0, 18)}, {}, {ItemId::RESSORT}, "0 on 22"},
        {{on_cell(4, 20)}, {}, {ItemId::TREMPLIN}, ""},
        {{on_ring(0, 20)}, {}, {ItemId::TREMPLIN}, "0 on 21"},
        // Freezing is only worth it if the pawn has come far or threatens another one.
        {{on_ring(0, 40), on_cell(4, 33)}, {}, {ItemId::GEL}, ""},
        {{on_ring(0, 40), on_cell(4, 36)}, {}, {ItemId::GEL}, "0 on 4"},
        {{on_ring(0, 40)}, {}, {ItemId::SHIELD}, ""},
    };
    for (const Case& tried : cases) {
        ArsenalMatch match(tried.pawns);
        match.dice = tried.dice;
        for (const ItemId item : tried.bag)
            match.session.inventory.add(0, item);
        EXPECT_EQ(_choice(match), tried.choice) << &tried - cases;
    }
    ArsenalMatch match({on_ring(0, 40), on_ring(1, 12)});
    match.session.inventory.add(0, ItemId::SHIELD);
    match.session.inventory.add(1, ItemId::MINE);
    EXPECT_EQ(_choice(match), "0 on 0") << "an opponent could place a mine";
    match.session.items_used_this_turn = 1;
    EXPECT_EQ(_choice(match), "");
}

TEST(ArsenalAi, UsesPortalsThatLeadAheadToSafety)
{
    struct Case {
        int from, to;
        std::initializer_list<Pawn> others;
        bool traverses;
    };
    const Case cases[] = {
        {10, 23, {}, true},
        {23, 10, {}, false},
        {49, 10, {}, false}, // beyond the pawn's own start
        {10, 23, {on_cell(4, 23)}, false},
        {10, 18, {on_cell(4, 16)}, true}, // one more die could catch it
        {10, 17, {on_cell(4, 15)}, false},
    };
    for (const Case& tried : cases) {
        ArsenalMatch match(tried.others);
        Pawn& pawn = *match.pawns.find(0) = on_cell(0, tried.from);
        match.session.objects.add_device(ItemId::PORTAILS, 2, {tried.from, tried.to}, 8);
        EXPECT_EQ(ArsenalAi::choose_portal_traverse(match.session, pawn, match.pawns, match.rules), tried.traverses)
            << tried.from << " to " << tried.to;
    }
}

TEST(ArsenalAi, ReplacesTheLeastUsefulItem)
{
    struct Case {
        ItemId first, second, found;
        int slot;
    };
    for (const Case& tried :
        {Case{ItemId::SHIELD, ItemId::TREMPLIN, ItemId::MINE, 0}, {ItemId::REVERSER, ItemId::TURBO, ItemId::GEL, -1},
            {ItemId::GLACE, ItemId::GLACE, ItemId::MINE, 0}, {ItemId::MINE, ItemId::SHIELD, ItemId::MINE, -1}}) {
        ArsenalMatch match;
        match.session.inventory.add(0, tried.first);
        match.session.inventory.add(0, tried.second);
        EXPECT_EQ(ArsenalAi::choose_replacement(match.session, 0, tried.found), tried.slot);
    }
}
