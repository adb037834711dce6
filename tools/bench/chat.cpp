/*
 * Measures group chat in two ways: through sockets, with a thousand clients and a separate server,
 * and by direct calls to a back end in this process. For the first, accounts and groups are
 * written to the server's folder before it starts; then each client joins its group, writes about
 * once a second and marks what it reads. Each message carries its index in a shared list as its
 * reference, by which the receivers find its time again. One thread runs all clients, so the list
 * needs no lock.
 */
#include "server/accounts/accounts.h"
#include "server/base/deaf_wire.h"
#include "server/groups/groups.h"
#include "server/host/host.h"
#include "tools/bench/bench.h"
#include "tools/bench/bench_server.h"
#include <algorithm>
#include <cmath>
#include <deque>

namespace {

constexpr int GROUPS = 100, MEMBERS = 10;

/// All messages that were written, with their time and the number of screens that show them.
struct Written {
    struct Message {
        Steady::time_point at;
        int screens = 0;
    };
    std::vector<Message> messages;
    std::vector<double> times; ///< in ms, until the last of the ten members has received the message
    int joined = 0;

    // Numbers beyond the list are ignored. The time is noted exactly when the tenth screen is
    // reached, so further copies add no second entry. The writer's own screen is one of the ten.
    void see(std::size_t number)
    {
        if (number < messages.size() && ++messages[number].screens == MEMBERS)
            times.push_back(std::chrono::duration<double, std::milli>(Steady::now() - messages[number].at).count());
    }
};

/// A player who has a group chat open, writes once a second and reads every message.
class Talker {
public:
    Talker(asio::io_context& context, Written& written, std::string token, std::string group_id)
        : _socket(context),
          _timer(context),
          _written(written),
          _group_id(std::move(group_id))
    {
        // Connection faults aren't handled here: the handshake then fails too, the player never
        // counts as joined, and the measurement returns NAN.
        Fault fault;
        _socket.next_layer().connect(BenchServer::place(), fault);
        // Small frames go out at once instead of being held back to be joined with later ones.
        _socket.next_layer().set_option(Tcp::no_delay(true), fault);
        // The token is copied into the function, which runs only during the handshake.
        _socket.set_option(websocket::stream_base::decorator(
            [token](auto& upgrade) { upgrade.set(http::field::authorization, "Bearer " + token); }));
        _socket.async_handshake("localhost", "/socket", [this](Fault fault) {
            if (fault)
                return;
            // Reading starts before the call to join, whose reply `_hear` recognizes by the id 1.
            _listen();
            _call({{"id", 1}, {"call", "join_channel"}, {"with", {{"target", _group_id}, {"type", 3}}}});
        });
    }
    // There is one timer for each player, and each write sets it again for the next.
    void begin_to_write(double seconds)
    {
        _timer.expires_after(span_of(seconds));
        _timer.async_wait([this](Fault fault) {
            if (!fault)
                _write();
        });
    }

private:
    void _listen()
    {
        _socket.async_read(_bytes, [this](Fault fault, std::size_t) {
            if (fault)
                return;
            const auto data = _bytes.cdata();
            // Copied before `consume` gives the bytes back to the buffer.
            const std::string text(static_cast<const char*>(data.data()), data.size());
            _bytes.consume(data.size());
            _hear(text);
            _listen();
        });
    }
    void _hear(const std::string& text)
    {
        static constexpr std::string_view REFERENCE = R"("reference":"m)", ID = R"("id":")";
        // Adds 1 for the successful reply to the join and 0 for anything else. The id and the
        // status have to come first in the frame.
        _written.joined += text.starts_with(R"({"id":1,"status":200)");
        // A frame can hold several messages. In "reference":"m17", the search ends behind the m,
        // and the number is read up to the quotation mark.
        for (auto at = text.find(REFERENCE); at != text.npos; at = text.find(REFERENCE, at + 1)) {
            _written.see(std::size_t(std::atoll(text.c_str() + at + REFERENCE.size())));
            // The message's id stands before its reference, so it is searched for backwards.
            const auto id = text.rfind(ID, at) + ID.size();
            _call(
                {{"call", "rpc_chat_mark_read"}, {"with", {{"message_id", text.substr(id, text.find('"', id) - id)}}}});
        }
    }
    void _write()
    {
        // The list's size before the new entry is the entry's index.
        const std::string reference = fmt::format("m{}", _written.messages.size());
        // The time is taken before the call, so waiting in the player's own queue counts as well.
        _written.messages.push_back({Steady::now()});
        _call({{"id", 2}, {"call", "rpc_group_send_message"},
            {"with", {{"group_id", _group_id}, {"text", "On joue ce soir ?"}, {"reference", reference}}}});
        begin_to_write(1.05);
    }
    // A websocket allows one write at a time. Only a call that finds the queue empty starts
    // sending; the others are sent one after another by `_send`.
    void _call(const Json& frame)
    {
        _waiting.push_back(frame.dump());
        if (_waiting.size() == 1)
            _send();
    }
    void _send()
    {
        _socket.async_write(asio::buffer(_waiting.front()), [this](Fault fault, std::size_t) {
            // The text may only go once it is written, because the write uses it without a copy.
            // Adding to the end of a deque leaves it in place.
            _waiting.pop_front();
            if (!fault && !_waiting.empty())
                _send();
        });
    }

    websocket::stream<Tcp::socket, false> _socket;
    asio::steady_timer _timer;
    // Shared by all players, and has to outlive them.
    Written& _written;
    const std::string _group_id;
    Bytes _bytes;
    std::deque<std::string> _waiting;
};

struct Member {
    std::string token, group_id;
};

}

// Uses a back end of its own, which is closed on return, before the server opens the same folder.
static std::vector<Member> _make_groups(const std::filesystem::path& folder)
{
    BackEnd back_end({.folder = folder});
    open_modules(back_end);
    auto& accounts = back_end.part<Accounts>();
    auto& groups = back_end.part<Groups>();
    std::vector<Member> members;
    back_end.calls.together([&] {
        for (int i = 0; i < GROUPS * MEMBERS; i++) {
            const std::string id = accounts.create({"email", std::to_string(i)});
            // The first of each ten creates the group and the other nine join it: player 20
            // creates one, 21 to 29 take its id from the member before them.
            const std::string group_id =
                i % MEMBERS == 0 ? groups.create(id, "Famille", "🎲") : members.back().group_id;
            if (i % MEMBERS > 0)
                groups.join(group_id, id);
            members.push_back({text_in(accounts.open_session(id), "token"), group_id});
        }
        return Reply();
    });
    return members;
}

MEASURE(
    chat_p99_ms, "time within which 99 of 100 messages reach a group of ten, while 1,000 players write in 100 groups")
{
    constexpr int SECONDS = 10;
    std::vector<Member> members;
    // The constructor calls this function before it starts the server, so `members` is filled from
    // here on.
    const BenchServer server({}, [&](const auto& folder) { members = _make_groups(folder); });
    asio::io_context context{1};
    Written written;
    // Declared after the context and the list, so that the players are destroyed first.
    std::vector<std::unique_ptr<Talker>> talkers;
    for (const Member& member : members)
        talkers.push_back(std::make_unique<Talker>(context, written, member.token, member.group_id));
    // Waits for up to ten seconds, but no longer than until everybody has joined.
    for (int tries = 0; tries < 100 && written.joined < int(members.size()); tries++)
        context.run_for(std::chrono::milliseconds(100));
    if (written.joined < int(members.size()))
        return NAN;
    // Spreads the first writes over one second: player 1 begins after 0.919 seconds, player 2
    // after 0.838. As 7919 and 1,000 share no factor, no two of the 1,000 players begin at the
    // same moment.
    for (std::size_t i = 0; i < talkers.size(); i++)
        talkers[i]->begin_to_write(double(i * 7919 % talkers.size()) / double(talkers.size()));
    // The first two seconds are a warm-up, and their times are dropped.
    context.run_for(std::chrono::seconds(2));
    written.times.clear();
    context.run_for(std::chrono::seconds(SECONDS));
    // With 1.05 seconds between writes, about 9,500 messages are expected in ten seconds. At least
    // 5,000 must have reached their whole group, which also means that the list below isn't empty.
    if (written.times.size() < members.size() * SECONDS / 2)
        return NAN; // most messages got lost
    std::ranges::sort(written.times);
    // Of 9,500 sorted times, this is the one at index 9,405.
    return written.times[written.times.size() * 99 / 100];
}

MEASURE(chat_message_us, "time that the back end needs to store a message and send it to a group of ten")
{
    const auto folder = std::filesystem::temp_directory_path() / fmt::format("ludo-bench-chat-{}", getpid());
    std::filesystem::create_directories(folder);
    // Declared outside the block, whose end closes the back end before its folder is deleted.
    double nanoseconds = 0;
    {
        // The limits for calls and frames are set so high that the measurement doesn't reach them.
        BackEnd back_end({.folder = folder, .calls = {1e9, 1e9}, .frames = {1e9, 1e9}});
        open_modules(back_end);
        auto& accounts = back_end.part<Accounts>();
        auto& groups = back_end.part<Groups>();
        std::string group;
        std::vector<Line*> lines;
        for (int i = 0; i < MEMBERS; i++) {
            const std::string id = accounts.create({"email", std::to_string(i)});
            if (i == 0)
                group = groups.create(id, "Famille", "🎲");
            else
                groups.join(group, id);
            lines.push_back(&back_end.lines.open({id, ""}, std::make_shared<DeafWire>()));
            back_end.part<Messages>().join(*lines.back(), group);
        }
        // Keeps counting through all rounds, so no reference is used twice.
        int count = 0;
        nanoseconds = nanoseconds_of([&] {
            back_end.clock.advance(1); // otherwise, the message limit would be reached
            const Json with{{"group_id", group}, {"text", "On joue ce soir ?"}, {"reference", std::to_string(++count)}};
            // The first member writes. Building the frame's text is part of the measured time.
            back_end.calls.take_frame(
                *lines[0], Json{{"id", 1}, {"call", "rpc_group_send_message"}, {"with", with}}.dump());
        });
    }
    std::error_code error;
    std::filesystem::remove_all(folder, error);
    return nanoseconds / 1000;
}
