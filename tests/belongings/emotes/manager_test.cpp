/*
 * Tests which emotes a player can choose and when they play in a real match. The fixture opens the
 * economy, the looks and the emotes, lets the server give two emotes, and refreshes the client so
 * that it knows them. `play` then starts a local match from given pawns, `move` rolls and plays
 * one chosen die, and the tests step the tree while they watch the running effects.
 */
#include "engine/scene/scenes.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/open.h"
#include "game/belongings/emotes/emote_manager.h"
#include "game/belongings/emotes/open.h"
#include "game/belongings/looks/open.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/scenario_state.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/gestures/seat_gestures.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "server/economy/economy.h"
#include "tests/home/menus/desk.h"

using Category = EmoteManager::Category;
using enum PawnState;

namespace {

/// A player who owns two emotes.
struct EmoteManagerTest : Desk {
    // The player must be online before the gifts, since they are paid to the user's id. The
    // refresh then brings them to the client.
    EmoteManagerTest()
    {
        open_economy(tree);
        open_looks(tree);
        open_emotes(tree);
        service<NetworkManager>().ensure_online_ready_async();
        step(30);
        for (const char* gift : {"capture_eventail", "victory_bulles"})
            network->back_end().part<Economy>().pay(
                service<NetworkManager>().get_user_id(), {.item = gift}, "test", gift);
        service<EconomyManager>().refresh_async();
        step(30);
    }
    static EmoteManager& emotes() { return service<EmoteManager>(); }
    static std::string chosen(Category category) { return emotes().get_local_equipped_id(category); }

    // The pawns are handed over before the scene is made, so that the match begins with them. The
    // intro is skipped because no move can be made during it.
    MatchScene& play(std::vector<Pawn> pawns)
    {
        setup->mode = GameSetup::LOCAL;
        setup->player_types.fill(GameSetup::HUMAN);
        service<ScenarioState>().set_pending(std::move(pawns), 0);
        auto scene = std::make_unique<MatchScene>();
        // Taken before the scene is moved into the tree, which owns it from then on.
        MatchScene& match = *scene;
        tree.change_scene(std::move(scene));
        step(2);
        match.intro().skip();
        step(2);
        return match;
    }
    void move(MatchScene& match, int value)
    {
        auto& turns = service<TurnManager>();
        // The other die gets a different value, so exactly one die fits: 5 comes with 3, and 3
        // with 4.
        match.dice().set_forced_pair(value, value == 3 ? 4 : 3);
        turns.request_roll();
        // The first two steps are made in any case, as the presentation of the roll may not have
        // begun yet. The limit of 600 ends the wait if it never stops.
        for (int i = 0; i < 600 && (i < 2 || turns.is_presenting()); i++)
            step();
        turns.set_active_pawn(0);
        // Goes through a copy of the dice, since tapping one can change the pool.
        for (const Die& die : DicePool(turns.dice_pool()))
            if (die.value == value)
                return turns.tap_die(die.id), void();
    }
    std::vector<EmoteEffect*> playing() { return tree.root().all<EmoteEffect>(); }
};

}

TEST_F(EmoteManagerTest, EmotesMustBeOwned)
{
    EXPECT_EQ(chosen(Category::CAPTURE), "capture_hammer_basic");
    EXPECT_EQ(chosen(Category::VICTORY), "victory_confetti");
    // The two gifts and the two emotes that were equipped from the start.
    EXPECT_EQ(emotes().get_owned_definitions().size(), 4u);
    EXPECT_TRUE(emotes().equip_local(Category::CAPTURE, "capture_eventail"));
    // These fail for different reasons: the wrong category, an emote that isn't owned, and an id
    // that doesn't exist.
    EXPECT_FALSE(emotes().equip_local(Category::CAPTURE, "victory_bulles") || emotes().equip("capture_ombre")
        || emotes().equip_local(Category::VICTORY, "nothing"));
    EXPECT_TRUE(CosmeticEquipService::equip("victory_bulles") && emotes().is_equipped("victory_bulles"));
    EXPECT_EQ(emotes().get_equipped_definition_for_seat(Category::CAPTURE, 3)->id, "capture_eventail")
        << "all seats on this device show it";
    EXPECT_TRUE(emotes().equip_local(Category::VICTORY, ""));
    EXPECT_EQ(chosen(Category::VICTORY), "");
    EXPECT_EQ(emotes().get_equipped_definition_for_seat(Category::VICTORY, 0), nullptr) << "the player chose no emote";
    EXPECT_TRUE(emotes().equip("capture_hammer_basic"));
    EXPECT_EQ(chosen(Category::CAPTURE), "capture_hammer_basic");
}

TEST_F(EmoteManagerTest, EmotesPlayBeforeACaptureAndThenReleaseThePawn)
{
    // Pawn 0 goes from 2 to 7 with the five, onto the cell where pawn 9 stands.
    MatchScene& match = play({{0, -1, RING, 2}, {1, -1, RING, 30}, {9, -1, RING, 33}});
    std::string heard;
    auto& events = service<GameEvents>();
    // Sounds and impacts go into one text, so that their order can be checked too.
    events.sfx_requested.connect(&match, [&](const std::string& sound) { heard += sound + " "; });
    events.capture_impact.connect(&match, [&] { heard += "struck "; });
    move(match, 5);
    const PawnFigure& captor = *match.pawns().get_pawn_body(0);
    for (int i = 0; i < 600 && playing().empty(); i++)
        step();
    ASSERT_EQ(playing().size(), 1u);
    EXPECT_FALSE(captor.mesh_root.is_visible()) << "the mallet replaces the pawn";
    // The emote has begun but not struck, so nothing may be heard yet.
    EXPECT_EQ(heard, "");
    for (int i = 0; i < 600 && !playing().empty(); i++)
        step();
    step(2);
    EXPECT_EQ(heard, "capture_hammer_basic struck ");
    EXPECT_TRUE(captor.mesh_root.is_visible());
    // The pawn is visible again but still has to walk to its cell.
    step(120);
    EXPECT_EQ(captor.position(), match.board_manager().world_position_for_progress(0, 7));
    EXPECT_EQ(match.pawns().shown_pawns().find(9)->state, CAPTURED);
}

TEST_F(EmoteManagerTest, CapturesWorkWithoutAnEmote)
{
    EXPECT_TRUE(emotes().equip_local(Category::CAPTURE, ""));
    MatchScene& match = play({{0, -1, RING, 2}, {1, -1, RING, 30}, {9, -1, RING, 33}});
    move(match, 5);
    // Looks after each step, because an emote that came and went would be missed at the end.
    for (int i = 0; i < 240; i++) {
        step();
        ASSERT_TRUE(playing().empty());
    }
    EXPECT_EQ(match.pawns().shown_pawns().find(9)->state, CAPTURED);
    EXPECT_EQ(match.pawns().get_pawn_body(0)->position(), match.board_manager().world_position_for_progress(0, 7));
}

TEST_F(EmoteManagerTest, VictoryEmotesPlayOnlyForASeatThatHasFinished)
{
    setup->set_win_mode(GameSetup::FULL_RANKING);
    for (const int home : {2, 3}) {
        // Pawn 0 needs exactly the five to get from 51 to 56, which is home. With two others there
        // it is the third and the seat plays on; with three it is the last one and the seat has
        // finished.
        std::vector<Pawn> pawns{{0, -1, HOME_LANE, 51}, {4, -1, RING, 3}, {8, -1, RING, 3}};
        for (int id = 1; id <= home; id++)
            pawns.push_back({id, -1, FINI, 56});
        MatchScene& match = play(pawns);
        move(match, 5);
        bool is_celebrated = false;
        for (int i = 0; i < 240; i++) {
            step();
            // Remembers an emote from any step, as it may be over before the loop ends.
            is_celebrated |= !playing().empty();
        }
        EXPECT_EQ(is_celebrated, home == 3);
    }
}
