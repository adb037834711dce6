/*
 * Follows reactions from the saved deck through the wheel to the table, and checks the rules that
 * hold them back. The fixture writes each throw, landing and bubble into one string, which heard()
 * returns and empties, so a test sees what happened since it last asked. Tests that need the table
 * call play() first, because it sets the pointers to the match's interface. Much depends on time:
 * the waits are chosen to fall just before or after a limit. The back end runs inside the test, so
 * items and gems can be paid out and the stored deck read from its database.
 */
#include "engine/base/log.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/open.h"
#include "game/belongings/looks/open.h"
#include "game/belongings/shop/open.h"
#include "game/connections/countries/open.h"
#include "game/connections/online/session/network_manager.h"
#include "game/connections/safety/open.h"
#include "game/ludo/match/game_events.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_scene.h"
#include "game/table/hud/open.h"
#include "game/table/hud/player_hud.h"
#include "game/table/nameplate/open.h"
#include "game/talk/chat/game_chat_manager.h"
#include "game/talk/reactions/open.h"
#include "game/talk/reactions/reaction_deck.h"
#include "game/talk/reactions/reaction_stage.h"
#include "game/talk/reactions/reaction_suggester.h"
#include "game/talk/reactions/sticker_manager.h"
#include "game/talk/reactions/sticker_screen.h"
#include "game/talk/reactions/wheel/match_reactions.h"
#include "server/economy/economy.h"
#include "tests/home/menus/desk.h"
#include "tests/server/client.h"

namespace {

/// A player in a match against the computer, with a record of all reactions.
struct Reactions : Desk {
    Reactions()
    {
        open_nameplate(tree);
        open_countries(tree);
        open_economy(tree);
        open_looks(tree);
        open_safety(tree);
        open_hud(tree);
        open_shop(tree);
        tree.start_service<GameChatManager>();
        open_reactions(tree);
        reactions = &service<ReactionManager>();
        // Writes the thrower, the target and the id without its first six letters: "throw_tomato"
        // from seat 0 to seat 2 becomes "tomato 0>2 ". A landing is "!2 " and a bubble "0:gg ".
        reactions->throw_started.connect([this](int from, int to, const std::string& id) {
            record += fmt::format("{} {}>{} ", id.substr(6), from, to);
        });
        reactions->throw_landed.connect([this](int, int to, const std::string&) { record += fmt::format("!{} ", to); });
        reactions->bubble_requested.connect(
            [this](int seat, const Reaction& reaction) { record += fmt::format("{}:{} ", seat, reaction.id); });
        hold({390, 844});
    }
    // Starts a match with the player in seat 0 and waits until the interface is there. A second
    // call starts a new match and sets the pointers again, as the old ones belong to the scene
    // that was left.
    void play(GameSetup::Mode mode = GameSetup::VS_COMPUTER)
    {
        setup->mode = mode;
        setup->player_types.fill(mode == GameSetup::LOCAL ? GameSetup::HUMAN : GameSetup::AI);
        setup->player_types[0] = GameSetup::HUMAN;
        tree.change_scene(MatchScene::SCENE);
        // The cast is unchecked, so the scene must already have changed when change_scene returns.
        auto& match = static_cast<MatchScene&>(*tree.current_scene());
        step(2);
        match.intro().skip();
        step(2);
        hud = match.interface_layer().find<PlayerHUD>("PlayerHUD");
        view = hud->find<MatchReactions>("MatchReactions");
    }
    // Sixty steps make a second, so 1.6 seconds are 96 steps.
    void wait(double seconds) { step(int(seconds * 60)); }
    std::string heard() { return std::exchange(record, ""); }
    /// Gives the item to the player on the back end, which the game trusts.
    void own(const std::string& item)
    {
        // The player must be online first, because the payment needs a user id. The refresh
        // afterwards tells the game about the item, which it would otherwise not know of.
        service<NetworkManager>().ensure_online_ready_async();
        step(30);
        network->back_end().part<Economy>().pay(service<NetworkManager>().get_user_id(), {.item = item}, "test", item);
        service<EconomyManager>().refresh_async();
        step(30);
    }
    // Emits what the network reports when another player throws. This skips try_send and its
    // limits for the player's own reactions.
    void throw_from_afar(int seat, int target)
    {
        service<GameEvents>().net_reaction_played.emit(seat, "throw_tomato", "throwable", target);
    }
    // Needs a running match, since view is null until play() has been called.
    ReactionWheel& wheel() const { return *view->all<ReactionWheel>().at(0); }
    ReactionCell& cell(std::size_t slot) const { return *wheel().cells().at(slot); }
    Button& button() const { return *hud->find<Button>("ProvocationButton"); }

    ReactionManager* reactions;
    PlayerHUD* hud = nullptr;
    MatchReactions* view = nullptr;
    std::string record;
};

// Writes the file before adding a new deck, which reads it. The deck is returned as a copy.
ReactionDeck::Deck loaded(const Json& saved)
{
    user_folder().write_json("reactions.json", saved);
    return Tree::current().root().add<ReactionDeck>().get_deck();
}

}

TEST_F(Reactions, HaveAPictureAndAName)
{
    const auto all = ReactionCatalog::all_entries();
    EXPECT_EQ(all.size(), 28u + 4 + 6 + 7 + 8);
    for (const Reaction& reaction : all) {
        EXPECT_TRUE(reaction.icon && !reaction.label.empty()) << reaction.key();
        // The key is what decks store, so each reaction must be found again by its own key.
        EXPECT_TRUE(ReactionCatalog::resolve(reaction.key())) << reaction.key();
    }
    // Covers a missing kind, a missing id, and ids that are unknown or belong to another kind: the
    // dance exists, but not as something to throw.
    for (const char* wrong : {"", ":gg", "phrase", "phrase:", "throw:anim_dance", "emoji:🍕", "sticker:skin_phare"})
        EXPECT_FALSE(ReactionCatalog::resolve(wrong)) << wrong;
}

TEST_F(Reactions, TheDeckIsFilledEvenFromInvalidData)
{
    const auto& fresh = ReactionDeck::DEFAULT_DECK;
    // A deck that is not even a list gives the default one.
    EXPECT_EQ(loaded({{"deck", 7}}), fresh);
    // The first entry is kept. The second repeats it and gives way to the default of its slot. The
    // tomato takes slot 3, so slot 6, where it is by default, needs something else. The default
    // reaction of slot 0 is free, because the emoji has replaced it.
    auto deck = loaded({{"version", 1}, {"deck", {"emoji:😂", "emoji:😂", "?", "sticker:provocation_default"}}});
    EXPECT_EQ(deck[0], "emoji:😂");
    EXPECT_EQ(deck[1], fresh[1]) << "no reaction is listed twice";
    EXPECT_EQ(deck[3], "throw:throw_tomato") << "older decks had nothing to throw, so the tomato is added";
    EXPECT_EQ(deck[6], fresh[0]) << "the first default reaction that is not in the deck";
    deck = loaded({{"version", 2}, {"deck", {"throw:throw_tomato", "emoji:😭"}}});
    EXPECT_EQ(deck[1], "anim:anim_dance");
}

TEST_F(Reactions, TheDeckCanBeSortedAndFollowsItsPlayer)
{
    auto& deck = service<ReactionDeck>();
    EXPECT_FALSE(deck.set_slot(0, "throw:throw_crown")) << "the player doesn't own it";
    // Slots run from 0 to 7, so 8 is refused.
    EXPECT_FALSE(deck.set_slot(8, "phrase:gg"));
    // The phrase was in slot 7. It changes places with the sticker from slot 0, so the deck stays
    // full and without repeats.
    EXPECT_TRUE(deck.set_slot(0, "phrase:gg"));
    EXPECT_EQ(deck.get_deck()[7], "sticker:sticker_laugh");
    own("throw_crown");
    EXPECT_TRUE(deck.set_slot(1, "throw:throw_crown"));
    step(30);
    const auto stored = network->back_end().database.first<std::string>("SELECT deck FROM reaction_decks");
    // If nothing was stored, "null" is compared and the test fails with a readable message.
    EXPECT_EQ(*parse_json(stored.value_or("null")), Json(deck.get_deck()));
}

TEST_F(Reactions, TheDeckIsFetchedAgainIfTheFirstReplyIsLost)
{
    own("throw_crown");
    const auto& deck = service<ReactionDeck>();
    EXPECT_TRUE(service<ReactionDeck>().set_slot(1, "throw:throw_crown"));
    step(30);
    // Without the file, the second deck can get the player's choice only from the back end.
    user_folder().remove("reactions.json");
    auto& other = tree.root().add<ReactionDeck>(); // as on a new device
    auto& economy = service<EconomyManager>();
    // The lost reply is expected to be logged, so the log is silenced until the end of the test.
    const LogCapture unheard([](LogLevel, const std::string&) { });
    network->answers = {{503}};
    // The signal makes the decks ask the back end, and the 503 spoils the answer. The other deck
    // must not take this for a finished load, and asks again at the next refresh.
    economy.server_state_applied.emit(economy.get_server_view());
    step(30);
    EXPECT_NE(other.get_deck(), deck.get_deck());
    economy.refresh_async();
    step(30);
    EXPECT_EQ(other.get_deck(), deck.get_deck()) << "or the next change would replace the player's own deck";
}

TEST_F(Reactions, TheDeckIsSentAgainIfTheFirstAttemptFails)
{
    // Brings the economy up to date first, so that the prepared error meets the deck and not this
    // request.
    service<EconomyManager>().refresh_async();
    step(30);
    const LogCapture unheard([](LogLevel, const std::string&) { });
    network->answers = {{503}};
    auto& deck = service<ReactionDeck>();
    EXPECT_TRUE(deck.set_slot(0, "phrase:gg"));
    step(30);
    // The change stayed on the device when sending failed. The next refresh is the occasion to
    // send it again.
    service<EconomyManager>().refresh_async();
    step(30);
    const auto stored = network->back_end().database.first<std::string>("SELECT deck FROM reaction_decks");
    EXPECT_EQ(*parse_json(stored.value_or("null")), Json(deck.get_deck()));
}

TEST_F(Reactions, AreThrownOnlyIfAllowed)
{
    play();
    EXPECT_FALSE(reactions->try_send("throw:throw_tomato", 0)) << "players can't throw at themselves";
    EXPECT_TRUE(reactions->try_send("throw:throw_tomato", 2));
    EXPECT_EQ(heard(), "tomato 0>2 ");
    // A short pause applies between reactions of any kind. After 1.6 seconds it is over, and the
    // tomato has landed.
    EXPECT_FALSE(reactions->try_send("phrase:gg")) << "too soon after the last one";
    wait(1.6);
    EXPECT_EQ(heard(), "!2 ");
    EXPECT_TRUE(reactions->try_send("phrase:gg"));
    EXPECT_EQ(heard(), "0:gg ");
    wait(3);
    // Throws have a longer pause of their own, whoever the target is. 4.6 seconds after the first
    // throw it still holds, and after 9.1 seconds the next throw is allowed.
    EXPECT_EQ(reactions->throw_refusal(1), "cooldown");
    wait(4.5);
    EXPECT_TRUE(reactions->try_send("throw:throw_tomato", 2));
    wait(9);
    // Two tomatoes have hit seat 2, which is now spared although the pause is over. An empty
    // reason means that a throw is allowed, as it is for seat 1.
    EXPECT_EQ(reactions->throw_refusal(2), "target_limit");
    EXPECT_EQ(reactions->throw_refusal(1), "");
    EXPECT_TRUE(reactions->try_send("anim:anim_dance"));
    wait(2);
    // The same animation is refused again after two seconds, but a sticker passes, so the general
    // pause is not the cause.
    EXPECT_FALSE(reactions->try_send("anim:anim_dance"));
    EXPECT_TRUE(reactions->try_send("sticker:sticker_oh"));
    // Sending a sticker from the category also equips it.
    EXPECT_EQ(service<StickerManager>().get_equipped_id(StickerDefinition::Category::PROVOCATION), "sticker_oh");
}

TEST_F(Reactions, OfMutedPlayersAreHidden)
{
    play();
    // Throws from other devices are checked as well: a player can't hit themselves, and there is
    // no seat 7. Both are dropped without a trace in the record.
    throw_from_afar(2, 2);
    throw_from_afar(7, 2);
    EXPECT_EQ(heard(), "");
    service<ReactionMutes>().set_seat_muted(2, true);
    throw_from_afar(2, 0);
    throw_from_afar(1, 2);
    EXPECT_EQ(heard(), "tomato 1>2 ") << "the muted player can still be hit";
    play();
    throw_from_afar(2, 0);
    EXPECT_EQ(heard(), "tomato 2>0 ") << "mutes end with the match";
}

TEST_F(Reactions, AreSuggestedAtFittingMoments)
{
    play();
    auto& suggester = service<ReactionSuggester>();
    // Makes up a capture from two seats. Four times the seat gives one of its pawns, such as pawn
    // 8 for seat 2.
    const auto capture = [](int victim, int captor) {
        service<GameEvents>().capture_impact.emit(
            ShownPawn(Pawn{4 * victim, victim}), ShownPawn(Pawn{4 * captor, captor}));
    };
    capture(1, 2);
    EXPECT_FALSE(suggester.get_suggestion()) << "the player was not involved";
    capture(1, 0);
    ASSERT_TRUE(suggester.get_suggestion());
    EXPECT_EQ(suggester.get_suggestion()->key, "anim:anim_dance");
    step(2);
    EXPECT_TRUE(view->all<ReactionSuggestionPill>()[0]->is_shown());
    button().press();
    step(2);
    EXPECT_FALSE(view->all<ReactionSuggestionPill>()[0]->is_shown()) << "the wheel is open in its place";
    button().press();
    // A suggestion that nobody uses disappears after about three seconds.
    wait(3.1);
    EXPECT_FALSE(suggester.get_suggestion());
    EXPECT_FALSE(view->all<ReactionSuggestionPill>()[0]->is_shown());
    // The player is involved this time, so it is the pause between suggestions that holds this one
    // back. After another 18 seconds the same capture brings one.
    capture(0, 3);
    EXPECT_FALSE(suggester.get_suggestion()) << "too soon after the last suggestion";
    wait(18);
    capture(0, 3);
    EXPECT_EQ(suggester.get_suggestion()->key, "phrase:seriously");
    EXPECT_TRUE(suggester.use_suggestion());
    // A suggestion can be used once. The first use takes it away.
    EXPECT_FALSE(suggester.use_suggestion());
    EXPECT_EQ(ReactionSuggester::pick(ReactionSuggester::BUST, 1)->key, "sticker:sticker_laugh");
}

TEST_F(Reactions, ExplainWhyTheyWereRefused)
{
    play();
    // Looks for exactly this text among the labels that are visible, since hidden ones may still
    // hold an old message.
    const auto says = [this](std::string_view text) {
        return std::ranges::any_of(
            view->all<Label>(), [&](const Label* label) { return label->is_shown() && label->text() == text; });
    };
    service<GameEvents>().net_game_chat_rejected.emit("chat_rate_limited");
    step(2);
    EXPECT_TRUE(says("Tu écris trop vite — attends un instant."));
    service<GameEvents>().net_reaction_rejected.emit("reaction_target_limit");
    step(2);
    // A new refusal takes the place of the last one, even if that came from the chat.
    EXPECT_FALSE(says("Tu écris trop vite — attends un instant."));
    EXPECT_TRUE(says("Laisse-le respirer un peu"));
}

TEST_F(Reactions, AreChosenFromTheWheel)
{
    play();
    button().press();
    step(2);
    // A phrase needs no target, so it is sent at once and the wheel closes.
    cell(7).press();
    EXPECT_EQ(heard(), "0:gg ");
    EXPECT_FALSE(wheel().is_open());
    // Gets past the pause between two reactions before the next one.
    wait(2);

    // A tomato needs a target.
    button().press();
    cell(6).press();
    step(2);
    // The wheel closes here too, but nothing is thrown until the player taps a name plate.
    EXPECT_FALSE(wheel().is_open());
    tap(hud->chip_global_rect(3).center());
    EXPECT_EQ(heard(), "tomato 0>3 ");
    // Long enough for the pause between throws. The tomato also lands in this time, which leaves
    // "!3 " in the record.
    wait(10);

    // All in one gesture: hold the button, drag over the tomato, and on to a name plate.
    const auto drag = [this](bool is_cancelled) {
        const auto send = [&](InputEvent::Kind kind, Vec2 place) {
            tree.input().push({.kind = kind,
                .position = place,
                .finger = 0,
                .button = PointerButton::LEFT,
                .is_held = kind == InputEvent::Kind::MOVE,
                .is_cancelled = is_cancelled && kind == InputEvent::Kind::RELEASE});
            step(2);
        };
        const Vec2 target = hud->chip_global_rect(1).center();
        send(InputEvent::Kind::PRESS, button().center());
        // Holding the button for 0.4 seconds turns the press into a drag. A shorter press would
        // open the wheel as before.
        wait(0.4);
        EXPECT_TRUE(wheel().is_dragging());
        send(InputEvent::Kind::MOVE, cell(6).center());
        send(InputEvent::Kind::MOVE, target);
        send(InputEvent::Kind::RELEASE, target);
        EXPECT_FALSE(wheel().is_open());
        return heard();
    };
    // The landing is left over from the tomato thrown above. Nothing follows it, so the cancelled
    // drag threw nothing. It also started no pause, or the next drag would be refused.
    EXPECT_EQ(drag(true), "!3 ") << "a telephone call ended the drag, which must throw nothing";
    EXPECT_EQ(drag(false), "tomato 0>1 ");
}

TEST_F(Reactions, AreAllReachableOnTheSmallestPhones)
{
    play();
    for (const Vec2 window : {Vec2{568, 320}, {320, 568}}) {
        hold(window);
        // Hides the rail and shows it again, so that the button is on its way when it is pressed.
        // The wheel must fit where the button comes to rest.
        hud->rail().auto_hide.retract();
        step(30);
        hud->rail().auto_hide.reveal();
        step(2);
        button().press(); // while the button is still moving in
        step(30);
        const Rect screen{{0, 0}, window};
        for (const ReactionCell* each : wheel().cells()) {
            // Joining a cell with the screen gives the screen again exactly when no part of the
            // cell sticks out.
            EXPECT_TRUE(screen.merged(each->interface_rect()) == screen) << each->tooltip();
            // The button closes the wheel, so no cell may cover it.
            EXPECT_TRUE(button().interface_rect().intersection(each->interface_rect()).is_empty()) << each->tooltip();
        }
        view->find<Button>("TrayButton")->press();
        step(2);
        const StickerTray& tray = *view->all<StickerTray>()[0];
        EXPECT_GE(tray.all<ScrollView>()[0]->size().y, tray.all<ReactionCell>()[0]->size().y)
            << "a whole row is visible";
        button().press();
        step(2);
    }
}

TEST_F(Reactions, CanBeReplacedAndBoughtOnTheWheel)
{
    own("throw_kiss");
    play();
    button().press();
    step(2);
    view->find<Button>("EditButton")->press();
    // While the deck is being edited, a cell is not sent. It opens the picker for its slot.
    cell(1).press();
    step(2);
    auto& picker = *view->find<ReactionPicker>("ReactionPicker");
    EXPECT_TRUE(picker.is_shown());
    // Taps the first cell whose tooltip starts with the name. A missing name is reported as a
    // failure, but that leaves only this helper and the test goes on.
    const auto pick = [&](const std::string& name) {
        for (ReactionCell* each : picker.all<ReactionCell>())
            if (each->tooltip().starts_with(name))
                return each->press();
        FAIL() << name;
    };
    pick("Toupie");
    // This one comes with the pass and can't be bought, so a tap explains how to get it.
    EXPECT_EQ(view->find<Label>("PickerHint")->text(), "Pass Premium, palier 6");
    pick("Couronne");
    // The first tap asks and the second one buys. Without enough gems, the picker stays open and
    // says so.
    pick("Couronne");
    step(60);
    EXPECT_EQ(view->find<Label>("PickerHint")->text(), "Pas assez de gemmes");
    network->back_end().part<Economy>().pay(service<NetworkManager>().get_user_id(), {.gems = 30}, "test", "");
    pick("Couronne");
    // Lets the question expire. The next tap then counts as a first one, and it takes one more to
    // buy.
    wait(4.5);
    pick("Couronne");
    step(60);
    EXPECT_TRUE(picker.is_shown()) << "the first tap was too long ago, so the game asks again";
    pick("Couronne");
    step(60);
    EXPECT_FALSE(picker.is_shown());
    // The bought reaction goes straight into the slot that was being edited.
    EXPECT_EQ(service<ReactionDeck>().get_deck()[1], "throw:throw_crown");
}

TEST_F(Reactions, OfferAllStickersOnTheirScreen)
{
    go(StickersDoor::SCENE);
    EXPECT_EQ(part<Label>("EquippedLabel").text(), "Équipé : Mort de rire");
    auto cells = tree.current_scene()->all<StickerCell>();
    ASSERT_EQ(cells.size(), 28u);
    cells[8]->press();
    cells[2]->press();
    EXPECT_EQ(part<Label>("EquippedLabel").text(), "Équipé : Bravo");
    choose("Tabs", 1);
    // The cells are collected again, because the pointers above belong to the first tab.
    EXPECT_EQ(tree.current_scene()->all<StickerCell>().size(), 7u);
}
