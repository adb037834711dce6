#pragma once
#include "engine/base/flow.h"
#include "server/base/given.h"
#include "server/base/lines.h"

class Call;

/// The reply to a call: a JSON object, or a refusal.
struct Reply {
    Reply(Json body = Json::object()) : body(std::move(body)) { }
    Reply(Json::initializer_list_t members) : body(members) { }

    Json body;
    std::string refusal; ///< a code such as "not_found"; empty if the call succeeded
    int status = 200;
};
/// `more` is added to the body of the reply. `status` only reaches the client if the call reports refusals by status.
Reply refuse(std::string reason, int status = 400, Json more = Json::object());

/// The conditions for a call. They are checked before its function runs.
struct CallRules {
    /// PLAYERS includes guests, as which every device begins; ACCOUNTS doesn't. WATCHERS monitor the back end, on the
    /// same machine.
    enum Who { ANYONE, PLAYERS, ACCOUNTS, WATCHERS } who = PLAYERS;
    /// The call is refused while this feature is switched off.
    std::string_view feature = "";
    /// The call is about the line on which it comes, so it can't be an HTTP request.
    bool needs_line = false;
    /// The function runs outside a transaction: it decides in memory, and its events are sent at once, whatever the
    /// database does. It stores data by calling `together`.
    bool is_decided_in_memory = false;
    /// How often one player may make this call. By default, only the limit for all their calls applies.
    Rate rate{0, 0};
    /// Refusals are written in capitals, like those of related calls.
    bool is_loud = false;
    /// Names of lists that clients expect even in a refusal. They are sent empty.
    std::vector<const char*> lists = {};
    /// The maximum size of an HTTP request for this call, if it is more than other calls may have.
    int most_bytes = 0;
    /// Reports a refusal to a client that made the call over its line without expecting a reply.
    void (*tell_refusal)(Call& call, const Json& values, const std::string& reason) = nullptr;
};

/// Identifies players by their tokens.
class Authenticator {
public:
    virtual const Asker* identify(std::string_view token) = 0;
    /// True if the player can only sign in by their device.
    virtual bool is_guest(const std::string& user_id) = 0;

protected:
    ~Authenticator() = default;
};

/// Knows which features are switched off.
class FeatureSwitches {
public:
    /// Returns the reason for players to read, or null if the feature is on.
    virtual const std::string* why_off(std::string_view feature) = 0;

protected:
    ~FeatureSwitches() = default;
};

/// Refuses if the feature is switched off. An empty name never refuses.
Reply refuse_while_off(const BackEnd& back_end, std::string_view feature);

/// All calls that clients can make, by name. Each is a plain function, and the common checks are done before it runs.
///
///     Reply rename_group(Call& call, const Rename& wish)
///     {
///         if (!is_owner(call, wish.group_id))
///             return refuse("forbidden");
///         call.database().run("UPDATE groups SET name = $1 WHERE id = $2", wish.name, wish.group_id);
///         return {{"name", wish.name}};
///     }
///     back_end.calls.add("rpc_rename_group", rename_group);
///
/// By then the player is known, and their limits and the given values are checked. All database changes and events of
/// the function take effect together, or not at all if it refuses; the reply is sent once the changes are on disk.
/// Functions that have to wait for background work are tasks, and open their own transactions.
///
/// Calls named "rpc_…" reply {"ok": true, …} or {"ok": false, "error": reason}; others report a refusal by status.
class Calls {
public:
    explicit Calls(BackEnd& back_end);
    ~Calls();

    template <class Wish> void add(const char* name, Reply (*function)(Call&, const Wish&), CallRules rules = {})
    {
        _add(name, std::move(rules), [this, function](Call& call, const Json& values) {
            Wish wish;
            if (_read(call, values, wish))
                _transact(call, [&] { return function(call, wish); });
        });
    }
    void add(const char* name, Reply (*function)(Call&), CallRules rules = {})
    {
        _add(name, std::move(rules),
            [this, function](Call& call, const Json&) { _transact(call, [&] { return function(call); }); });
    }
    template <class Wish> void add(const char* name, Task<Reply> (*function)(Call&, Wish), CallRules rules = {})
    {
        _add(name, std::move(rules), [this, function](Call& call, const Json& values) {
            Wish wish;
            if (_read(call, values, wish))
                _finish_later(call, function(call, std::move(wish)));
        });
    }

    /// Runs the function in a transaction. Its database changes and events take effect together, or not at all if it
    /// refuses or fails, as the reply then says. Within a call, they only last if that call succeeds too; the call
    /// itself can go on either way.
    Reply together(const std::function<Reply()>& function);

    // Used by the server that runs the back end
    /// A parsed JSON text; an empty one means {}. Parsing takes time, so servers do it on another thread.
    struct Text {
        template <std::convertible_to<std::string_view> T>
        Text(const T& text) : json(parse_json(std::string_view(text).empty() ? "{}" : std::string_view(text)))
        {
        }
        std::optional<Json> json;
    };
    struct Request {
        std::string name;
        Text text;
        std::string token;
        std::string key;
        std::string address; ///< IP address of the client
    };
    using Answer = std::function<void(int status, std::string text)>;
    void take(const Request& request, Answer answer);
    /// Handles a frame from an open line. The reply is sent over the same line.
    void take_frame(Line& line, const Text& text);
    /// Returns 200 if a line may be opened, or the status that refuses it.
    int admit(std::string_view token);
    /// The maximum size of an HTTP request for this call. Can be called from any thread once all modules are opened.
    int most_bytes(std::string_view name) const;
    /// Ends the calls that are waiting for background work. Nobody gets a reply to them.
    void end_running();
    /// The number of refused sign-ins and lines since the start, by reason.
    const std::map<std::string, int>& refused_sign_ins() const { return _refused_sign_ins; }

private:
    friend class Call;
    using Work = std::function<void(Call&, const Json&)>;
    struct Entry {
        std::string name;
        CallRules rules;
        Work work;
        Allowances allowances;
    };

    void _add(const char* name, CallRules rules, Work work);
    /// Returns false if the player, or the IP address for calls that anyone may make, has reached the limit for all
    /// calls.
    bool _may_ask(const Call& call, bool as_anyone);
    Reply _check(Entry& entry, const Call& call);
    void _begin(std::string_view name, const Json& values, std::unique_ptr<Call> call);
    template <class Wish> bool _read(Call& call, const Json& values, Wish& wish)
    {
        Given given(values);
        wish.read(given);
        if (!given.refusal().empty())
            _refuse(call, values, refuse(given.refusal()));
        return given.refusal().empty();
    }
    void _refuse(Call& call, const Json& values, Reply refusal);
    void _transact(Call& call, const std::function<Reply()>& function);
    static Task<> _finish_later(Call& call, Task<Reply> work);
    void _finish(Call& call, Reply reply);
    void _answer(Call& call, int status, std::string text);

    BackEnd& _back_end;
    std::unordered_map<std::string_view, std::unique_ptr<Entry>> _entries;
    Allowances _of_players;
    Allowances _of_addresses;
    std::map<std::string, int> _refused_sign_ins;
    /// The number of replies that wait until changes are on disk, by player.
    std::unordered_map<std::string, int> _waiting;
    std::unordered_map<const Call*, std::unique_ptr<Call>> _running;
    /// Deleted when the next call begins, as their functions may still be running until then.
    std::vector<std::unique_ptr<Call>> _finished;
};
