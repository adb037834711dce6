#include "server/economy/economy.h"
#include "tests/server/client.h"

TEST(Looks, AreSeenByEverybodyAtTheTable)
{
    Direct direct;
    Client zoe(direct, "the device of Zoe"), max(direct, "the device of Max");
    EXPECT_EQ(text_in(zoe.call("rpc_looks_wear", {{"skin", "skin_phare"}}), "error"), "not_owned");
    direct.back_end.part<Economy>().pay(zoe.user_id, {.item = "skin_phare"}, "test", "gift");
    EXPECT_TRUE(bool_in(zoe.call("rpc_looks_wear", {{"skin", "skin_phare"}}), "ok"));
    EXPECT_EQ(text_in(dictionary_in(zoe.call("rpc_economy_state"), "economy"), "equippedSkin"), "skin_phare");

    const std::string match = text_in(zoe.call("rpc_find_or_create_quick_match", {{"size", 2}}), "matchId");
    zoe.join(match);
    max.join(match);
    EXPECT_EQ(dictionary_in(max.heard(MatchOp::LOBBY_STATE), "skins"), (Json{{zoe.user_id, "skin_phare"}}));
    direct.back_end.step(11);
    const Json start = max.heard(MatchOp::MATCH_START);
    const std::string seat = std::to_string(int_in(dictionary_in(start, "seatOfUser"), zoe.user_id));
    EXPECT_EQ(dictionary_in(start, "equippedSkins"), (Json{{seat, "skin_phare"}}));
}
