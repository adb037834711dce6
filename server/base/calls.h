#pragma once
#include "engine/base/flow.h"
#include "server/base/given.h"
#include "server/base/lines.h"

class Call;

/// What a call answers: a dictionary, or a refusal.
struct Reply {
    Reply(Json body = Json::object()) : body(std::move(body)) { }
    Reply(Json::initializer_list_t members) : body(members) { }

    Json body;
    std::string refusal; ///< the reason in one word; "" when all went well
    int status = 200;
};
/// `more` stands in the answer beside the reason. The status tells only in calls that answer by status.
Reply refuse(std::string reason, int status = 400, Json more = Json::object());

/// What holds for a call before its function is asked.
struct CallRules {
    /// An account is more than the guest that each device begins as. Watchers look after the back end, on its machine.
    enum Who { ANYONE, PLAYERS, ACCOUNTS, WATCHERS } who = PLAYERS;
    /// Refused while this feature is switched off.
    std::string_view feature = "";
    /// Only over a line: it is about that line.
    bool needs_line = false;
    /// It decides in memory and tells at once, whatever the database says; what it stores, it stores `together`.
    bool is_decided_in_memory = false;
    /// How often one player may do just this; as often as he may call at all when nothing is said.
    Rate rate{0, 0};
    /// Its family writes reasons in capitals.
    bool is_loud = false;
    /// Lists that its callers expect also in a refusal.
    std::vector<const char*> lists = {};
    /// What it may hold when it comes by itself, over no line, if that is more than all others may.
    int most_bytes = 0;
    /// Tells a refusal to somebody who asked over his line without wanting an answer.
    void (*tell_refusal)(Call& call, const Json& values, const std::string& reason) = nullptr;
};

/// Knows players by the tokens they show.
class Doorkeeper {
public:
    virtual const Asker* who_shows(std::string_view token) = 0;
    /// Nothing but his device opens his account.
    virtual bool is_guest(const std::string& user_id) = 0;

protected:
    ~Doorkeeper() = default;
};

/// Knows which features are switched off.
class FeatureSwitches {
public:
    /// Why; nothing when it is on.
    virtual const std::string* why_off(std::string_view feature) = 0;

protected:
    ~FeatureSwitches() = default;
};

/// No refusal while that feature is on, or has no name.
Reply refuse_while_off(const BackEnd& back_end, std::string_view feature);

/// Everything that clients can ask for, by name: one plain function each, which finds done what all need.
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
/// By then the player is known, his limits are kept and what he gave is checked. All that the function does in the
/// database and tells others happens together, or not at all when it refuses; the answer leaves once it is on disk.
/// Functions that must wait for something aside are tasks and keep their own transactions.
///
/// Names that begin with "rpc_" answer {"ok": true, …} or {"ok": false, "error": reason}; others answer by status.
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

    /// All that the function does in the database and tells others happens, or nothing when it refuses or fails: then
    /// the reply says so. Within a call it lasts only if that succeeds, which goes on either way.
    Reply together(const std::function<Reply()>& function);

    // For whoever runs the back end
    /// JSON that came in; an empty text means {}. Reading it takes time: whoever has other threads does it there.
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
        std::string address; ///< of whoever asks
    };
    using Answer = std::function<void(int status, std::string text)>;
    void take(const Request& request, Answer answer);
    /// A frame from an open line; what answers it goes the same way.
    void take_frame(Line& line, const Text& text);
    /// Whether a line may be opened: 200, or the status that refuses it.
    int admit(std::string_view token);
    /// How long a request for this may be. From any thread, once all rooms are opened.
    int most_bytes(std::string_view name) const;
    /// How many could not come in since the start, by the reason.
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
    /// Whether who asks may ask for anything now.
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
    std::unordered_map<std::string, int> _waiting; ///< answers that wait until all is kept, by player
    std::unordered_map<const Call*, std::unique_ptr<Call>> _running;
    std::vector<std::unique_ptr<Call>> _finished; ///< until nobody is inside them any more
};
