/*
 * Finds the action by which 100 players can slow down or fill up the back end most. Nuisances
 * holds a back end in this process, with two lines for each player, and feeds it calls as text
 * frames. _worst() gives each habit, and then each operation a match can be sent, a fresh set of
 * players and lets them repeat it. It keeps the longest wait and the largest growth in memory,
 * possibly from different actions. Both measurements share this single run.
 */
#include "game/ludo/rules/match_op.h"
#include "server/accounts/accounts.h"
#include "server/friends/friends.h"
#include "server/host/host.h"
#include "tools/bench/bench.h"
#include "tools/bench/process.h"
#include <ctime>

namespace {

/// A connection that only keeps the last reply.
class Nuisance final : public Wire {
public:
    void send(SharedText text) override
    {
        // Whatever else the back end sends is dropped, so that pushed messages neither replace the
        // reply nor use up memory here.
        if (text->starts_with(R"({"id")"))
            answer = dictionary_in(parse_json(*text).value_or(Json::object()), "body");
    }
    void close(std::string) override { }
    void set_patience(double) override { }
    Json answer;
};

/// A hundred players with two devices each, who stay within every limit and repeat the same action over and over.
class Nuisances {
public:
    // With groups of 11, a player has ten friends. 100 players fill nine groups, and player 99 is
    // left alone in a tenth.
    static constexpr int COUNT = 100, GROUP = 11, A_SECOND = 20;

    Nuisances()
    {
        open_modules(back_end);
        auto& accounts = back_end.part<Accounts>();
        for (int i = 0; i < 2 * COUNT; i++) {
            // Two devices in a row belong to the same player: devices 6 and 7 both open a line for
            // player 3.
            if (i % 2 == 0)
                ids.push_back(accounts.create({"email", std::to_string(i)}));
            _wires.push_back(std::make_shared<Nuisance>());
            _lines.emplace_back(back_end.lines.open({ids.back(), ""}, _wires.back()));
        }
    }
    /// Divides the players into groups of friends.
    void make_friends()
    {
        auto& friends = back_end.part<Friends>();
        for (int i = 0; i < COUNT; i++)
            for (int other = i / GROUP * GROUP; other < i; other++) {
                friends.add(id_of(i), id_of(other));
                friends.add(id_of(other), id_of(i));
            }
    }
    const std::string& id_of(int player) const { return ids[std::size_t(player)]; }
    /// Returns the player's friends in turn.
    const std::string& friend_of(int player, int time) const
    {
        // Player 12 is in the group that begins at 11. At time 0 this gives player 13, at time 9
        // player 11, and at time 10 player 13 again, but never player 12. The limit of 1 avoids a
        // division by zero for player 99, who gets his own id.
        const int first = player / GROUP * GROUP, count = std::min(GROUP, COUNT - first);
        return id_of(first + (player - first + 1 + time % std::max(1, count - 1)) % count);
    }
    /// `device` is 2 * player for the player's first device, and one more for the second.
    const Json& call(int device, const char* name, const Json& with)
    {
        auto& wire = *_wires[std::size_t(device)];
        // Cleared first, so that a call without a reply returns null and not the previous answer.
        // The returned reference is overwritten by the next call on the same device.
        wire.answer = nullptr;
        // The line is held weakly and may have ended by now. Then nothing is sent and the answer
        // stays null.
        if (Line* line = _lines[std::size_t(device)].get())
            back_end.calls.take_frame(*line, Json{{"id", 1}, {"call", name}, {"with", with}}.dump());
        return wire.answer;
    }
    /// Sends a message to the match for which the player's room was opened.
    void wish(int device, int op, const Json& data)
    {
        // Two players with two devices each share a room, so the devices 4 to 7 belong to room 1.
        // The data is JSON within JSON and gets escaped twice: 500 quotation marks become 2,000
        // characters in the frame.
        call(device, "match_send",
            {{"match_id", rooms[std::size_t(device / 4)].id}, {"op_code", op}, {"data", data.dump()}});
    }
    /// Opens a room for each two players.
    void open_rooms_for_two(const char* variant)
    {
        // Device `host` belongs to an even player, and `host + 2` is the first device of the next
        // one. The room must be in `rooms` before wish() is called, which looks it up there.
        for (int host = 0; host < 2 * COUNT; host += 4) {
            const Json room = call(host, "rpc_create_private_match", {{"size", 2}, {"freestyle", variant}});
            rooms.push_back({text_in(room, "matchId"), text_in(room, "code")});
            call(host, "join_match", {{"match_id", rooms.back().id}});
            // Comes before the guest joins, so that a full room can still be measured in the
            // lobby.
            wish(host, int(MatchOp::INTENT_LOBBY_AUTO_START), {{"enabled", false}});
            call(host + 2, "join_match", {{"match_id", rooms.back().id}});
        }
    }
    /// Returns how many milliseconds the last player may have to wait when all do the same at once.
    double longest_wait(int seconds, const std::function<void(int player, int time)>& habit)
    {
        double longest = 0;
        // Goes through the rounds without pausing. 20 seconds make 400 rounds, in each of which
        // all 100 players act before the back end takes a step of 50 ms. The whole round counts as
        // the wait of whoever comes last.
        for (int time = 0; time < seconds * A_SECOND; time++) {
            const double begin = _milliseconds();
            for (int player = 0; player < COUNT; player++)
                habit(player, time);
            back_end.step(1.0 / A_SECOND);
            longest = std::max(longest, _milliseconds() - begin);
        }
        return longest;
    }

    struct Room {
        std::string id, code;
    };
    std::vector<Room> rooms;
    std::vector<std::string> ids; ///< of the players
    BackEnd back_end;

private:
    /// Returns the CPU time of this thread, which doesn't depend on what else the machine does.
    static double _milliseconds()
    {
        timespec used{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &used);
        return double(used.tv_sec) * 1e3 + double(used.tv_nsec) / 1e6;
    }

    std::vector<std::shared_ptr<Nuisance>> _wires;
    std::vector<Weak<Line>> _lines;
};

using Habit = std::function<void(Nuisances& all, int player, int time)>;

/// Calls about matches, messages sent in matches, and what friends do to each other.
const std::pair<const char*, Habit> HABITS[] = {
    {"asks for a quick match",
        [](Nuisances& all, int player, int time) {
            all.call(2 * player, "rpc_find_or_create_quick_match", {{"size", 2 + time % 3}});
        }},
    {"goes into quick matches",
        [](Nuisances& all, int player, int) {
            const Json found = all.call(2 * player, "rpc_find_or_create_quick_match", {{"size", 4}});
            all.call(2 * player, "join_match", {{"match_id", text_in(found, "matchId")}});
        }},
    {"opens rooms",
        [](Nuisances& all, int player, int) { all.call(2 * player, "rpc_create_private_match", {{"size", 4}}); }},
    {"asks by the code",
        [](Nuisances& all, int player, int) {
            all.call(2 * player, "rpc_join_match_by_code", {{"code", all.rooms[std::size_t(player / 2)].code}});
        }},
    {"guesses codes",
        [](Nuisances& all, int player, int time) {
            // All players try the same code in a round, and a new one in the next: from 100000 to
            // 100399 in 20 seconds.
            all.call(2 * player, "rpc_join_match_by_code", {{"code", std::to_string(100'000 + time)}});
        }},
    {"comes on one device after the other",
        [](Nuisances& all, int player, int time) {
            // The chat always comes from the first device, while the two devices take turns at
            // joining.
            all.wish(2 * player, int(MatchOp::INTENT_CHAT), {{"kind", "text"}, {"text", std::string(500, '"')}});
            all.call(2 * player + time % 2, "join_match", {{"match_id", all.rooms[std::size_t(player / 2)].id}});
        }},
    {"comes and goes",
        [](Nuisances& all, int player, int time) {
            // Both players are already in their room at the beginning, so the even rounds leave
            // and the odd ones join again.
            all.call(2 * player, time % 2 ? "join_match" : "leave_match",
                {{"match_id", all.rooms[std::size_t(player / 2)].id}});
        }},
    {"begins, leaves and comes back",
        [](Nuisances& all, int player, int time) {
            // A reference, because the third step stores the id that the code leads to, and the
            // following steps of both players use it.
            auto& room = all.rooms[std::size_t(player / 2)];
            // A cycle of four rounds: the host starts the match, both leave, both ask by the code,
            // both join. In the first round, the guest falls through to the last branch and joins
            // again.
            if (time % 4 == 0 && player % 2 == 0)
                all.wish(2 * player, int(MatchOp::INTENT_START_NOW), Json::object());
            else if (time % 4 == 1)
                all.call(2 * player, "leave_match", {{"match_id", room.id}});
            else if (time % 4 == 2)
                room.id = text_in(all.call(2 * player, "rpc_join_match_by_code", {{"code", room.code}}), "matchId");
            else
                all.call(2 * player, "join_match", {{"match_id", room.id}});
        }},
    {"writes to friends",
        [](Nuisances& all, int player, int time) {
            all.call(2 * player, "rpc_dm_send_message",
                {{"user_id", all.friend_of(player, time)}, {"text", std::string(500, '"')}});
        }},
    {"looks who has written",
        [](Nuisances& all, int player, int time) {
            // The first 40 rounds write, which gives each of a player's ten friends four messages.
            // The other 360 list the conversations that this has made.
            const bool writes = time < 2 * Nuisances::A_SECOND;
            all.call(2 * player, writes ? "rpc_dm_send_message" : "rpc_dm_list_conversations",
                {{"user_id", all.friend_of(player, time)}, {"text", "Coucou"}});
        }},
    {"searches for ranked matches",
        [](Nuisances& all, int player, int time) { all.call(2 * player, "search_match", {{"count", 2 + time % 3}}); }},
};

struct Worst {
    double wait_ms = 0, megabytes = 0;
};

}

static double _megabytes()
{
    return megabytes_of("self");
}

static const Worst& _worst()
{
    // Filled by whichever measurement runs first; the other one gets the stored result.
    static std::optional<Worst> result;
    if (result)
        return *result;
    result.emplace();
    const bool tells_all = std::getenv("LUDO_BENCH_CROWD");
    const auto note = [&](const std::string& name, Nuisances& all, int seconds, const auto& habit) {
        // Taken after the rooms and friendships were set up, so only what the repeated action adds
        // counts. It is the memory of the whole process, in which the back end runs too.
        const double before = _megabytes(), wait = all.longest_wait(seconds, habit);
        result->wait_ms = std::max(result->wait_ms, wait);
        // The result starts at 0, so an action after which memory has shrunk doesn't lower it.
        result->megabytes = std::max(result->megabytes, _megabytes() - before);
        if (tells_all)
            fmt::print("{:6.1f} ms {:6.1f} MB  {}\n", wait, _megabytes() - before, name);
    };
    for (const auto& [name, habit] : HABITS) {
        Nuisances all;
        all.open_rooms_for_two("");
        all.make_friends();
        note(name, all, 20, [&](int player, int time) { habit(all, player, time); });
    }
    // Holds fields for many operations at once, so that the same data can be sent with each of
    // them.
    const Json data{{"deferred", true}, {"kind", "text"}, {"text", std::string(500, '"')}, {"dieId", 0}, {"pawnId", 0},
        {"moves", Json::array({{{"dieId", 0}, {"pawnId", 0}}, {{"dieId", 1}, {"pawnId", 0}}})}, {"slot", 0},
        {"target", 5}, {"cycle", 1}, {"die", 0}, {"pawn", 0}, {"cell", 5}, {"mode", "jump"}};
    for (const char* variant : {"", "arsenal", "runner"})
        for (const bool has_begun : {false, true})
            for (int op = 1; op <= int(MatchOp::INTENT_BOARD_OPEN); op++) {
                Nuisances all;
                all.open_rooms_for_two(variant);
                // The condition skips the loop for the lobby. Steps of 4 reach the host of each
                // room.
                for (int host = 0; has_begun && host < 2 * Nuisances::COUNT; host += 4)
                    all.wish(host, int(MatchOp::INTENT_START_NOW), Json::object());
                // 2 seconds make 40 rounds, far fewer than for the habits, as there are six runs
                // for each operation.
                note(fmt::format("wish {} {} {}", op, has_begun ? "in a match" : "in the lobby", variant), all, 2,
                    [&](int player, int) { all.wish(2 * player, op, data); });
            }
    return *result;
}

MEASURE(crowd_wait_ms, "longest wait of other players while 100 players repeat one action, for the slowest action")
{
    return _worst().wait_ms;
}

MEASURE(crowd_mb, "memory used while 100 players repeat one action, for the action that needs most")
{
    return _worst().megabytes;
}
