/*
 * Packs the player's actions into an op code and a text and passes them through `_send()`, which
 * drops them unless the player is in a match on a connected socket. Dropped intents aren't queued
 * or repeated. The pawn motion style is the exception in timing: it is throttled with two members
 * that remember the last attempt and whether a delayed one is waiting. Chat, provocations, voice
 * signals and profile refreshes are kept out of `intent_built`.
 */
#include "engine/scene/tree.h"
#include "game/connections/online/matches/match_link.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/match/match_intents.h"

// The player's intents. An answer arrives as a message of the match, or not at all.

bool MatchLink::_send(Op op, const std::string& data, bool announces)
{
    if (announces)
        intent_built.emit(int(op), data);
    // While a join is pending, `match_id` doesn't name the new match yet, so intents can't reach
    // it before the back end has confirmed the join.
    if (!is_connected_to_match())
        return false;
    send_to_match({{"match_id", match_id}, {"op_code", int(op)}, {"data", data}});
    return true;
}

void MatchLink::send_roll(bool deferred)
{
    _send(Op::INTENT_ROLL, MatchIntents::roll_payload(deferred));
}

void MatchLink::send_select(int die_id, int pawn_id)
{
    _send(Op::INTENT_SELECT, MatchIntents::select_payload(die_id, pawn_id));
}

void MatchLink::send_validate_turn(const std::vector<MoveIntent>& moves)
{
    _send(Op::INTENT_VALIDATE_TURN, MatchIntents::validate_turn_payload(moves));
}

void MatchLink::send_start_now()
{
    _send(Op::INTENT_START_NOW, "{}");
}

void MatchLink::send_lobby_transfer_host(const std::string& user_id)
{
    _send(Op::INTENT_LOBBY_TRANSFER_HOST, to_text({{"userId", user_id}}));
}

void MatchLink::send_lobby_kick(const std::string& user_id)
{
    _send(Op::INTENT_LOBBY_KICK, to_text({{"userId", user_id}}));
}

void MatchLink::send_lobby_auto_start(bool enabled)
{
    _send(Op::INTENT_LOBBY_AUTO_START, to_text({{"enabled", enabled}}));
}

void MatchLink::send_game_chat_text(const std::string& text)
{
    // The three chat functions share one op code, and `kind` tells them apart. Free text travels
    // under "text", the other two under "id".
    _send(Op::INTENT_CHAT, to_text({{"kind", "text"}, {"text", text}}), false);
}

void MatchLink::send_game_chat_quick(const std::string& id)
{
    _send(Op::INTENT_CHAT, to_text({{"kind", "quick"}, {"id", id}}), false);
}

void MatchLink::send_game_chat_emote(const std::string& id)
{
    _send(Op::INTENT_CHAT, to_text({{"kind", "emote"}, {"id", id}}), false);
}

void MatchLink::send_provocation(const std::string& sticker_id)
{
    _send(Op::INTENT_PROVOCATION, to_text({{"stickerId", sticker_id}}), false);
}

bool MatchLink::send_voice_signal(const std::string& to, const std::string& kind, const Json& data)
{
    Json signal{{"k", kind}, {"d", data}};
    // Without a recipient the key is left out rather than sent as an empty string.
    if (!to.empty())
        signal["to"] = to;
    return _send(Op::INTENT_VOICE_SIGNAL, to_text(signal), false);
}

bool MatchLink::send_profile_refresh()
{
    return _send(Op::INTENT_PROFILE_REFRESH, "", false);
}

bool MatchLink::send_reaction(const std::string& id, int target)
{
    Json reaction{{"id", id}};
    // Seat 0 is a valid target, so only negative values leave the key out.
    if (target >= 0)
        reaction["target"] = target;
    return _send(Op::INTENT_REACTION, to_text(reaction));
}

bool MatchLink::send_loadout_change(std::optional<std::string> skin, std::optional<std::string> yard)
{
    Json change = Json::object();
    if (skin)
        change["skin"] = *skin;
    if (yard)
        change["yard"] = *yard;
    // A key that is left out means that this part isn't mentioned in the change. With neither
    // given, the function returns false before `_send()`, so `intent_built` isn't emitted either.
    return !change.empty() && _send(Op::INTENT_LOADOUT_CHANGE, to_text(change));
}

/// Sends the style at most twice a second, however often it changes. The latest one is always sent in the end.
bool MatchLink::send_motion_style()
{
    const auto* settings = find_service<SettingsManager>();
    if (local_seat < 0 || service<GameSetup>().spectating || !settings)
        return false;
    const std::int64_t now = tree().clock().milliseconds();
    // Example: after a send at 10,000 ms, a call at 10,200 ms gives 10,000 + 500 - 10,200 = 300,
    // so the style has to wait 0.3 seconds. At 10,500 ms the result is 0 and it goes out directly.
    const std::int64_t wait = _motion_last_send_ms + MOTION_SEND_INTERVAL_MS - now;
    if (wait > 0) {
        // The exchange returns the former value, so just the first call within the interval starts
        // a flush. Later calls can rely on it, because the style is read from the settings when it
        // is sent, not when the flush is scheduled.
        if (!std::exchange(_motion_send_pending, true))
            _flush_motion_style(double(wait) / 1000);
        return false;
    }
    // Set even if `_send()` then fails, so failed attempts use up the interval too.
    _motion_last_send_ms = now;
    return _send(Op::INTENT_MOTION_STYLE, to_text(settings->get_pawn_motion_style().to_wire()));
}

Task<> MatchLink::_flush_motion_style(double wait)
{
    co_await seconds(wait, Pace::REAL);
    // Has to be cleared before the call. If the interval isn't quite over, the call must be able
    // to schedule another flush, or the latest style would be lost.
    _motion_send_pending = false;
    send_motion_style();
}

void MatchLink::send_item_activate(int slot, int target, int second_target)
{
    // Unlike in `send_reaction()`, unused targets are sent as -1.
    _send(Op::INTENT_ITEM_ACTIVATE, to_text({{"slot", slot}, {"target", target}, {"target2", second_target}}));
}

void MatchLink::send_item_choice(std::string_view action, int slot)
{
    _send(Op::INTENT_ITEM_CHOICE, to_text({{"action", action}, {"slot", slot}}));
}

void MatchLink::send_pass()
{
    _send(Op::INTENT_PASS, "{}");
}

void MatchLink::send_board_open()
{
    _send(Op::INTENT_BOARD_OPEN, "{}");
}

void MatchLink::send_runner_move(int cycle, int die, int pawn, int destination, const std::string& action)
{
    _send(Op::INTENT_RUNNER_MOVE,
        to_text({{"cycle", cycle}, {"die", die}, {"pawn", pawn}, {"dest", destination}, {"action", action}}));
}

void MatchLink::send_runner_mine(int cycle, int die, int cell, const std::string& action)
{
    _send(Op::INTENT_RUNNER_MINE, to_text({{"cycle", cycle}, {"die", die}, {"cell", cell}, {"action", action}}));
}

void MatchLink::send_mine_move(int target)
{
    _send(Op::INTENT_MINE_MOVE, to_text({{"target", target}}));
}

void MatchLink::send_portal_choice(bool traverse)
{
    _send(Op::INTENT_PORTAL_CHOICE, to_text({{"traverse", traverse}}));
}
