/*
 * Checks the rules of the items one by one, on matches whose pawns are placed by hand. A test uses
 * an item or lays a device, reports a landing, and compares the types of the events and the pawns
 * that result. Pawns 0 to 3 belong to seat 0, 4 to 7 to seat 1, and so on. Since the way of seat 0
 * begins at cell 0, progress and ring cell are the same number for its pawns on the ring.
 */
#include "game/ludo/arsenal_rules/arsenal_ai.h"
#include "game/ludo/arsenal_rules/item_effects.h"
#include "tests/ludo/arsenal_rules/match.h"

TEST(Arsenal, MinesHitOpponentsAndStayHidden)
{
    ArsenalMatch match({on_cell(4, 20), on_cell(8, 20), on_cell(5, 30)});
    EXPECT_EQ(match.use(ItemId::MINE, 30), "invalid_cell") << "another pawn stands there";
    EXPECT_EQ(match.use(ItemId::MINE, 22), "item_activated mine_placed");
    EXPECT_EQ(match.use(ItemId::MINE, 23), "mine_already_active");
    // A mine placed in this turn can still be moved, here from 22 to 21. Asking for the cell where
    // it already lies is refused.
    EXPECT_TRUE(match.session.move_mine(match.turn(), 21).ok);
    EXPECT_EQ(match.session.move_mine(match.turn(), 21).reason, "invalid_cell");

    // A player who places a mine on the same cell doesn't learn of the first one.
    match.next_turn();
    // The mine of seat 0 doesn't count here: seat 1 has placed none yet that it could move.
    EXPECT_EQ(match.session.check_mine_move(match.turn()), "no_fresh_mine");
    EXPECT_EQ(match.use(ItemId::MINE, 21), "item_activated mine_placed");
    EXPECT_EQ(match.use(ItemId::GLACE, 21), "invalid_cell") << "the player's own mine is there";
    // Two mines lie on cell 21 by now, but seat 0 is told of one.
    EXPECT_EQ(list_in(match.session.objects.to_dict(0), "mines").size(), 1u);

    *match.pawns.find(8) = on_cell(8, 21);
    // Only one of the two mines goes off, the one of seat 0, which then holds the pawn. The mine
    // of seat 1 stays for the next landings.
    EXPECT_EQ(match.land(8), "mine_triggered");
    EXPECT_EQ(*match.pawns.find(8), held_by(0, 8));
    *match.pawns.find(4) = on_cell(4, 21);
    EXPECT_EQ(match.land(4), "") << "a mine doesn't harm its owner's pawns";
    match.session.pawn_effects.add_shield(9, 2, 1);
    *match.pawns.find(9) = on_cell(9, 21);
    EXPECT_EQ(match.land(9), "shield_absorbed mine_triggered");
    // The shield saves the pawn, yet the mine is used up all the same.
    EXPECT_EQ(match.pawns.find(9)->state, PawnState::RING);
    EXPECT_TRUE(match.session.objects.mines.empty());
}

TEST(Arsenal, DevicesActOnceOnTheirTargets)
{
    struct Case {
        ItemId kind;
        int owner;
        Pawn pawn;
        const char* events;
        int progress;
        std::vector<Pawn> others = {};
    };
    // RESSORT throws an opponent's pawn back by three, from 10 to 7, but not behind its start, so
    // 2 becomes 0. TREMPLIN carries a pawn three ahead, from 10 to 13, or from 49 to 52 into its
    // lane; two pawns together on 12 stop it at 11. GLACE leaves the pawn where it is.
    const Case cases[] = {
        {ItemId::RESSORT, 1, on_ring(0, 10), "device_triggered forced_move", 7},
        {ItemId::RESSORT, 1, on_ring(0, 2), "device_triggered forced_move", 0},
        {ItemId::RESSORT, 0, on_ring(0, 10), "", 10},
        {ItemId::RESSORT, 1, on_ring(0, 10), "device_triggered forced_move forced_capture", 7, {on_cell(12, 7)}},
        {ItemId::TREMPLIN, 0, on_ring(0, 10), "device_triggered forced_move", 13},
        {ItemId::TREMPLIN, 0, on_ring(0, 49), "device_triggered forced_move", 52},
        {ItemId::TREMPLIN, 1, on_ring(0, 10), "device_triggered forced_move", 11, {on_ring(1, 12), on_ring(2, 12)}},
        {ItemId::GLACE, 1, on_ring(0, 10), "device_triggered pawn_frozen", 10},
    };
    for (const Case& tried : cases) {
        SCOPED_TRACE(tried.events);
        ArsenalMatch match({tried.pawn});
        for (const Pawn& other : tried.others)
            *match.pawns.find(other.id) = other;
        // The device is laid under the pawn, so that land() finds it without a move. Progress can
        // serve as the cell because the tried pawn is one of seat 0.
        match.session.objects.add_device(tried.kind, tried.owner, {tried.pawn.progress}, 8);
        EXPECT_EQ(match.land(0), tried.events);
        EXPECT_EQ(match.pawns.find(0)->progress, tried.progress);
        // A device that did something is gone, one that spared the pawn stays.
        EXPECT_EQ(match.session.objects.devices.empty(), *tried.events != '\0');
    }
    // A pawn that lands on ice in its own turn is frozen in the next one, too.
    ArsenalMatch match({on_ring(0, 10)});
    match.session.objects.add_device(ItemId::GLACE, 1, {10}, 8);
    match.land(0);
    // The five tries fall into the turn of seat 0, those of the three others, and the next turn of
    // seat 0. The pawn is free only after that one has ended.
    for (int turn = 0; turn < 5; turn++, match.next_turn())
        EXPECT_EQ(RuleEngine::try_move(*match.pawns.find(0), 1, match.pawns, false, match.rules).reason, "pawn_frozen");
    EXPECT_TRUE(RuleEngine::try_move(*match.pawns.find(0), 1, match.pawns, false, match.rules).legal);
}

TEST(Arsenal, PortalsAskBeforeMovingAPawn)
{
    ArsenalMatch match({on_cell(0, 49), on_cell(4, 49), on_cell(8, 10)});
    EXPECT_EQ(match.use(ItemId::PORTAILS, 30, 44), "portal_gap_too_large");
    EXPECT_EQ(match.use(ItemId::PORTAILS, 30, 30), "invalid_cell");
    // Cells 49 and 10 are 13 apart across the end of the ring. The portal belongs to seat 2, but
    // pawns of other seats can be offered the passage.
    match.session.objects.add_device(ItemId::PORTAILS, 2, {49, 10}, 8);
    EXPECT_EQ(match.land(4), "portal_blocked") << "another pawn stands at the exit";
    *match.pawns.find(8) = in_yard(8);
    EXPECT_EQ(match.land(0), "portal_blocked") << "the portal leads across the pawn's own start";
    // Seat 1 starts at cell 13, so for its pawn the same passage from 49 to 10 doesn't cross the
    // start.
    EXPECT_EQ(match.land(4), "portal_offered");
    EXPECT_EQ(match.session.check_activation(match.turn(), 0), "choice_pending");
    EXPECT_EQ(match.types(match.session.resolve_portal(false, match.pawns).events), "portal_declined");
    // Declining leaves the portal on the board, so landing again asks again. Going through uses it
    // up.
    match.land(4);
    EXPECT_EQ(match.types(match.session.resolve_portal(true, match.pawns).events), "portal_traversed");
    EXPECT_EQ(*match.pawns.find(4), on_cell(4, 10));
    EXPECT_TRUE(match.session.objects.devices.empty());
    EXPECT_EQ(match.session.resolve_portal(true, match.pawns).reason, "no_portal_pending");
}

TEST(Arsenal, BoxesFillBagsAndOfferAnExchangeIfFull)
{
    ArsenalMatch match({on_cell(0, 6)});
    // These numbers take the place of chance. The checks below depend on them, since they name the
    // items found: MINE first, then GEL.
    match.session.forced_units = {0, 0.999, 0.5};
    EXPECT_EQ(match.land(0), "box_taken item_granted");
    EXPECT_EQ(match.session.inventory.item_at(0, 0), ItemId::MINE);
    EXPECT_EQ(match.land(0), "") << "the box is empty now";
    // Four changes of turn bring seat 0 back, and the box has been filled again by then.
    for (int turn = 0; turn < 4; turn++)
        match.next_turn();
    match.session.inventory.add(0, ItemId::SHIELD);
    // MINE and SHIELD take up both slots, so the find has to wait for an answer. An answer with
    // slot 2, which doesn't exist, leaves the question open, and slot 1 then gives up the SHIELD.
    EXPECT_EQ(match.land(0), "box_taken item_choice_required");
    EXPECT_EQ(match.session.resolve_choice("replace", 2).reason, "invalid_slot");
    EXPECT_EQ(match.types(match.session.resolve_choice("replace", 1).events), "item_choice_resolved item_granted");
    EXPECT_EQ(match.session.inventory.item_at(0, 1), ItemId::GEL);
    EXPECT_EQ(match.session.resolve_choice("refuse", -1).reason, "no_choice_pending");
}

TEST(Arsenal, TheReverserPreviewsTheRealMoves)
{
    // As the only pawn that can move, it would waste the five by capturing. So both dice are combined, and it passes
    // its victim.
    ArsenalMatch match({on_ring(0, 20), on_cell(4, 17)});
    match.dice = {{0, 3}, {1, 5}};
    // Asked anew each time, because the pawns and effects change between the checks.
    const auto landings = [&] {
        return ReverserEffect::preview_landings(*match.pawns.find(0), match.session, match.turn());
    };
    // The three alone would end on the victim at 17, but it isn't offered. What remains is 20 - 5
    // = 15 and 20 - 8 = 12, both without a capture.
    EXPECT_EQ(landings().dump(),
        R"([{"value":5,"ring_index":15,"capture":false,"legal":true},{"value":8,"ring_index":12,"capture":false,"legal":true}])");
    match.session.inventory.add(0, ItemId::REVERSER);
    Random random(1);
    EXPECT_FALSE(ArsenalAi::choose_activation(match.session, match.turn(), AiDifficulty::GREEDY, random));

    *match.pawns.find(1) = on_ring(1, 3); // this pawn can play the five
    EXPECT_TRUE(landings()[0]["capture"]);
    EXPECT_TRUE(ArsenalAi::choose_activation(match.session, match.turn(), AiDifficulty::GREEDY, random));
    // A frozen pawn can't play the five, so the capture disappears from the preview again.
    match.session.pawn_effects.freeze(1, 0, 1);
    EXPECT_FALSE(landings()[0]["capture"]);
}

TEST(Arsenal, EffectsOnPawnsAndDiceLastAsLongAsTheyShould)
{
    ArsenalMatch match({on_ring(0, 10), on_ring(1, 0), on_cell(4, 8), on_cell(8, 40)});
    EXPECT_EQ(match.use(ItemId::TURBO), "turbo_needs_dice");
    EXPECT_EQ(match.use(ItemId::REVERSER, 0), "wrong_phase");
    match.dice = {{0, 2}, {1, 5}};
    EXPECT_EQ(match.use(ItemId::REVERSER, 1), "invalid_pawn") << "the pawn stands on its start cell";
    // From 10, the two leads back to 8, where pawn 4 stands, and the five to 5. Pawn 1 can play
    // the other die, so the capture is offered.
    EXPECT_EQ(ReverserEffect::preview_landings(*match.pawns.find(0), match.session, match.turn()).dump(),
        R"([{"value":2,"ring_index":8,"capture":true,"legal":true},{"value":5,"ring_index":5,"capture":false,"legal":true}])");
    EXPECT_EQ(match.use(ItemId::REVERSER, 0), "item_activated reverse_applied");
    EXPECT_EQ(RuleEngine::try_move(*match.pawns.find(0), 2, match.pawns, false, match.rules).new_progress, 8);
    EXPECT_EQ(match.use(ItemId::TURBO), "item_activated dice_boosted");
    EXPECT_EQ(match.dice, (DicePool{{0, 4, true}, {1, 10, true}}));
    // The limit per turn is lifted by use(), so it is the doubling already in force that refuses
    // the second TURBO.
    EXPECT_EQ(match.use(ItemId::TURBO), "turbo_already_active");

    EXPECT_EQ(match.use(ItemId::GEL, 8), "invalid_pawn") << "the pawn is too far away";
    EXPECT_EQ(match.use(ItemId::SHIELD, 2), "item_activated shield_applied");
    // The shield is given directly to an opponent's pawn. The first GEL only breaks it, the second
    // one freezes the pawn.
    match.session.pawn_effects.add_shield(4, 1, 0);
    EXPECT_EQ(match.use(ItemId::GEL, 4), "item_activated shield_absorbed");
    EXPECT_EQ(match.use(ItemId::GEL, 4), "item_activated pawn_frozen");

    match.dice.clear();
    // Each effect ends with the turn of a certain seat: the reverser with the turn in which it was
    // used, the freeze with the next turn of the frozen pawn's seat, the shield with the next turn
    // of the seat that used it. Seats 2 and 3 are left out, as nothing here depends on them.
    EXPECT_EQ(match.types(match.session.end_turn(0)), "reverse_ended");
    match.session.begin_turn(1);
    EXPECT_EQ(match.types(match.session.end_turn(1)), "freeze_ended");
    match.session.begin_turn(0);
    EXPECT_EQ(match.types(match.session.end_turn(0)), "shield_expired");
}

TEST(Arsenal, OffersOnlyItemsThatMakeAMovePossible)
{
    struct Case {
        const char* is;
        std::initializer_list<Pawn> pawns;
        DicePool dice;
        bool is_frozen;
        std::vector<int> slots;
    };
    const Pawn before_barrier = on_ring(0, 10), barrier[] = {on_cell(4, 11), on_cell(5, 11)};
    // Slot 0 holds TURBO, slot 1 REVERSER. Doubling 5 and 4 gives 10 and 8, so no pawn leaves the
    // yard, while 3 becomes the six that is needed. The two pawns on 11 block the way ahead from
    // 10, but 10 - 2 = 8 is free. From progress 1, two steps back would go behind the start.
    const Case cases[] = {
        {"a six is needed", {}, {{0, 5}, {1, 4}}, false, {}},
        {"twice three is six", {}, {{0, 5}, {1, 3}}, false, {0}},
        {"only the way back is free", {before_barrier, barrier[0], barrier[1]}, {{0, 2}}, false, {1}},
        {"it does not move at all", {before_barrier, barrier[0], barrier[1]}, {{0, 2}}, true, {}},
        {"its own start is too near", {on_ring(0, 1), on_cell(4, 2), on_cell(5, 2)}, {{0, 2}}, false, {}},
    };
    for (const Case& tried : cases) {
        ArsenalMatch match(tried.pawns);
        match.dice = tried.dice;
        match.session.inventory.add(0, ItemId::TURBO);
        match.session.inventory.add(0, ItemId::REVERSER);
        if (tried.is_frozen)
            match.session.pawn_effects.freeze(0, 0, 0);
        EXPECT_EQ(match.session.rescue_slots(match.turn()), tried.slots) << tried.is;
        // Asking which items help must not change the dice, even though the answer depends on
        // doubled ones.
        EXPECT_EQ(match.dice, tried.dice);
    }
}

TEST(Arsenal, CorrectsInvalidSettingsAndSnapshots)
{
    ArsenalSession session;
    // Numbers are corrected one by one, and the valid lifetime of 3 is kept. The list of boxes is
    // replaced as a whole, although its first entry would be valid.
    session.configure(*parse_json(R"({"slot_count":1000000,"starting_items":-1,"mine_lifetime_cycles":3,
        "box_ring_indices":[6,6,13,50,60]})"));
    EXPECT_EQ(session.config.slot_count, 2);
    EXPECT_EQ(session.config.starting_items, 1);
    EXPECT_EQ(session.config.mine_lifetime_cycles, 3);
    EXPECT_EQ(session.config.box_ring_indices, (std::vector{6, 19, 32, 45}));
    // Set directly, since configure() would correct the list before validate() could report its
    // faults.
    session.config.box_ring_indices = {6, 6, 13, 50, 60};
    EXPECT_EQ(session.config.validate(),
        (std::vector<std::string>{"caisse en double : 6", "caisse sur une case de départ : 13",
            "caisse sur une entrée de couloir final : 50", "caisse hors anneau : 60"}));

    // What can't be used is dropped without losing the rest: seat 9, a mine on cell 99, a portal
    // with one cell, a box on cell 7. An item with an unknown name keeps its slot as UNKNOWN.
    session.restore(
        *parse_json(R"({"current_seat":0,"seats":[0,9],"inventory":{"0":["mine","jetpack","turbo"],"7":["mine"]},
        "objects":{"mines":[{"owner":1,"ring_index":99}],"devices":[{"kind":"portails","cells":[3]}],"boxes":[7]},
        "effects":{"frozen":"all"},"pending_portal":{"pawn_id":77}})"));
    EXPECT_EQ(session.active_seats(), Seats{0});
    EXPECT_EQ(session.inventory.item_at(0, 1), ItemId::UNKNOWN);
    EXPECT_TRUE(session.objects.mines.empty() && session.objects.devices.empty() && session.objects.boxes.empty());
    EXPECT_FALSE(session.pending_portal({}));
    // An empty object must clear everything that the restore before has left.
    session.restore(Json::object());
    EXPECT_EQ(session.snapshot(), ArsenalSession().snapshot());
}

TEST(Arsenal, ItemsAreDrawnByTheirWeight)
{
    // MINE and GEL have the same weight and share the range in halves, with 0.5 already belonging
    // to GEL. TURBO has no share at all. The upper end, 1, still yields the last item, and a
    // catalog without any weight yields NONE.
    const ItemCatalog catalog({{.id = ItemId::MINE}, {.id = ItemId::TURBO, .drop_weight = 0}, {.id = ItemId::GEL}});
    EXPECT_EQ(catalog.item_id_for_unit(0), ItemId::MINE);
    EXPECT_EQ(catalog.item_id_for_unit(0.5), ItemId::GEL);
    EXPECT_EQ(catalog.item_id_for_unit(1), ItemId::GEL);
    EXPECT_EQ(ItemCatalog({{.id = ItemId::MINE, .drop_weight = 0}}).item_id_for_unit(0.5), ItemId::NONE);
    EXPECT_EQ(ItemCatalog::shared().all().size(), 9u);
}
