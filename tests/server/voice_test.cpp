/*
 * Checks how the match server passes voice signals between players. A fixture seats two clients in
 * one private match and keeps a third outside; one helper sends a signal as one client and returns
 * what a chosen client received, with null for nothing. The tests cover delivery, refusals, the
 * limit on the rate, muted players and the configuration that the server supplies from a file.
 */
#include "engine/files/folder.h"
#include "server/safety/sanctions.h"
#include "tests/server/client.h"

namespace {

struct Talkers : Direct {
    explicit Talkers(ServerSettings settings = {}) : Direct(std::move(settings))
    {
        const std::string match = text_in(zoe.call("rpc_create_private_match", {{"size", 3}}), "matchId");
        zoe.join(match);
        max.join(match);
    }
    Json hears(Client& listener, Client& speaker, const std::string& to, const char* kind, const Json& data)
    {
        speaker.wish(MatchOp::INTENT_VOICE_SIGNAL, {{"k", kind}, {"d", data}, {"to", to}});
        return listener.heard(MatchOp::VOICE_SIGNAL);
    }
    Client zoe{*this, "the device of Zoe"}, max{*this, "the device of Max"},
        stranger{*this, "the device of a stranger"};
};

}

TEST(VoiceSignals, ReachOnlyTheirReceiver)
{
    Talkers talk;
    const Json offer{{"sdp", "v=0"}};
    EXPECT_EQ(talk.hears(talk.max, talk.zoe, talk.max.user_id, "offer", offer),
        (Json{{"from", talk.zoe.user_id}, {"k", "offer"}, {"d", offer}}));
    EXPECT_TRUE(talk.zoe.heard(MatchOp::VOICE_SIGNAL).is_null());
    // Neither the sender herself, a player outside the match nor an empty receiver gets a signal
    // delivered, so the check listens at all three clients each time.
    for (const std::string& nobody : {talk.zoe.user_id, talk.stranger.user_id, std::string()})
        for (Client* client : {&talk.zoe, &talk.max, &talk.stranger})
            EXPECT_TRUE(talk.hears(*client, talk.zoe, nobody, "offer", offer).is_null());
    // Knowing the id of the match isn't enough: the stranger names it without having joined.
    talk.stranger.match_id = talk.zoe.match_id;
    EXPECT_TRUE(talk.hears(talk.max, talk.stranger, talk.max.user_id, "offer", offer).is_null());
    // This kind is never relayed, so a player can't choose the relay servers of another.
    EXPECT_TRUE(talk.hears(talk.max, talk.zoe, talk.max.user_id, "cfg", {{"iceServers", {"hers"}}}).is_null());

    int heard = 0;
    for (int i = 0; i < 500; i++)
        heard += !talk.hears(talk.max, talk.zoe, talk.max.user_id, "ice", {}).is_null();
    // Some signals must arrive, but at most 100 of the 500 sent in a row.
    EXPECT_TRUE(heard > 0 && heard <= 100) << heard;
}

TEST(VoiceSignals, DoNotConnectSilencedPlayers)
{
    Talkers talk;
    talk.back_end.part<Sanctions>().impose(talk.zoe.user_id, Silences::MUTED, 7, "Insultes");
    EXPECT_TRUE(talk.hears(talk.max, talk.zoe, talk.max.user_id, "hello", {}).is_null());
    // Only Zoe is muted, yet signals towards her are dropped too.
    EXPECT_TRUE(talk.hears(talk.zoe, talk.max, talk.zoe.user_id, "hello", {}).is_null());
}

TEST(VoiceSignals, ContainTheOperatorsRelayServers)
{
    const FreshUserFolder place;
    const std::filesystem::path folder = user_folder().path_of("");
    const Json servers = Json::array({{{"urls", {"turn:turn.example.com"}}, {"username", "u"}, {"credential", "c"}}});
    Talkers talk({.folder = folder});
    EXPECT_TRUE(talk.hears(talk.zoe, talk.zoe, "", "cfg", {}).is_null());
    // Written after the server was built and had already been asked once, so the earlier lack of
    // the file must not be remembered.
    Folder(folder).write_json("voice.json", {{"iceServers", servers}});
    EXPECT_EQ(talk.hears(talk.zoe, talk.zoe, "", "cfg", {}), (Json{{"k", "cfg"}, {"d", {{"iceServers", servers}}}}));
}
