/*
 * Checks what players can throw, show and save in their deck of reactions. Thrower seats Zoe and
 * Max in a match which begins only when a test calls begin(). Zoe sends the wishes; the tests read
 * the refusal on her side and the broadcast on Max's. The limits depend on the back end's clock,
 * so the order and length of the steps matter.
 */
#include "server/economy/economy.h"
#include "tests/server/client.h"

namespace {

/// Two players in a match, one of whom owns all reactions.
struct Thrower : Direct {
    Thrower()
    {
        // These three have to be paid for. Others that the tests use, such as throw_tomato and
        // sticker_laugh, work without a payment, while throw_crown is refused.
        for (const char* item : {"throw_water", "anim_bow", "sticker_tea"})
            back_end.part<Economy>().pay(zoe.user_id, {.item = item}, "test", item);
        const std::string match = text_in(zoe.call("rpc_create_private_match", {{"size", 2}}), "matchId");
        zoe.join(match);
        max.join(match);
    }
    void begin() { zoe.wish(MatchOp::INTENT_START_NOW); }
    /// Sends a reaction, and returns the reason for the refusal.
    std::string react(const Json& wish)
    {
        zoe.wish(MatchOp::INTENT_REACTION, wish);
        // Empty if no refusal has arrived, which the tests take as success.
        return text_in(zoe.heard(MatchOp::REJECT), "reason");
    }
    std::string throw_at(int seat, const char* id = "throw_tomato") { return react({{"id", id}, {"target", seat}}); }
    Json show(const char* sticker)
    {
        // Stickers have their own message, and a refused one gets no answer. The test can
        // therefore only look at whether Max received it; the result is null if he didn't.
        zoe.wish(MatchOp::INTENT_PROVOCATION, {{"stickerId", sticker}});
        return max.heard(MatchOp::PROVOCATION_PLAYED);
    }
    Client zoe{*this, "the device of Zoe"}, max{*this, "the device of Max"};
};

}

TEST(Reactions, ReachAllPlayers)
{
    Thrower table;
    EXPECT_EQ(table.throw_at(2), "reaction_not_playing");
    table.begin();
    // Seat 0 is Zoe's own, seat 1 is empty in a match of two, and -1 is no seat. Max sits on seat
    // 2.
    for (const int nobody : {0, 1, -1})
        EXPECT_EQ(table.throw_at(nobody), "reaction_bad_target") << nobody;
    // Zoe owns sticker_tea, but it can't be thrown, and the answer is the same as for an item she
    // lacks.
    for (const char* not_hers : {"throw_crown", "throw_brick", "sticker_tea"})
        EXPECT_EQ(table.throw_at(2, not_hers), "reaction_not_owned") << not_hers;
    EXPECT_TRUE(table.max.heard(MatchOp::REACTION_PLAYED).is_null());
    EXPECT_EQ(table.throw_at(2, "throw_water"), "");
    const Json reaction{{"seat", 0}, {"id", "throw_water"}, {"kind", "throwable"}, {"target", 2}};
    EXPECT_EQ(table.max.heard(MatchOp::REACTION_PLAYED), reaction);
    EXPECT_EQ(table.zoe.heard(MatchOp::REACTION_PLAYED), reaction);
    // Without this pause, the next reaction would come too soon after the throw.
    table.back_end.step(1.5);
    EXPECT_EQ(table.react({{"id", "anim_bow"}}), "");
    EXPECT_EQ(table.max.heard(MatchOp::REACTION_PLAYED), (Json{{"seat", 0}, {"id", "anim_bow"}, {"kind", "animated"}}));
}

TEST(Reactions, AreLimited)
{
    // In seconds since the first throw: 7 is too early for another throw and 8.5 is enough. At 17,
    // two throws at Max already count, so a third is refused, though a dance without a target is
    // accepted. At 30.5 the first throw has expired and only the one at 8.5 still counts.
    Thrower table;
    table.begin();
    EXPECT_EQ(table.throw_at(2), "");
    table.back_end.step(7);
    EXPECT_EQ(table.throw_at(2), "reaction_cooldown");
    table.back_end.step(1.5);
    EXPECT_EQ(table.throw_at(2), "");
    EXPECT_EQ(table.react({{"id", "anim_dance"}}), "reaction_cooldown") << "too soon after the last one";
    table.back_end.step(8.5);
    EXPECT_EQ(table.throw_at(2), "reaction_target_limit");
    EXPECT_EQ(table.react({{"id", "anim_dance"}}), "") << "refused reactions don't count";
    table.back_end.step(13.5);
    EXPECT_EQ(table.throw_at(2), "") << "30.5 seconds after the first one";

    table.back_end.step(2);
    EXPECT_EQ(table.show("sticker_tea"), (Json{{"seat", 0}, {"stickerId", "sticker_tea"}}));
    EXPECT_TRUE(table.show("sticker_tea").is_null());
    table.back_end.step(1.1);
    // The moon isn't owned and the tomato is no sticker. Neither uses up the pause, so the laugh
    // right after them is shown.
    EXPECT_TRUE(table.show("sticker_moon").is_null());
    EXPECT_TRUE(table.show("throw_tomato").is_null());
    EXPECT_FALSE(table.show("sticker_laugh").is_null());
    EXPECT_TRUE(table.zoe.heard(MatchOp::REJECT).is_null())
        << "stickers that come too soon are ignored without a message";
}

TEST(Reactions, TheDeckIsSavedForOtherDevices)
{
    Direct direct;
    Client zoe(direct, "the device of Zoe"), max(direct, "the device of Max");
    // Before anything is saved, the answer has no "deck" at all, rather than an empty one.
    EXPECT_EQ(zoe.call("reactions_deck_get"), (Json{{"ok", true}}));
    Json deck{"phrase:gg", "emoji:😭", "a", "b", "c", "d", "e", "f"};
    EXPECT_EQ(zoe.call("reactions_deck_set", {{"deck", deck}}), (Json{{"ok", true}}));
    EXPECT_EQ(zoe.call("reactions_deck_get")["deck"], deck);
    EXPECT_FALSE(max.call("reactions_deck_get").contains("deck"));
    // Now "a" occurs twice, at positions 2 and 7. The other wrong decks are too short, no list,
    // null, or made of numbers.
    deck[7] = "a";
    for (const Json& wrong : {deck, Json{"a"}, Json("a"), Json(), Json{1, 2, 3, 4, 5, 6, 7, 8}})
        EXPECT_EQ(text_in(zoe.call("reactions_deck_set", {{"deck", wrong}}), "message"), "invalid_deck") << wrong;
}
