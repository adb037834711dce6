/*
 * Checks the calls that clients make, runs the functions registered for them and replies. `take`
 * and `take_frame` build a Call from an HTTP request or a frame and pass it to `_begin`, which
 * finds its entry, puts the call in `_running` and either starts its work or refuses it. Both ways
 * lead to `_finish`, which shapes the JSON body and moves the call to `_finished`. `together` ties
 * a function's database changes to its events, and `_answer` holds a reply back until changes are
 * on disk.
 */
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "server/base/call.h"

static constexpr char FEATURE_DISABLED[] = "feature_disabled";

// A non-empty `refusal` is what marks a refusal, so an empty `reason` would be treated as a
// success.
Reply refuse(std::string reason, int status, Json more)
{
    Reply reply(std::move(more));
    reply.refusal = std::move(reason);
    reply.status = status;
    return reply;
}

Reply refuse_while_off(const BackEnd& back_end, std::string_view feature)
{
    auto* switches = feature.empty() ? nullptr : back_end.find<FeatureSwitches>();
    const std::string* why = switches ? switches->why_off(feature) : nullptr;
    return why ? refuse(FEATURE_DISABLED, 403, {{"feature", std::string(feature)}, {"message", *why}}) : Reply();
}

Calls::Calls(BackEnd& back_end)
    : _back_end(back_end),
      _of_players(back_end.settings.calls),
      _of_addresses(back_end.settings.sign_ins)
{
}

Calls::~Calls() = default;

void Calls::_add(const char* name, CallRules rules, Work work)
{
    if (_entries.contains(name))
        return log_error("Calls: the call {} is added twice; the second one is ignored.", name);
    const Rate rate = rules.rate;
    auto entry = std::make_unique<Entry>(name, std::move(rules), std::move(work), Allowances(rate));
    // The key is a view of the name inside the entry. The entry lives on the heap, so the view
    // stays valid when the map grows, as long as the name never changes.
    const std::string_view key = entry->name;
    _entries.emplace(key, std::move(entry));
}

// ---------------------------------------------------------------------------------------------------------------------
// Incoming calls

int Calls::admit(std::string_view token)
{
    auto* authenticator = _back_end.find<Authenticator>();
    if (!authenticator || !authenticator->identify(token))
        return 401;
    if (_back_end.lines.count() < _back_end.settings.most_lines)
        return 200;
    _refused_sign_ins["busy"]++;
    return 503;
}

int Calls::most_bytes(std::string_view name) const
{
    // An entry can only raise the general limit: if that is 1000, an entry with 500 still gets
    // 1000, and so does an unknown name.
    const auto found = _entries.find(name);
    return std::max(_back_end.settings.most_bytes, found == _entries.end() ? 0 : found->second->rules.most_bytes);
}

void Calls::end_running()
{
    _running.clear();
}

void Calls::take(const Request& request, Answer answer)
{
    auto call = std::make_unique<Call>(_back_end, std::move(answer));
    auto* authenticator = _back_end.find<Authenticator>();
    // A token that identifies nobody isn't refused here. The asker stays empty, and `_check`
    // decides whether the call accepts that.
    if (const Asker* asker = authenticator ? authenticator->identify(request.token) : nullptr)
        call->_asker = *asker;
    call->_address = request.address;
    call->_key = request.key;
    if (const auto& values = request.text.json; values && values->is_object())
        _begin(request.name, *values, std::move(call));
    else
        _finish(*call, refuse("malformed"));
}

void Calls::take_frame(Line& line, const Text& text)
{
    if (!line.frames.take(_back_end.settings.frames, _back_end.clock.milliseconds()))
        return _back_end.lines.close(line, "too many frames");
    const auto& frame = text.json;
    if (!frame || !frame->is_object())
        return _back_end.lines.close(line, "malformed");
    // Without a whole number as id, this stays empty and no reply is sent.
    Answer answer;
    if (const auto id = frame->find("id"); id != frame->end() && id->is_number_integer())
        answer = [this, line = Weak<Line>(line), id = id->get<std::int64_t>()](int status, const std::string& body) {
            // The line may have been closed while the call waited. `body` is JSON already, so it
            // goes in unquoted: {"id":7,"status":200,"body":{"ok":true}}.
            if (line)
                _back_end.lines.tell(*line,
                    std::make_shared<const std::string>(
                        fmt::format(R"({{"id":{},"status":{},"body":{}}})", id, status, body)));
        };
    auto call = std::make_unique<Call>(_back_end, std::move(answer));
    call->_asker = line.asker;
    call->_address = line.address;
    call->_line = line;
    _begin(text_in(*frame, "call"), dictionary_in(*frame, "with"), std::move(call));
}

bool Calls::_may_ask(const Call& call, bool as_anyone)
{
    const std::int64_t now = _back_end.clock.milliseconds();
    return as_anyone ? _of_addresses.take(call._address, now) : _of_players.take(call.user_id(), now);
}

/// Checks everything that must hold before the call's function runs.
Reply Calls::_check(Entry& entry, const Call& call)
{
    const CallRules& rules = entry.rules;
    // WATCHERS and ANYONE return early, so a feature, a rate of its own and `needs_line` only
    // matter for calls by players.
    if (rules.who == CallRules::WATCHERS)
        return call._address == "127.0.0.1" ? Reply() : refuse("not_found", 404);
    if (rules.who == CallRules::ANYONE) {
        if (call._key != _back_end.settings.key)
            return refuse("wrong_key", 412);
        if (!_may_ask(call, true))
            return refuse("rate_limited", 429);
        return {};
    }
    const std::string& player = call.user_id();
    if (player.empty())
        return refuse("not_signed_in", 401);
    // The limit for all calls comes first; once it is reached, the call's own allowance isn't
    // touched. An `at_once` of 0 means no limit of its own.
    if (!_may_ask(call, false)
        || (rules.rate.at_once > 0 && !entry.allowances.take(player, _back_end.clock.milliseconds())))
        return refuse("rate_limited", 429);
    if (rules.who == CallRules::ACCOUNTS && _back_end.part<Authenticator>().is_guest(player))
        return refuse("account_required", 403);
    if (rules.needs_line && !call.line())
        return refuse("line_required");
    return refuse_while_off(_back_end, rules.feature);
}

void Calls::_begin(std::string_view name, const Json& values, std::unique_ptr<Call> owned)
{
    _finished.clear();
    const auto found = _entries.find(name);
    // Unknown names count against the limits too. Such a call never enters `_running`, has no
    // `_entry` and is deleted on return.
    if (found == _entries.end())
        return _finish(*owned,
            _may_ask(*owned, owned->user_id().empty()) ? refuse("unknown_call", 404) : refuse("rate_limited", 429));
    Entry& entry = *found->second;
    // `_running` owns the call from here on, which keeps it alive if its work is a task that is
    // still waiting when this method returns. `_entry` must be set before `_refuse` reads the
    // rules through it.
    Call& call = *_running.emplace(owned.get(), std::move(owned)).first->second;
    call._entry = &entry;
    Reply refusal = _check(entry, call);
    if (refusal.refusal.empty())
        entry.work(call, values);
    else
        _refuse(call, values, std::move(refusal));
}

void Calls::_refuse(Call& call, const Json& values, Reply refusal)
{
    if (const auto tell = call._entry->rules.tell_refusal; tell && !call._answer && call.line())
        tell(call, values, refusal.refusal);
    _finish(call, std::move(refusal));
}

// ---------------------------------------------------------------------------------------------------------------------
// Replies

/// Logs the exception and refuses the call, so that the mistake doesn't end other players' matches.
static Reply _refuse_after(const std::exception& mistake)
{
    log_error("Calls: unhandled exception: {}", mistake.what());
    return refuse("server_error", 500);
}

static Reply _run_safely(const std::function<Reply()>& function)
{
    try {
        return function();
    } catch (const std::exception& mistake) {
        return _refuse_after(mistake);
    }
}

Reply Calls::together(const std::function<Reply()>& function)
{
    const std::size_t held_before = _back_end.lines._hold();
    Reply reply;
    {
        Transaction change(_back_end.database);
        // Once a statement has failed, an exception or a refusal may only be a consequence of that.
        try {
            reply = function();
        } catch (const std::exception& mistake) {
            if (!_back_end.database.is_spoilt())
                reply = _refuse_after(mistake);
        }
        // A failed statement overrides whatever the function returned. `keep` is only called for a
        // success, and if the commit then fails, the success becomes a "server_error". After a
        // refusal, the destructor of `change` rolls back.
        if (_back_end.database.is_spoilt() || (reply.refusal.empty() && !change.keep()))
            reply = refuse("server_error", 500);
    }
    // This has to follow the block above: only when the transaction is over is it certain whether
    // the events held since `held_before` may go out.
    _back_end.lines._release(held_before, reply.refusal.empty());
    return reply;
}

void Calls::_transact(Call& call, const std::function<Reply()>& function)
{
    _finish(call, call._entry->rules.is_decided_in_memory ? _run_safely(function) : together(function));
}

Task<> Calls::_finish_later(Call& call, Task<Reply> work)
{
    Reply reply;
    try {
        reply = co_await std::move(work);
    } catch (const std::exception& mistake) {
        reply = _refuse_after(mistake);
    }
    call.back_end.calls._finish(call, std::move(reply));
}

/// Calls named "rpc_…" report a refusal in the body of their reply. An unknown caller and trouble in the back end are
/// reported by status in all calls.
static bool _tells_by_status(std::string_view name, int status)
{
    return !name.starts_with("rpc_") || status == 401 || status >= 500;
}

void Calls::_finish(Call& call, Reply reply)
{
    Json body = Json::object();
    const bool has_failed = !reply.refusal.empty();
    if (has_failed && call._entry && call._entry->rules.who == CallRules::ANYONE)
        _refused_sign_ins[reply.refusal]++;
    // For example, "forbidden" with 400 leaves "rpc_rename_group" as status 200 with
    // {"ok":false,"error":"forbidden"}, whereas "not_signed_in" with 401 keeps its status and
    // becomes {"message":"not_signed_in"}.
    if (!call._entry || _tells_by_status(call._entry->name, reply.status)) {
        if (has_failed)
            body["message"] = reply.refusal;
    } else {
        const CallRules& rules = call._entry->rules;
        reply.status = 200;
        body["ok"] = !has_failed;
        if (has_failed) {
            body["error"] = rules.is_loud && reply.refusal != FEATURE_DISABLED ? upper(reply.refusal) : reply.refusal;
            for (const char* list : rules.lists)
                body[list] = Json::array();
        }
    }
    // Members of the reply replace those set above. If a call that reports by status is switched
    // off, its message is first "feature_disabled" and then the reason for players to read.
    body.update(reply.body);
    std::string text = to_text(body);
    if (call._answer)
        _answer(call, reply.status, std::move(text));
    // The call is only moved, as callers further up the stack still refer to it. One that never
    // entered `_running` isn't found here and stays with its owner.
    if (auto running = _running.extract(&call))
        _finished.push_back(std::move(running.mapped()));
}

/// Sends the reply once the changes that it reports are on disk. If the player asks again meanwhile, that reply waits
/// too: it must not report changes that may still be lost.
void Calls::_answer(Call& call, int status, std::string text)
{
    const std::string& player = call.user_id();
    // `changes()` covers the whole database, so a task's reply also waits if another call has
    // changed something meanwhile. Callers without a user id would share one count, so they don't
    // wait for each other's replies.
    if (_back_end.database.changes() == call._changes_before && (player.empty() || !_waiting.contains(player)))
        return call._answer(status, std::move(text));
    _waiting[player]++;
    // The call may be deleted before this runs, so the function owns what it needs. With two
    // replies waiting, the count goes from 2 to 1 to 0, and only the second removes the player.
    _back_end.background().when_on_disk(
        [this, player, answer = std::move(call._answer), status, text = std::move(text)] {
            if (--_waiting[player] == 0)
                _waiting.erase(player);
            answer(status, text);
        });
}
