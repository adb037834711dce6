/*
 * Checks the life of matches from outside, through clients that send requests and read what they
 * receive: rooms and quick matches, disconnections, returning players, chat, spectators and the
 * handover to a new server. Fixtures put two clients into a private room or into a match of an
 * event, and a replaceable dice cup makes throws predictable. Tests move time forward with `step`,
 * which lets countdowns, timeouts and the removal of empty matches take effect. Reading a message
 * with `heard` also takes it, so a later null means that nothing new has arrived.
 */
#include "engine/files/folder.h"
#include "server/matches/matches.h"
#include "server/matches/turn_play.h"
#include "tests/server/client.h"

namespace {

// Gives the same two values at every throw until a test changes `next`, so the test knows which
// moves are possible.
struct FixedCup final : DiceCup {
    DieValues next{1, 2};
    DieValues throw_dice() override { return next; }
};

/// A private room with two players, of whom the first is the host.
struct Room : Direct {
    // The cup is provided before the room is created. The room has three seats for two clients,
    // which leaves one for tests that add another player.
    explicit Room(ServerSettings settings = {}) : Direct(std::move(settings))
    {
        back_end.provide<DiceCup>(cup);
        const Json room = host.call("rpc_create_private_match", {{"size", 3}});
        code = text_in(room, "code");
        EXPECT_EQ(host.join(text_in(room, "matchId")), "");
        EXPECT_EQ(guest.join(text_in(guest.call("rpc_join_match_by_code", {{"code", code}}), "matchId")), "");
    }
    // Can only be called while the host's match exists and has begun, as neither pointer is
    // checked. The cast to a reference throws an exception if the match is of another kind. The
    // result belongs to the match, so it must not be kept after the match is gone.
    const Referee& game()
    {
        return dynamic_cast<const TurnPlay&>(*back_end.part<Matches>().find(host.match_id)->play()).referee();
    }
    // The host has seat 0, so any other seat must be the guest's. This only holds with two
    // players; with more, `on_turn` and `waiting` would name the wrong client.
    Client& on_turn() { return game().turn().seat == 0 ? host : guest; }
    Client& waiting() { return game().turn().seat == 0 ? guest : host; }

    FixedCup cup;
    std::string code;
    Client host{*this, "the device of the host"};
    Client guest{*this, "the device of the guest"};
};

/// Two players who are about to play an event's match.
struct Duel : Direct {
    Duel()
    {
        // The event must be known before the first search, since a search for an event that no
        // module knows is refused.
        back_end.provide<MatchExtra>(event);
        first.join(find(first));
        second.join(find(second));
    }
    // Only searches; joining is a separate step. It is static so that tests can also use it for
    // clients outside the fixture.
    static std::string find(Client& client)
    {
        return text_in(client.call("rpc_find_or_create_quick_match", {{"size", 2}, {"eventId", "duel"}}), "matchId");
    }

    struct : MatchExtra {
        bool has_event(const std::string& event_id) override { return event_id == "duel"; }
        int people_for(const std::string&) override { return 2; }
    } event;
    Client first{*this, "the device of the first"}, second{*this, "the device of the second"};
};

}

TEST(Matches, TheHostManagesTheRoom)
{
    Room room;
    Client& guest = room.guest;
    guest.wish(MatchOp::INTENT_START_NOW);
    EXPECT_EQ(text_in(guest.heard(MatchOp::REJECT), "reason"), "lobby_not_host");
    // The host may send this request, so the refusal is about the unknown player and not about the
    // sender.
    room.host.wish(MatchOp::INTENT_LOBBY_KICK, {{"userId", "nobody"}});
    EXPECT_EQ(text_in(room.host.heard(MatchOp::REJECT), "reason"), "lobby_unknown_player");

    room.host.wish(MatchOp::INTENT_LOBBY_TRANSFER_HOST, {{"userId", guest.user_id}});
    const Json handed_over = guest.heard(MatchOp::LOBBY_STATE);
    EXPECT_EQ(text_in(handed_over, "hostUserId"), guest.user_id);
    EXPECT_EQ(text_in(dictionary_in(handed_over, "seats"), "1"), guest.user_id) << "all players keep their seats";
    guest.wish(MatchOp::INTENT_LOBBY_KICK, {{"userId", room.host.user_id}});
    EXPECT_TRUE(room.host.heard(MatchOp::LOBBY_KICKED).is_object());
    // A kicked player can't come back, not even with the id of the match.
    EXPECT_EQ(room.host.join(guest.match_id), "kicked");
    guest.wish(MatchOp::INTENT_START_NOW);
    // The kick has left the new host alone, which isn't enough for a match.
    EXPECT_EQ(text_in(guest.heard(MatchOp::REJECT), "reason"), "lobby_too_few");

    Client third(room, "the device of a third one");
    EXPECT_EQ(third.join(guest.match_id), "");
    // Closing the line isn't the same as leaving: the third player becomes the host for now, but
    // the role is given back when the same device returns. After a real "leave_match" below, the
    // role stays with the third player.
    room.back_end.lines.close(*guest.line);
    EXPECT_EQ(text_in(third.heard(MatchOp::LOBBY_STATE), "hostUserId"), third.user_id);
    Client returned(room, "the device of the guest");
    EXPECT_EQ(returned.join(third.match_id), "");
    EXPECT_EQ(text_in(third.heard(MatchOp::LOBBY_STATE), "hostUserId"), returned.user_id)
        << "the host was only disconnected, and becomes the host again";
    returned.call("leave_match", {{"match_id", third.match_id}});
    EXPECT_EQ(text_in(third.heard(MatchOp::LOBBY_STATE), "hostUserId"), third.user_id);
    third.call("leave_match", {{"match_id", third.match_id}});
    // The room is empty now, and this step gives the server time to remove it along with its code.
    room.back_end.step(1);
    EXPECT_EQ(text_in(third.call("rpc_join_match_by_code", {{"code", room.code}}), "error"), "match_not_found");
}

TEST(Matches, ARoomStaysOpenIfSomebodyJoinsJustAfterTheLastPlayerHasLeft)
{
    Room room;
    for (Client* client : {&room.host, &room.guest})
        client->call("leave_match", {{"match_id", client->match_id}});
    Client third(room, "the device of a third one");
    // No time has passed since the room became empty, so it still exists and can be joined.
    EXPECT_EQ(third.join(room.host.match_id), "");
    // An empty room would be removed here, as in the test above. The guest can join afterwards
    // only because the server sees that somebody is in it again.
    room.back_end.step(1);
    EXPECT_EQ(room.guest.join(third.match_id), "");
    EXPECT_EQ(text_in(third.heard(MatchOp::LOBBY_STATE), "hostUserId"), third.user_id);
}

TEST(Matches, AQuickMatchFindsOpponentsIfSomebodyJoinsJustAfterTheLastPlayerHasLeft)
{
    Direct direct;
    Client first(direct, "the device of the first"), second(direct, "the device of the second"),
        third(direct, "the device of the third");
    const auto find = [](Client& client) {
        return text_in(client.call("rpc_find_or_create_quick_match", {{"size", 2}}), "matchId");
    };
    const std::string match = find(first);
    first.join(match);
    // The second player is sent to the match while the first is still there, but joins only after
    // the match has become empty.
    EXPECT_EQ(find(second), match);
    first.call("leave_match", {{"match_id", match}});
    EXPECT_EQ(second.join(match), "");
    direct.back_end.step(1);
    // The match must not only survive the step but also still be offered to those who search.
    EXPECT_EQ(find(third), match);
}

TEST(Matches, APlayerWhoIsLostAtTheLastMomentFindsTheSameOpponentAgain)
{
    Duel duel;
    Client third(duel, "the device of the third");
    duel.back_end.step(2); // the match begins in a second
    // Both seats are taken, so a newcomer is sent elsewhere.
    EXPECT_NE(Duel::find(third), duel.first.match_id);
    duel.back_end.lines.close(*duel.second.line);
    Client again(duel, "the device of the second");
    // The free seat is found again by the same device, although little time is left before the
    // start.
    EXPECT_EQ(Duel::find(again), duel.first.match_id);
}

TEST(Matches, APlayerWhoRestartsTheGameFindsTheSameOpponentAgain)
{
    Duel duel;
    duel.back_end.step(0.5);
    duel.second.line->set_away(true); // the game has ended, but its line is kept for a while
    // The match must not begin without the second player in this time, or the new client could not
    // get the start message checked below.
    duel.back_end.step(15);
    Client again(duel, "the device of the second");
    again.join(Duel::find(again));
    duel.back_end.step(30);
    EXPECT_TRUE(duel.first.heard(MatchOp::MATCH_START).is_object());
    EXPECT_TRUE(again.heard(MatchOp::MATCH_START).is_object());
}

TEST(Matches, PlayersCanReturnWithTheCodeOfTheirRoom)
{
    Room room;
    Client &host = room.host, &guest = room.guest;
    Client stranger(room, "the device of a stranger"), unwanted(room, "the device of an unwanted one");
    // Does what a player does with a code: asks for the match and joins it if the answer is "ok".
    // Returns an empty text, or the error of the step that failed.
    const auto ask = [&](Client& client) {
        const Json answer = client.call("rpc_join_match_by_code", {{"code", room.code}});
        return bool_in(answer, "ok") ? client.join(text_in(answer, "matchId")) : text_in(answer, "error");
    };
    EXPECT_EQ(ask(unwanted), "");
    host.wish(MatchOp::INTENT_LOBBY_KICK, {{"userId", unwanted.user_id}});
    // Not the usual setting, so that a test further down can see whether the next room takes it
    // over.
    host.wish(MatchOp::INTENT_LOBBY_AUTO_START, {{"enabled", false}});
    host.wish(MatchOp::INTENT_START_NOW);
    EXPECT_EQ(text_in(guest.heard(MatchOp::MATCH_START), "code"), room.code);
    EXPECT_EQ(ask(guest), "match_started") << "the match is not over yet";
    const std::string played = host.match_id;
    // With only two players, the match is over as soon as one of them leaves.
    guest.call("leave_match", {{"match_id", played}});
    EXPECT_TRUE(host.heard(MatchOp::GAME_OVER).is_object());
    // The code works again after the end, but only for those who played. Others have to wait until
    // one of the players has opened the next room.
    EXPECT_EQ(ask(stranger), "match_started");

    EXPECT_EQ(ask(guest), "");
    // The code is the same, but it now leads to a new match with an id of its own.
    EXPECT_NE(guest.match_id, played);
    const Json state = guest.heard(MatchOp::LOBBY_STATE);
    // The first player to return becomes the host, although somebody else was the host before.
    // Size, automatic start and the list of kicked players are taken over.
    EXPECT_EQ(text_in(state, "hostUserId"), guest.user_id);
    EXPECT_EQ(int32_in(state, "targetSize"), 3);
    // The default is true, so the check fails if the field is missing.
    EXPECT_FALSE(bool_in(state, "autoStart", true));
    EXPECT_EQ(ask(unwanted), "kicked");
    // The same player was refused a moment ago, and may enter now because the guest has opened the
    // room.
    EXPECT_EQ(ask(stranger), "");
    EXPECT_EQ(ask(host), "");
    EXPECT_EQ(host.match_id, guest.match_id);

    for (Client* client : {&host, &guest, &stranger})
        client->call("leave_match", {{"match_id", client->match_id}});
    room.back_end.step(1);
    // Having been in the second room isn't enough: the right to open a new one belongs to those
    // who played the match.
    EXPECT_EQ(ask(stranger), "match_not_found") << "this player was not in the match";
    EXPECT_EQ(ask(host), "") << "the code is still valid, although the room is empty";
    host.call("leave_match", {{"match_id", host.match_id}});
    // After this time, the code is no longer valid even for the players of the match.
    room.back_end.step(OnlineMatch::KEPT_AFTER_END);
    EXPECT_EQ(ask(host), "match_not_found");
}

TEST(Matches, EndBeforeAFailoverThatKeepsTheirRooms)
{
    // The folder must outlive both servers, as the second one reads from it what the first one
    // left.
    const FreshUserFolder folder;
    const ServerSettings settings{.folder = user_folder().path_of("")};
    // These are kept outside the block, because the clients and the first server are gone when it
    // ends.
    std::string code, played, waiting, host_id;
    {
        Room room(settings);
        code = room.code, played = room.host.match_id;
        room.host.wish(MatchOp::INTENT_START_NOW);
        Client ada(room, "the device of Ada"), ben(room, "the device of Ben"), solo(room, "the device of somebody");
        waiting = text_in(ada.call("rpc_create_private_match", {{"size", 2}}), "matchId");
        ada.join(waiting);
        // The automatic start is switched off before Ben takes the last seat of two, so that the
        // match stays in its lobby.
        ada.wish(MatchOp::INTENT_LOBBY_AUTO_START, {{"enabled", false}});
        ben.join(waiting);
        host_id = ben.user_id;
        ada.wish(MatchOp::INTENT_LOBBY_TRANSFER_HOST, {{"userId", host_id}});
        solo.join(text_in(solo.call("rpc_find_or_create_quick_match", {{"size", 2}}), "matchId"));
        room.back_end.step(5);
        // The countdown is running, so the missing start further down is due to the pause. The
        // default of -1 makes a missing field fail.
        EXPECT_GE(int32_in(solo.heard(MatchOp::LOBBY_STATE), "countdownSec", -1), 0);

        auto& matches = room.back_end.part<Matches>();
        matches.pause();
        EXPECT_TRUE(bool_in(solo.heard(MatchOp::LOBBY_STATE), "isPaused"));
        // 30 seconds would be more than enough for a quick match to begin, with a computer player
        // on the empty seat.
        room.back_end.step(30);
        EXPECT_TRUE(solo.heard(MatchOp::MATCH_START).is_null());
        ben.wish(MatchOp::INTENT_START_NOW);
        EXPECT_EQ(text_in(ben.heard(MatchOp::REJECT), "reason"), "lobby_paused");
        EXPECT_EQ(matches.count_under_way(), 1);
        // A pause only prevents new matches. The one under way can still be played to its end, and
        // the count then falls from 1 to 0.
        room.guest.call("leave_match", {{"match_id", played}});
        EXPECT_TRUE(room.host.heard(MatchOp::GAME_OVER).is_object());
        EXPECT_EQ(matches.count_under_way(), 0);
    }
    // The first server was destroyed at the end of the block, so the two never use the folder at
    // the same time.
    Direct next(settings);
    Client ada(next, "the device of Ada"), ben(next, "the device of Ben");
    // The id given by the first server still works on the second, and brings back the host and the
    // setting for the automatic start.
    EXPECT_EQ(ada.join(waiting), "");
    EXPECT_EQ(ben.join(waiting), "");
    const Json state = ada.heard(MatchOp::LOBBY_STATE);
    EXPECT_EQ(text_in(state, "hostUserId"), host_id);
    EXPECT_FALSE(bool_in(state, "autoStart", true));
    // The start succeeds, so the pause has not been taken over by the new server.
    ben.wish(MatchOp::INTENT_START_NOW);
    EXPECT_TRUE(ada.heard(MatchOp::MATCH_START).is_object());
    // Half of the time is used, so that the code of the finished match must still be valid.
    next.back_end.step(OnlineMatch::KEPT_AFTER_END / 2);
    Client host(next, "the device of the host"), guest(next, "the device of the guest");
    for (Client* player : {&host, &guest})
        EXPECT_EQ(player->join(text_in(player->call("rpc_join_match_by_code", {{"code", code}}), "matchId")), "")
            << "the room still exists after the players have looked at their result for a while";
    EXPECT_EQ(host.match_id, guest.match_id);
}

TEST(Matches, TheChatWorksFromTheLobbyToTheEnd)
{
    Room room;
    // Returns the reason for the refusal, or an empty text if the message was not refused.
    const auto say = [](Client& client, const Json& message) {
        client.wish(MatchOp::INTENT_CHAT, message);
        return text_in(client.heard(MatchOp::REJECT), "reason");
    };
    // The sender claims to be somebody else and adds spaces around the text. The server uses the
    // real sender and trims the text, but leaves the markup as it is.
    EXPECT_EQ(
        say(room.host, {{"kind", "text"}, {"text", "  Coucou <b>toi</b> "}, {"senderId", room.guest.user_id}}), "");
    const Json heard = room.guest.heard(MatchOp::CHAT_MESSAGE);
    EXPECT_EQ(text_in(heard, "text"), "Coucou <b>toi</b>");
    EXPECT_EQ(text_in(heard, "senderId"), room.host.user_id);
    EXPECT_EQ(room.host.heard(MatchOp::CHAT_MESSAGE), heard) << "the sender gets the message, too";
    // The client only sends an id, and the server adds the text that belongs to it.
    EXPECT_EQ(say(room.guest, {{"kind", "quick"}, {"id", "my_turn"}}), "");
    EXPECT_EQ(text_in(room.host.heard(MatchOp::CHAT_MESSAGE), "text"), "À mon tour !");

    Client late(room, "the device of a late one");
    late.join(room.host.match_id);
    // Both messages were sent before this player came, and are delivered on joining.
    EXPECT_EQ(list_in(late.heard(MatchOp::CHAT_HISTORY), "messages").size(), 2u);

    for (const auto& [message, reason] : {std::pair(Json{{"kind", "text"}, {"text", "   "}}, "chat_invalid_text"),
             {Json{{"kind", "text"}, {"text", std::string(501, 'a')}}, "chat_invalid_text"},
             {Json{{"kind", "text"}, {"text", "a\nb"}}, "chat_invalid_text"},
             {Json{{"kind", "text"}, {"text", 7}}, "chat_invalid_text"},
             {Json{{"kind", "quick"}, {"id", "👏"}}, "chat_unknown_id"},
             {Json{{"kind", "emote"}, {"id", "🦄"}}, "chat_unknown_id"}, {Json::object(), "chat_unknown_id"}})
        EXPECT_EQ(say(late, message), reason) << message;
    const Json emote{{"kind", "emote"}, {"id", "👏"}};
    // Five messages are accepted and the sixth is refused, as no time passes between them. The
    // seven refused messages before didn't count, or the limit would have been reached sooner.
    for (int i = 0; i < 5; i++)
        EXPECT_EQ(say(late, emote), "");
    EXPECT_EQ(say(late, emote), "chat_rate_limited");
    EXPECT_EQ(say(room.guest, emote), "") << "each player has their own limit";

    late.call("leave_match", {{"match_id", late.match_id}});
    EXPECT_EQ(say(late, emote), "") << "the message is ignored, as the player has left";
    room.host.wish(MatchOp::INTENT_START_NOW);
    EXPECT_EQ(say(room.host, emote), "");
    // Messages carry the seat once the match has begun. The host has seat 0, so the default must
    // be another number.
    EXPECT_EQ(int32_in(room.guest.heard(MatchOp::CHAT_MESSAGE), "seat", -1), 0);
    room.guest.call("leave_match", {{"match_id", room.guest.match_id}});
    EXPECT_EQ(say(room.host, emote), "chat_read_only") << "the match is over";
}

TEST(Matches, TheLatestDeviceOfAPlayerGetsTheSeat)
{
    Room room;
    // The old device is disconnected but still holds the seat when the same player joins from
    // another one.
    room.guest.line->set_away(true);
    room.back_end.step(5);
    Client elsewhere(room, "the device of the guest");
    EXPECT_EQ(elsewhere.join(room.host.match_id), "");
    EXPECT_EQ(text_in(room.guest.heard(MatchOp::REJECT), "reason"), "lobby_joined_elsewhere")
        << "otherwise, the other device would wait there for ever";
    const Json lobby = room.host.heard(MatchOp::LOBBY_STATE);
    // The player is counted once, and is no longer marked as away since the new device is
    // connected.
    EXPECT_EQ(lobby["playerCount"], 2);
    EXPECT_EQ(lobby["away"], Json::array());
    // The old device has lost the seat, so its request to leave must not remove the player who is
    // now on the other one.
    room.guest.call("leave_match", {{"match_id", room.host.match_id}});
    room.host.wish(MatchOp::INTENT_START_NOW);
    EXPECT_TRUE(elsewhere.heard(MatchOp::MATCH_START).is_object());
}

TEST(Matches, ADisconnectedPlayerIsMarkedAndCatchesUp)
{
    Room room;
    const auto away_in_lobby = [&] { return room.host.heard(MatchOp::LOBBY_STATE)["away"]; };
    room.guest.line->set_away(true);
    room.back_end.step(3);
    EXPECT_EQ(away_in_lobby(), Json({room.guest.user_id}));
    // The disconnected guest doesn't count, so one player of two is left.
    room.host.wish(MatchOp::INTENT_START_NOW);
    EXPECT_EQ(text_in(room.host.heard(MatchOp::REJECT), "reason"), "lobby_too_few")
        << "the match would begin without the guest";
    room.guest.line->set_away(false);
    EXPECT_EQ(away_in_lobby(), Json::array());

    room.host.wish(MatchOp::INTENT_START_NOW);
    const auto away = [&] { return room.host.heard(MatchOp::PLAYER_AWAY); };
    // An absence of one second ends before it is reported, and the three seconds after it must not
    // bring a late report.
    room.guest.line->set_away(true);
    room.back_end.step(1);
    room.guest.line->set_away(false);
    room.back_end.step(3);
    EXPECT_TRUE(away().is_null()) << "short interruptions are not reported";
    room.guest.line->set_away(true);
    room.back_end.step(10);
    // The guest has seat 2 here: with two players in the match, the seats are 0 and 2.
    EXPECT_EQ(away(), Json({{"seat", 2}, {"away", true}}));
    room.guest.line->set_away(false);
    EXPECT_EQ(away(), Json({{"seat", 2}, {"away", false}}));
    EXPECT_TRUE(room.guest.heard(MatchOp::PLAYER_AWAY).is_null()) << "the player's own game knows it already";
    // This must be the last message, after everything that the player has missed.
    EXPECT_EQ(room.guest.order.back(), std::to_string(int(MatchOp::CAUGHT_UP)));
    // 1 + 3 + 10 = 14 seconds have passed since the start. The turn is still running, so the time
    // left must be between 6 and 16 seconds, not the full time again.
    const int seconds_left = int32_in(room.guest.heard(MatchOp::CAUGHT_UP), "turnTimerSec");
    EXPECT_TRUE(seconds_left > 5 && seconds_left < 17) << seconds_left;
}

TEST(Matches, PlayersHaveNoTimeLeftWhileTheComputerPlaysTheirTurn)
{
    Room room;
    room.host.wish(MatchOp::INTENT_START_NOW);
    // Nobody rolls, so the computer does it in the meantime. The default of -1 tells a missing
    // field from the expected 0.
    room.back_end.step(40);
    EXPECT_EQ(int32_in(room.guest.heard(MatchOp::ROLL_RESULT), "turnTimerSec", -1), 0);
}

TEST(Matches, APlayerWhoRestartsTheGameKeepsTheSeat)
{
    // The same steps are repeated for three kinds of match, as each has its own state to restore.
    // `SCOPED_TRACE` names the kind if a check fails.
    for (const char* variant : {"", "arsenal", "runner"}) {
        SCOPED_TRACE(variant);
        Direct direct;
        Client host(direct, "the device of the host"), guest(direct, "the device of the guest"),
            stranger(direct, "the device of a stranger");
        const Json room = host.call("rpc_create_private_match", {{"size", 2}, {"freestyle", variant}});
        for (Client* player : {&host, &guest})
            EXPECT_EQ(player->join(text_in(room, "matchId")), "");
        // A client that wants its seat back in a running match has to say so with this field.
        const Json back{{"back", true}};
        EXPECT_EQ(guest.join(host.match_id, back), "match_in_progress") << "the match has not begun yet";
        direct.back_end.step(5);
        guest.line->set_away(true);
        direct.back_end.step(20);
        EXPECT_TRUE(host.heard(MatchOp::PLAYER_AWAY).is_object());

        // The request to come back only works for a player of this match.
        EXPECT_EQ(stranger.join(host.match_id, back), "match_in_progress");
        Client again(direct, "the device of the guest");
        // The restarted game may enter another room first, and this doesn't cost the player the
        // seat in the running match.
        const Json other_room = again.call("rpc_create_private_match", {{"size", 2}});
        EXPECT_EQ(again.join(text_in(other_room, "matchId")), "");
        EXPECT_EQ(again.join(host.match_id), "match_in_progress") << "the seat must be requested explicitly";
        EXPECT_EQ(again.join(host.match_id, back), "");
        EXPECT_LT(again.patience, 5) << "a short timeout applies in every match";
        // The new line takes the place of the old one, which is closed. The others only hear that
        // the player is no longer away, not that somebody left.
        EXPECT_TRUE(guest.is_closed);
        EXPECT_EQ(host.heard(MatchOp::PLAYER_AWAY), Json({{"seat", 2}, {"away", false}}));
        EXPECT_TRUE(host.heard(MatchOp::PLAYER_LEFT).is_null());
        const Json start = dictionary_in(again.heard(MatchOp::SPECTATE_STATE), "start");
        EXPECT_EQ(int32_in(dictionary_in(start, "seatOfUser"), again.user_id), 2);
        EXPECT_TRUE(again.heard(MatchOp::CHAT_HISTORY).is_object());
        // The comparison needs a `std::string`, as two `const char*` would be compared by address.
        // Each of these messages must arrive in its own kind of match and be missing in the
        // others.
        EXPECT_EQ(again.heard(MatchOp::ARSENAL_PRIVATE).is_object(), variant == std::string("arsenal"));
        EXPECT_EQ(again.heard(MatchOp::RUNNER_STATE).is_object(), variant == std::string("runner"));

        again.line->set_away(true);
        // Closing the line gives up the seat. Only the host is left, so the match ends and the
        // player can't return to it.
        direct.back_end.lines.close(*again.line); // the player didn't come back
        EXPECT_TRUE(host.heard(MatchOp::GAME_OVER).is_object());
        Client late(direct, "the device of the guest");
        EXPECT_EQ(late.join(host.match_id, back), "match_in_progress");
    }
}

TEST(Matches, StartWithoutDisconnectedPlayersUnlessNobodyIsLeft)
{
    Direct direct;
    Client here(direct, "the device of one"), away(direct, "the device of another");
    for (Client* player : {&here, &away})
        EXPECT_EQ(player->join(text_in(player->call("rpc_find_or_create_quick_match", {{"size", 2}}), "matchId")), "");
    EXPECT_EQ(here.match_id, away.match_id);
    away.line->set_away(true);
    direct.back_end.step(20);
    // The disconnected player is removed before the start, and the computer plays on that seat.
    EXPECT_EQ(text_in(away.heard(MatchOp::REJECT), "reason"), "lobby_was_away");
    EXPECT_EQ(list_in(here.heard(MatchOp::MATCH_START), "botSeats").size(), 1u);

    Client alone(direct, "the device of a third");
    alone.join(text_in(alone.call("rpc_find_or_create_quick_match", {{"size", 2}}), "matchId"));
    alone.line->set_away(true);
    direct.back_end.step(30);
    EXPECT_TRUE(alone.heard(MatchOp::MATCH_START).is_null()) << "no player would be there";
    alone.line->set_away(false);
    // The match wasn't cancelled but only waited: it begins soon after its single player is
    // connected again.
    direct.back_end.step(5);
    EXPECT_TRUE(alone.heard(MatchOp::MATCH_START).is_object());
}

TEST(Matches, TheCountdownBeginsAgainWithoutADisconnectedPlayer)
{
    struct : MatchExtra {
        bool has_event(const std::string& event_id) override { return event_id == "fair"; }
    } fair;
    Direct direct;
    direct.back_end.provide<MatchExtra>(fair);
    Client here(direct, "the device of one"), there(direct, "the device of another"),
        away(direct, "the device of a third");
    const Json wish{{"size", 3}, {"eventId", "fair"}};
    for (Client* player : {&here, &there, &away})
        EXPECT_EQ(player->join(text_in(player->call("rpc_find_or_create_quick_match", wish), "matchId")), "");
    // Read when all three have joined, as the value that the countdown starts from.
    const int countdown = int32_in(here.heard(MatchOp::LOBBY_STATE), "countdownSec");
    away.line->set_away(true);
    // Half a second more than the countdown, so that it has just run out.
    direct.back_end.step(countdown + 0.5);
    EXPECT_TRUE(away.heard(MatchOp::REJECT).is_object());
    // The absent player is removed, but the match doesn't begin: the two others see the countdown
    // at its full value again.
    EXPECT_EQ(int32_in(here.heard(MatchOp::LOBBY_STATE), "countdownSec"), countdown);
}

TEST(Matches, InvalidRequestsAreRefused)
{
    Room room;
    Client stranger(room, "the device of a stranger");
    room.host.wish(MatchOp::INTENT_START_NOW);
    EXPECT_EQ(text_in(stranger.call("rpc_join_match_by_code", {{"code", room.code}}), "error"), "match_started");
    EXPECT_EQ(stranger.join(room.host.match_id), "match_in_progress");
    // The player whose turn it is has to roll first, so there is no die to select yet.
    room.on_turn().wish(MatchOp::INTENT_SELECT, {{"dieId", 0}, {"pawnId", 0}});
    EXPECT_EQ(text_in(room.on_turn().heard(MatchOp::REJECT), "reason"), "not_now");
    room.cup.next = {6, 5};
    room.on_turn().wish(MatchOp::INTENT_ROLL);

    // A copy of all pawns, to be compared after the refused requests.
    const PawnList before = room.game().pawns();
    // Each seat has four pawns with consecutive ids. For seat 0, `own` is 0 and `other` is 8; for
    // seat 2, it is the other way round.
    const int own = room.game().turn().seat * 4, other = 8 - own;
    const int die = room.game().turn().pool[0].id;
    // Sends requests that don't fit the moment, messages that normally come from the server, and
    // numbers without a meaning, all with odd data. Only their effect on the pawns is checked, not
    // each answer.
    const auto try_all = [&](Client& client) {
        for (const MatchOp op : {MatchOp::INTENT_ROLL, MatchOp::INTENT_VALIDATE_TURN, MatchOp::ROLL_RESULT,
                 MatchOp::GAME_OVER, MatchOp::INTENT_ITEM_ACTIVATE, MatchOp(-1), MatchOp(50)})
            client.wish(op, {{"seat", own}, {"a", 6}, {"moves", {{{"dieId", 99}}, 7}}});
    };
    // The selection itself is valid, as the same one succeeds at the end. It fails here because of
    // the sender, and naming the right seat in the data doesn't help.
    for (Client* client : {&stranger, &room.waiting()}) {
        client->wish(MatchOp::INTENT_SELECT, {{"dieId", die}, {"pawnId", own}, {"seat", own}});
        try_all(*client);
    }
    try_all(room.on_turn());
    // The cases are a die that doesn't exist, a pawn of the opponent, a pawn that doesn't exist,
    // and a die that can't move this pawn.
    for (const auto& [chosen, pawn, reason] : {std::tuple(99, own, "unknown_die_id"), {die, other, "invalid_pawn"},
             {die, -7, "invalid_pawn"}, {die + 1, own, "illegal_move"}}) {
        room.on_turn().wish(MatchOp::INTENT_SELECT, {{"dieId", chosen}, {"pawnId", pawn}});
        EXPECT_EQ(text_in(room.on_turn().heard(MatchOp::REJECT), "reason"), reason);
    }
    EXPECT_EQ(room.game().pawns(), before);

    // A client that floods the server is disconnected. The loop ends as soon as the line is gone,
    // and 1000 is only there to stop it if that never happens.
    for (int i = 0; i < 1000 && stranger.line; i++)
        stranger.wish(MatchOp::INTENT_ROLL);
    EXPECT_TRUE(stranger.is_closed);
    // The turn is still intact after all of this, and its player can make the move.
    room.on_turn().wish(MatchOp::INTENT_SELECT, {{"dieId", die}, {"pawnId", own}});
    EXPECT_EQ(int32_in(room.waiting().heard(MatchOp::MOVE_APPLIED), "pawnId"), own);
}

TEST(Matches, AWholeTurnIsAcceptedOrRefusedTogether)
{
    // With the throw of 3 and 2, pawn 0 moves from 10 to 13 and captures pawn 8, and pawn 1 can
    // use the other die to move from 20 to 22.
    const Json scenario = Json::parse(R"({"activePlayer":0,"pawns":[{"id":0,"state":1,"progress":10},
        {"id":1,"state":1,"progress":20},{"id":8,"state":1,"progress":39}]})");
    Direct direct({.is_development = true});
    FixedCup cup;
    cup.next = {3, 2};
    direct.back_end.provide<DiceCup>(cup);
    Client player(direct, "the device of the player");
    const Json room = player.call("rpc_create_private_match", {{"size", 2}, {"bots", true}, {"scenario", scenario}});
    player.join(text_in(room, "matchId"));
    player.wish(MatchOp::INTENT_START_NOW);
    // With "deferred", the player sends all moves of the turn in one message instead of selecting
    // them one by one.
    player.wish(MatchOp::INTENT_ROLL, {{"deferred", true}});
    EXPECT_TRUE(bool_in(player.heard(MatchOp::ROLL_RESULT), "deferred"));

    const auto send = [&](const char* moves) {
        player.wish(MatchOp::INTENT_VALIDATE_TURN, {{"moves", Json::parse(moves)}});
        return text_in(player.heard(MatchOp::REJECT), "reason");
    };
    EXPECT_EQ(send("7"), "malformed_payload");
    EXPECT_EQ(send("[]"), "empty_batch");
    // The move is legal, but the second die could still be played.
    EXPECT_EQ(send(R"([{"dieId":0,"pawnId":0}])"), "incomplete_turn");
    // The first move uses up die 0, so it no longer exists for the second.
    EXPECT_EQ(send(R"([{"dieId":0,"pawnId":0},{"dieId":0,"pawnId":1}])"), "unknown_die_id");
    EXPECT_EQ(send(R"([{"dieId":0,"pawnId":0},{"dieId":1,"pawnId":0}])"), "illegal_move")
        << "the pawn is locked after its capture";
    // Two dice allow two moves at most, which is checked before the empty moves themselves.
    EXPECT_EQ(send(R"([{},{},{}])"), "too_many_moves");
    // Some of the refused turns began with this same first move. It is still possible, so nothing
    // of them was applied.
    EXPECT_EQ(send(R"([{"dieId":0,"pawnId":0},{"dieId":1,"pawnId":1}])"), "");
    EXPECT_EQ(int32_in(player.heard(MatchOp::MOVE_APPLIED), "pawnId"), 1);
    EXPECT_EQ(int32_in(player.heard(MatchOp::TURN_CHANGED), "next"), 2);
}

TEST(Matches, ATurnEndsIfItsLastMoveDisappearsWithAPlayer)
{
    // Only a six can be played, to free the hostage of the second player. The third one blocks the way out of the yard.
    const Json scenario = Json::parse(R"({"activePlayer":0,"pawns":[{"id":0,"state":4,"captor_id":1},
        {"id":8,"state":1,"progress":26},{"id":9,"state":1,"progress":26}]})");
    Direct direct({.is_development = true});
    FixedCup cup;
    cup.next = {6, 1};
    direct.back_end.provide<DiceCup>(cup);
    Client first(direct, "the device of the first"), second(direct, "the device of the second"),
        third(direct, "the device of the third");
    const Json room = first.call("rpc_create_private_match", {{"size", 3}, {"scenario", scenario}});
    for (Client* client : {&first, &second, &third})
        client->join(text_in(room, "matchId"));
    first.wish(MatchOp::INTENT_START_NOW);
    first.wish(MatchOp::INTENT_ROLL);
    // The six gives the player a move, so the turn waits for a selection.
    EXPECT_EQ(text_in(first.heard(MatchOp::ROLL_RESULT), "nextState"), "WAITING_FOR_SELECTION");
    // The hostage was held by this player and is free now, so the six has no use any more. Without
    // a new check of the possible moves, the turn would wait for a selection that can't be made.
    second.call("leave_match", {{"match_id", second.match_id}});
    // Seat 1 is empty, so the turn goes from 0 to 2.
    EXPECT_EQ(int32_in(first.heard(MatchOp::TURN_CHANGED), "next"), 2);
}

TEST(Matches, FindOpponents)
{
    Direct direct;
    Client one(direct, "the device of one"), two(direct, "the device of another");
    const auto quick = [](Client& client) {
        return client.join(text_in(client.call("rpc_find_or_create_quick_match", {{"size", 4}}), "matchId"));
    };
    EXPECT_EQ(quick(one), "");
    EXPECT_EQ(quick(two), "");
    EXPECT_EQ(one.match_id, two.match_id);
    for (Client* client : {&one, &two})
        client->call("leave_match", {{"match_id", client->match_id}});
    for (Client* client : {&one, &two}) {
        const std::string id = text_in(client->call("rpc_find_or_create_quick_match", {{"size", 4}}), "matchId");
        // Time passes between searching and joining, so a match emptied by the two players could
        // be deleted just then.
        direct.back_end.step(0.1);
        EXPECT_EQ(client->join(id), "") << "nobody is sent to a match that is about to be deleted";
    }
    EXPECT_EQ(one.match_id, two.match_id);
    direct.back_end.step(15);
    // Two players have found each other in a match of four, and the computer gets the other two
    // seats.
    EXPECT_EQ(ints_in(one.heard(MatchOp::MATCH_START), "botSeats"), (std::vector{2, 3}));

    EXPECT_EQ(text_in(one.call("search_match", {{"count", 2}}), "message"), "account_required");
    for (const Client* client : {&one, &two})
        direct.back_end.part<Accounts>().link(client->user_id, {"email", client->user_id});
    one.call("search_match", {{"count", 2}});
    // One player alone isn't matched, however long the wait.
    direct.back_end.step(5);
    EXPECT_TRUE(one.event.is_null());
    one.line->set_away(true);
    const std::string ticket = text_in(two.call("search_match", {{"count", 2}}), "ticket");
    direct.back_end.step(1);
    EXPECT_TRUE(two.event.is_null()) << "players who are disconnected are not matched";
    one.line->set_away(false);
    direct.back_end.step(1);
    // Each player is told their own ticket, so that the client can tell which search has
    // succeeded.
    EXPECT_EQ(text_in(dictionary_in(two.event, "body"), "ticket"), ticket);
    const std::string id = text_in(dictionary_in(one.event, "body"), "match_id");
    EXPECT_EQ(one.join(id), "");
    // The second player hasn't joined yet, but the seat is already kept for the two who were
    // matched.
    EXPECT_EQ(Client(direct, "the device of a friend of one").join(id), "match_full") << "this player was not matched";
    EXPECT_EQ(two.join(id), "");
    direct.back_end.step(4);
    EXPECT_EQ(text_in(two.heard(MatchOp::LOBBY_STATE), "mode"), "ranked");
    EXPECT_TRUE(two.heard(MatchOp::MATCH_START).is_object());
}

TEST(Matches, ASeatIsReservedForAPlayerWhoIsJoining)
{
    Direct direct;
    // The pointers may move when the vector grows, but the clients stay where they are.
    std::vector<std::unique_ptr<Client>> crowd;
    const auto find = [&] {
        // The address is set before the client is created, so each one has a different address.
        direct.address = fmt::format("10.0.0.{}", crowd.size());
        Client& client =
            *crowd.emplace_back(std::make_unique<Client>(direct, fmt::format("the device of number {}", crowd.size())));
        client.match_id = text_in(client.call("rpc_find_or_create_quick_match", {{"size", 3}}), "matchId");
    };
    // Eight searches for matches of three fill two matches and begin a third: players 0 to 2, 3 to
    // 5, and then 6 and 7.
    for (int i = 0; i < 8; i++)
        find();
    for (const auto& client : crowd)
        EXPECT_EQ(client->join(client->match_id), "")
            << "each player has a reserved seat, although all searched before the first one joined";
    EXPECT_EQ(crowd[0]->match_id, crowd[2]->match_id);
    EXPECT_EQ(crowd[3]->match_id, crowd[5]->match_id);

    // The pause before each search grows from 0 to 6.9 seconds, so the searches fall on many
    // different moments of a countdown. The 0.4 seconds before joining are long enough for a match
    // to begin in between.
    for (int i = 0; i < 70; i++) {
        direct.back_end.step(0.1 * i);
        find();
        direct.back_end.step(0.4);
        EXPECT_EQ(crowd.back()->join(crowd.back()->match_id), "")
            << "players are not sent to a match that begins meanwhile";
    }
}

TEST(Matches, ReservedSeatsOfAbsentPlayersAreReleased)
{
    Direct direct;
    Client one(direct, "the device of one"), two(direct, "the device of another");
    std::vector<std::unique_ptr<Client>> idle;
    for (int i = 0; i < 3; i++)
        idle.push_back(std::make_unique<Client>(direct, fmt::format("the device of idler {}", i)));
    const auto find = [](Client& client) {
        return text_in(client.call("rpc_find_or_create_quick_match", {{"size", 2}}), "matchId");
    };
    // 40 rounds of 0.25 seconds make 10 seconds in which three players search again and again
    // without ever joining.
    for (int i = 0; i < 40; i++) {
        for (const auto& client : idle)
            find(*client);
        direct.back_end.step(0.25);
    }
    EXPECT_EQ(one.join(find(one)), "");
    // The match has one free seat, and yet all three are sent to it: none of them can block it for
    // the others by searching only.
    for (const auto& client : idle)
        EXPECT_EQ(find(*client), one.match_id) << "a player who never joined can still search again";
    // The seat is still free after these three searches, so a player who really joins gets it.
    EXPECT_EQ(two.join(find(two)), "");
    EXPECT_EQ(one.match_id, two.match_id);
}

TEST(Matches, RoomCodesCannotBeGuessed)
{
    Room room;
    Client guesser(room, "the device of a guesser"), friendly(room, "the device of a friend");
    const auto ask = [&](Client& client, const std::string& code) {
        return text_in(client.call("rpc_join_match_by_code", {{"code", code}}), "error");
    };
    for (int i = 0; i < 25; i++)
        EXPECT_EQ(ask(friendly, room.code), "") << "correct codes don't count for the limit";
    // These are 20 different wrong codes, from NONE10 to NONE29.
    for (int i = 0; i < 20; i++)
        EXPECT_EQ(ask(guesser, fmt::format("NONE{}", 10 + i)), "match_not_found");
    // The code is correct this time, but after too many wrong ones it isn't even looked at. Others
    // are not affected, and after 5 seconds the player can try again.
    EXPECT_EQ(ask(guesser, room.code), "rate_limited");
    EXPECT_EQ(ask(friendly, room.code), "");
    room.back_end.step(5);
    EXPECT_EQ(ask(guesser, room.code), "");
}

TEST(Matches, ConnectionsGetTheirUsualTimeoutAfterAMatch)
{
    Room room;
    room.host.wish(MatchOp::INTENT_START_NOW);
    // A shorter patience applies during a match, so a lost connection is noticed earlier.
    EXPECT_LT(room.host.patience, Line::PATIENCE);
    room.guest.call("leave_match", {{"match_id", room.guest.match_id}});
    // Whoever leaves gets the usual value back at once. The host stays in the finished match, and
    // gets it when that match is removed.
    EXPECT_EQ(room.guest.patience, Line::PATIENCE);
    room.back_end.step(OnlineMatch::KEPT_AFTER_END + 1);
    EXPECT_EQ(room.host.patience, Line::PATIENCE);
    EXPECT_EQ(room.back_end.part<Matches>().find(room.host.match_id), nullptr);
}

TEST(Matches, ARefusedJoinKeepsTheCurrentMatch)
{
    Room room;
    room.host.wish(MatchOp::INTENT_START_NOW);
    Client player(room, "the device of another player");
    player.join(text_in(player.call("rpc_find_or_create_quick_match", {{"size", 2}}), "matchId"));
    // By now the quick match has begun, so it can neither be joined nor be watched by somebody who
    // isn't a friend.
    room.back_end.step(8);
    const std::string played = room.guest.match_id;
    EXPECT_EQ(room.guest.join(player.match_id), "match_in_progress");
    EXPECT_EQ(room.guest.join(player.match_id, {{"spectate_of", player.user_id}}), "spectate_not_friends");
    // The refused joins changed the id that the client remembers, though not its place on the
    // server.
    room.guest.match_id = played;
    room.on_turn().wish(MatchOp::INTENT_ROLL);
    // The guest is still in the former match: both players are needed for the roll to be heard by
    // the one who waits.
    EXPECT_TRUE(room.waiting().heard(MatchOp::ROLL_RESULT).is_object());

    // Only a successful join ends the stay in the former match, which is then over for lack of
    // players.
    EXPECT_EQ(room.guest.join(text_in(room.guest.call("rpc_create_private_match", {{"size", 2}}), "matchId")), "");
    EXPECT_TRUE(room.host.heard(MatchOp::GAME_OVER).is_object()) << "the player has left the former match";
}

TEST(Matches, CanBeWatchedOnlyByAllowedPlayers)
{
    Direct direct;
    Client player(direct, "the device of the player"), viewer(direct, "the device of the viewer");
    player.join(text_in(player.call("rpc_find_or_create_quick_match", {{"size", 2}}), "matchId"));
    const auto watch = [&] { return viewer.join(player.match_id, {{"spectate_of", player.user_id}}); };
    EXPECT_EQ(watch(), "spectate_not_friends");
    player.befriend(viewer);
    // Being friends is enough to ask, but there is nothing to watch before the match has begun.
    EXPECT_EQ(watch(), "spectate_not_started");
    direct.back_end.step(8);
    EXPECT_EQ(watch(), "");
    const Json live = dictionary_in(viewer.heard(MatchOp::SPECTATE_STATE), "live");
    // Two seats with four pawns each, the second one played by the computer.
    EXPECT_EQ(list_in(live, "allPawns").size(), 8u);
    EXPECT_EQ(watch(), "") << "a repeated call succeeds, too";
    // The viewer has asked twice but is counted once.
    EXPECT_EQ(int32_in(player.heard(MatchOp::SPECTATOR_COUNT), "count"), 1);
    viewer.wish(MatchOp::INTENT_ROLL);
    EXPECT_TRUE(player.heard(MatchOp::ROLL_RESULT).is_null()) << "spectators can't play";
    // The player does nothing, so the computer rolls, and the viewer gets to see it.
    direct.back_end.step(60);
    EXPECT_TRUE(viewer.heard(MatchOp::ROLL_RESULT).is_object());
    viewer.call("leave_match", {{"match_id", viewer.match_id}});
    // The default of -1 makes sure that a new message with the count 0 has really arrived.
    EXPECT_EQ(int32_in(player.heard(MatchOp::SPECTATOR_COUNT), "count", -1), 0);
}
