#include "game/ludo/rules/as_json.h"
#include "server/matches/turn_play.h"

// The items that a variant adds to the turns. What is hidden is only sent to its owner; the state that everybody
// receives contains nothing hidden.

static const char* _cause_of(MatchOp wish)
{
    switch (wish) {
    case MatchOp::INTENT_ITEM_ACTIVATE:
        return "activate";
    case MatchOp::INTENT_ITEM_CHOICE:
        return "choice";
    case MatchOp::INTENT_PASS:
        return "pass";
    case MatchOp::INTENT_MINE_MOVE:
        return "move_mine";
    case MatchOp::INTENT_PORTAL_CHOICE:
        return "portal";
    default:
        return nullptr;
    }
}

/// Returns false if the request has nothing to do with items.
bool TurnPlay::_take_item(int seat, MatchOp op, const Json& data)
{
    const char* cause = _cause_of(op);
    if (!cause)
        return false;
    const bool is_on_turn = seat == _referee.turn().seat && _referee.phase() != Referee::Phase::MATCH_OVER;
    const ItemResult result = is_on_turn ? _follow_wish(op, data) : ItemResult{.reason = "not_your_turn"};
    if (!result.ok) {
        _table.reject(seat, op, result.reason.starts_with("item_") ? result.reason : "item_" + result.reason);
        return true;
    }
    _strikes[std::size_t(seat)] = 0;
    _plays_for_person = false;
    _tell_items(cause, seat, result.events);
    // The time limit isn't restarted before a roll or after moving a mine: otherwise, the player could hold up the
    // others.
    if (op != MatchOp::INTENT_MINE_MOVE && !_referee.is_rolling())
        _go_on();
    return true;
}

ItemResult TurnPlay::_follow_wish(MatchOp op, const Json& data)
{
    const auto number = [&](std::string_view key) { return int32_in(data, key, -1); };
    switch (op) {
    case MatchOp::INTENT_ITEM_ACTIVATE:
        return _referee.use_item(number("slot"), number("target"), number("target2"));
    case MatchOp::INTENT_ITEM_CHOICE:
        return _referee.resolve_choice(text_in(data, "action"), number("slot"));
    case MatchOp::INTENT_MINE_MOVE:
        return _referee.move_mine(number("target"));
    case MatchOp::INTENT_PORTAL_CHOICE:
        return _referee.resolve_portal(bool_in(data, "traverse"));
    default:
        return _referee.give_up();
    }
}

bool TurnPlay::_use_item_for_computer()
{
    const auto use = _session->choose_activation(_referee.item_turn(), AiDifficulty::HEURISTIC, _random);
    if (!use)
        return false;
    const ItemResult result = _referee.use_item(use->slot, use->target, use->second_target);
    if (!result.ok)
        return false;
    _tell_items("activate", _referee.turn().seat, result.events);
    _go_on();
    return true;
}

/// Called if the player lets the time run out after a question, or while an item could free a pawn.
void TurnPlay::_answer_for_player()
{
    const int seat = _referee.turn().seat;
    if (_referee.is_held()) {
        _referee.give_up();
        _tell_items("pass", seat, Json::array());
    } else {
        const char* cause = _session->pending_choice() ? "choice" : "portal";
        _tell_items(cause, seat, _referee.answer_for_computer());
    }
    _go_on();
}

/// Sends the state first, as the events tell what is new in it.
void TurnPlay::_tell_items(std::string_view cause, int seat, const Json& events)
{
    if (!_session || _referee.phase() == Referee::Phase::MATCH_OVER)
        return;
    if (std::ranges::any_of(events, [](const Json& event) { return text_in(event, "type") == "dice_boosted"; }))
        _table.tell_all(MatchOp::DICE_POOL_UPDATED, {{"dicePool", as_json(_referee.turn().pool)}});
    _tell_state();
    const bool is_beside_play = cause == "turn" || cause == "leave" || cause == "move_mine";
    if (is_beside_play && events.empty())
        return;
    Json message{{"cause", cause}, {"seat", seat}};
    const bool can_play = _referee.phase() == Referee::Phase::SELECTION;
    // Clients only continue the turn if the message contains the next state. That is also how they learn that the turn
    // is over because no die fits.
    if (!is_beside_play && (can_play || ((cause == "activate" || cause == "pass") && !_referee.is_rolling()))) {
        message["nextState"] = _referee.state_name();
        message["held"] = _referee.is_held();
        _add_time_and_strikes(message);
    }
    _table.tell_each(MatchOp::ARSENAL_EVENT, [&](int viewer_seat) {
        Json view = message;
        view["events"] = _session->seen_by(viewer_seat, events);
        return view;
    });
    if (cause != "move_mine") // the others don't see that
        _note_showing(SECONDS_FOR_EVENT * double(events.size()));
}

Json TurnPlay::_state() const
{
    return {{"state", _session->snapshot(GameTable::WATCHER)}, {"held", _referee.is_held()}};
}

void TurnPlay::_tell_state()
{
    if (!_session)
        return;
    _table.tell_all(MatchOp::ARSENAL_STATE, _state());
    for (const int seat : _table.seats())
        _table.tell(seat, MatchOp::ARSENAL_PRIVATE, _private_state(seat));
}

Json TurnPlay::_private_state(int seat) const
{
    const Json own = _session->snapshot(seat);
    return {{"seat", seat}, {"mines", list_in(dictionary_in(own, "objects"), "mines")},
        {"pending_choice", dictionary_in(own, "pending_choice")}};
}

std::vector<MatchPlay::Message> TurnPlay::further_state(int seat) const
{
    if (!_session)
        return {};
    std::vector<Message> messages{{MatchOp::ARSENAL_STATE, _state()}};
    if (seat != GameTable::WATCHER)
        messages.push_back({MatchOp::ARSENAL_PRIVATE, _private_state(seat)});
    return messages;
}
