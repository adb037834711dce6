#pragma once
#include "game/ludo/rules/match_op.h"
#include "server/accounts/accounts.h"
#include "tests/server/direct.h"

/// A player with a connection, who records all messages.
class Client {
public:
    Client(Direct& direct, const std::string& device) : Client(direct.back_end, direct.sign_in(device)) { }
    Client(BackEnd& back_end, const std::string& token) : _back_end(back_end), _ear(std::make_shared<Ear>(*this))
    {
        const auto& asker = *back_end.part<Authenticator>().identify(token);
        user_id = asker.user_id;
        line = back_end.lines.open(asker, _ear);
    }

    Json call(const char* name, const Json& with = Json::object())
    {
        answer = nullptr;
        const Json frame{{"id", 1}, {"call", name}, {"with", with}};
        if (line)
            _back_end.calls.take_frame(*line, frame.dump());
        return dictionary_in(answer, "body");
    }
    void wish(MatchOp op, const Json& data = Json::object())
    {
        call("match_send", {{"match_id", match_id}, {"op_code", int(op)}, {"data", data.dump()}});
    }
    /// Returns the reason why the player can't join, or "" after success.
    std::string join(const std::string& id, const Json& more = Json::object())
    {
        Json with{{"match_id", id}};
        with.update(more);
        match_id = id;
        return text_in(call("join_match", with), "message");
    }
    /// Returns the last message of that kind since the previous call, or null.
    Json heard(MatchOp op) { return std::exchange(_heard[int(op)], nullptr); }

    /// Turns the guest into a player with an account.
    void open_accounts() { _back_end.part<Accounts>().link(user_id, {"email", user_id}); }
    void befriend(Client& other)
    {
        open_accounts();
        other.open_accounts();
        call("add_friends", {{"ids", {other.user_id}}});
        other.call("add_friends", {{"ids", {user_id}}});
    }

    std::string user_id, match_id;
    Weak<Line> line;
    Json answer, event; ///< the last ones
    std::vector<std::string> order; ///< all received events by name, and messages of a match by number
    bool is_closed = false;
    double patience = 0; ///< the back end's timeout for this connection, in seconds

private:
    struct Ear final : Wire {
        explicit Ear(Client& client) : client(client) { }
        void send(SharedText text) override { client._take(*parse_json(*text)); }
        void close(std::string) override { client.is_closed = true; }
        void set_patience(double seconds) override { client.patience = seconds; }
        Client& client;
    };
    void _take(const Json& frame)
    {
        if (frame.contains("id")) {
            answer = frame;
            return;
        }
        const Json& body = dictionary_in(frame, "body");
        const bool is_of_match = text_in(frame, "event") == "match_state";
        order.push_back(is_of_match ? std::to_string(int32_in(body, "op_code")) : text_in(frame, "event"));
        if (is_of_match)
            _heard[int32_in(body, "op_code")] = *parse_json(text_in(body, "data"));
        else
            event = frame;
    }

    BackEnd& _back_end;
    std::shared_ptr<Ear> _ear;
    std::map<int, Json> _heard;
};
