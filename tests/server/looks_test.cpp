/*
 * Checks which looks a player may put on and how they reach the other player of a match. A shared
 * fixture pays a few items to one of two clients. The first test equips items by remote call, then
 * follows them through the lobby state and the start message as the other client receives them.
 * The second asks for changes around and during a match, and checks the reasons for refusal, the
 * wait between changes and their limit.
 */
#include "server/economy/economy.h"
#include "tests/server/client.h"

namespace {

struct Wardrobe : Direct {
    // Both clients are members, so they exist before this body runs and `zoe.user_id` is already
    // known. Max is paid nothing.
    Wardrobe()
    {
        for (const char* item : {"skin_phare", "yard_feu", "id_badge_des", "skin_tortue"})
            back_end.part<Economy>().pay(zoe.user_id, {.item = item}, "test", item);
    }
    std::string wear(const char* place, const char* item)
    {
        return text_in(zoe.call("rpc_looks_wear", {{"place", place}, {"item", item}}), "error");
    }
    /// Requests a change during the match, and returns the reason for the refusal.
    std::string change(const Json& wish)
    {
        zoe.wish(MatchOp::INTENT_LOADOUT_CHANGE, wish);
        return text_in(zoe.heard(MatchOp::REJECT), "reason");
    }
    Client zoe{*this, "the device of Zoe"}, max{*this, "the device of Max"};
};

}

TEST(Looks, AreVisibleToAllPlayersOfTheMatch)
{
    Wardrobe direct;
    EXPECT_EQ(direct.wear("skin", "skin_car"), "not_owned");
    EXPECT_EQ(direct.wear("skin", "yard_feu"), "unknown_item") << "the item doesn't belong in this place";
    EXPECT_EQ(direct.wear("sticker", "sticker_laugh"), "unknown_item");
    // The fixture never paid for the last two items, yet they are accepted.
    for (const auto& [place, item] : {std::pair("skin", "skin_phare"), {"yard", "yard_feu"},
             {"identity_1", "id_badge_des"}, {"emote_0", "capture_hammer_basic"}, {"die", "die_classic"}})
        EXPECT_EQ(direct.wear(place, item), "");
    // An empty item clears the place, which stays in `worn` with an empty text.
    EXPECT_EQ(direct.wear("die", ""), "");
    EXPECT_EQ(direct.wear("hat", ""), "unknown_item");
    const Json worn = dictionary_in(dictionary_in(direct.zoe.call("rpc_economy_state"), "economy"), "worn");
    EXPECT_EQ(worn,
        (Json{{"die", ""}, {"emote_0", "capture_hammer_basic"}, {"identity_1", "id_badge_des"}, {"skin", "skin_phare"},
            {"yard", "yard_feu"}}));

    const std::string match = text_in(direct.zoe.call("rpc_find_or_create_quick_match", {{"size", 2}}), "matchId");
    direct.zoe.join(match);
    direct.max.join(match);
    const Json lobby = direct.max.heard(MatchOp::LOBBY_STATE);
    EXPECT_EQ(dictionary_in(lobby, "skins"), (Json{{direct.zoe.user_id, "skin_phare"}}));
    EXPECT_EQ(dictionary_in(lobby, "identity"), (Json{{direct.zoe.user_id, {{"1", "id_badge_des"}}}}));
    direct.back_end.step(11);
    const Json start = direct.max.heard(MatchOp::MATCH_START);
    // The lobby lists looks by user id, the start message by seat, written as text because JSON
    // keys are strings.
    const std::string seat = std::to_string(int_in(dictionary_in(start, "seatOfUser"), direct.zoe.user_id));
    EXPECT_EQ(dictionary_in(start, "equippedSkins"), (Json{{seat, "skin_phare"}}));
    EXPECT_EQ(dictionary_in(start, "equippedYards"), (Json{{seat, "yard_feu"}}));
    EXPECT_EQ(dictionary_in(start, "equippedIdentity"), (Json{{seat, {{"1", "id_badge_des"}}}}));
    EXPECT_EQ(dictionary_in(start, "equippedEmotes"), (Json{{seat, {{"0", "capture_hammer_basic"}}}}));
}

TEST(Looks, CanChangeThreeTimesInAMatch)
{
    Wardrobe direct;
    direct.wear("yard", "yard_feu");
    const std::string match = text_in(direct.zoe.call("rpc_create_private_match", {{"size", 2}}), "matchId");
    direct.zoe.join(match);
    direct.max.join(match);
    EXPECT_EQ(direct.change({{"skin", "skin_phare"}}), "loadout_not_playing");
    direct.zoe.wish(MatchOp::INTENT_START_NOW);
    // In turn: no field at all, a value that isn't text, and two changes at once.
    for (const Json& wish : {Json::object(), Json{{"skin", 3}}, Json{{"skin", ""}, {"yard", ""}}})
        EXPECT_EQ(direct.change(wish), "loadout_invalid");
    EXPECT_EQ(direct.change({{"skin", ""}}), "loadout_unchanged");
    EXPECT_EQ(direct.change({{"skin", "skin_car"}}), "loadout_not_owned");
    EXPECT_EQ(direct.change({{"yard", "skin_phare"}}), "loadout_unknown_item");
    EXPECT_TRUE(direct.max.heard(MatchOp::LOADOUT_CHANGED).is_null());

    EXPECT_EQ(direct.change({{"skin", "skin_phare"}}), "");
    const Json message = direct.max.heard(MatchOp::LOADOUT_CHANGED);
    // The message carries the whole look, including the yard equipped before the match. Three
    // changes less one leaves 2, so the refusals above didn't count.
    EXPECT_EQ(message, (Json{{"seat", 0}, {"skin", "skin_phare"}, {"yard", "yard_feu"}, {"changesLeft", 2}}));
    direct.back_end.step(15);
    // 15 seconds after the change is too soon, but 5 more make 20, which is enough. The refused
    // attempt doesn't restart the wait.
    EXPECT_EQ(direct.change({{"skin", "skin_tortue"}}), "loadout_cooldown");
    direct.back_end.step(5);
    EXPECT_EQ(direct.change({{"yard", ""}}), "");
    direct.back_end.step(20);
    EXPECT_EQ(direct.change({{"skin", ""}}), "");
    direct.back_end.step(20);
    // The skin is owned and 20 seconds have passed, so only the three accepted changes explain
    // this refusal.
    EXPECT_EQ(direct.change({{"skin", "skin_tortue"}}), "loadout_limit");
    EXPECT_EQ(direct.wear("skin", "skin_tortue"), "") << "it can be equipped for the next match";
}
