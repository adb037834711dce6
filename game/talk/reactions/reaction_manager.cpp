/*
 * Decides whether the player may send a reaction, hands it to the channel for its kind, and shows
 * what the seats send. `try_send` runs the checks, `_send` picks the way out (sticker manager,
 * board or chat), and `_note_sent` records it for the cooldown. Offline, throws, moves and bubbles
 * are shown at once. Online, they come back through `_handle_reaction` or `_handle_message`, which
 * drop seats that aren't heard. Seats, board and pawns come from `ReactionStage`.
 */
#include "game/talk/reactions/reaction_manager.h"
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "game/connections/online/analytics_manager.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/game_setup.h"
#include "game/shared/goods/looks.h"
#include "game/table/board/gestures/seat_gestures.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/talk/chat/game_chat_manager.h"
#include "game/talk/reactions/board/throwable_fx.h"
#include "game/talk/reactions/reaction_deck.h"
#include "game/talk/reactions/reaction_stage.h"
#include "game/talk/reactions/sticker_manager.h"

static ReactionStage& _stage()
{
    return service<ReactionStage>();
}

static bool _is_online()
{
    return service<GameSetup>().mode == GameSetup::ONLINE;
}

void ReactionManager::ready()
{
    auto& events = service<GameEvents>();
    events.net_reaction_played.connect(this, &ReactionManager::_handle_reaction);
    // What `_pace` remembers about throws belongs to one match, so each match starts afresh.
    service<MatchOpening>().begun.connect(this, [this] { _pace.forget_throws(); });
    service<GameChatManager>().message_received.connect(this, &ReactionManager::_handle_message);
}

bool ReactionManager::is_available() const
{
    return _stage().is_available();
}

std::vector<ReactionSlot> ReactionManager::get_slots() const
{
    std::vector<ReactionSlot> slots;
    for (const std::string& key : service<ReactionDeck>().get_deck())
        if (auto reaction = ReactionCatalog::resolve(key)) {
            // Worked out before the reaction is moved into the slot, since `_may_send` still has
            // to read it.
            const bool is_available = _may_send(*reaction);
            slots.push_back({std::move(*reaction), int(slots.size()), is_available});
        }
    return slots;
}

// ---------------------------------------------------------------------------------------------------------------------
// What can be sent

bool ReactionManager::_may_send(const Reaction& reaction) const
{
    if (!reaction.is_owned)
        return false;
    switch (reaction.kind) {
    case Reaction::STICKER:
        return true;
    case Reaction::THROW:
        return !get_throw_targets().empty();
    case Reaction::ANIM:
        return _stage().get_acting_seat() >= 0;
    default:
        // Offline, phrases and emoji don't go through the chat, so its state doesn't matter.
        return !_is_online() || service<GameChatManager>().is_available();
    }
}

double ReactionManager::cooldown_remaining_sec(ReactionPace::Kind kind) const
{
    return _pace.wait_for(kind, tree().clock().milliseconds());
}

float ReactionManager::cooldown_fraction(ReactionPace::Kind kind) const
{
    return float(cooldown_remaining_sec(kind) / ReactionPace::COOLDOWNS[kind]);
}

Seats ReactionManager::get_throw_targets() const
{
    const int own = _stage().get_acting_seat();
    // Without an acting seat there are no targets. With seats 0, 2 and 3 in play and seat 2
    // acting, the result is 0 and 3.
    Seats targets = own < 0 ? Seats() : _stage().get_active_seats();
    targets.remove(own);
    return targets;
}

std::string_view ReactionManager::throw_refusal(int target) const
{
    // The first reason that applies is returned. The player's own seat gives "target", since
    // `get_throw_targets` leaves it out.
    if (!get_throw_targets().contains(target))
        return "target";
    if (cooldown_remaining_sec(ReactionPace::THROW) > 0)
        return "cooldown";
    return _pace.is_spared(target, tree().clock().milliseconds()) ? "target_limit" : "";
}

// ---------------------------------------------------------------------------------------------------------------------
// Sending

bool ReactionManager::try_send(const std::string& key, int target)
{
    const auto reaction = ReactionCatalog::resolve(key);
    // `_send` has to come last: the conditions before it only ask, but this one acts.
    if (!reaction || !is_available() || !can_send_now() || !_may_send(*reaction) || !_send(*reaction, target))
        return false;
    _note_sent(*reaction, target);
    return true;
}

bool ReactionManager::_send(const Reaction& reaction, int target)
{
    auto& chat = service<GameChatManager>();
    switch (reaction.kind) {
    case Reaction::STICKER:
        return service<StickerManager>().try_send(reaction.id);
    case Reaction::THROW:
        return can_throw_at(target) && _send_to_board(reaction, target);
    case Reaction::ANIM:
        return cooldown_remaining_sec(ReactionPace::ANIM) <= 0 && _send_to_board(reaction, -1);
    default:
        // Offline, no chat message comes back to `_handle_message`, so the bubble is requested
        // here.
        if (!_is_online())
            bubble_requested.emit(_stage().get_acting_seat(), reaction);
        else if (reaction.kind == Reaction::PHRASE)
            chat.send_quick(reaction.id);
        else
            chat.send_emote(reaction.id);
        return true;
    }
}

bool ReactionManager::_send_to_board(const Reaction& reaction, int target)
{
    // Online, nothing is played here. The event that comes back does that, and playing it here too
    // would show it twice.
    if (_is_online())
        return service<NetworkManager>().send_reaction(reaction.id, target);
    if (reaction.kind == Reaction::THROW)
        _throw(_stage().get_acting_seat(), target, reaction.id);
    else
        _move_pawns(_stage().get_acting_seat(), reaction.id);
    return true;
}

void ReactionManager::_note_sent(const Reaction& reaction, int target)
{
    // Stickers, phrases and emoji are noted under ANY, the cooldown that `try_send` checks for
    // every kind.
    const auto kind = reaction.kind == Reaction::THROW ? ReactionPace::THROW
        : reaction.kind == Reaction::ANIM              ? ReactionPace::ANIM
                                                       : ReactionPace::ANY;
    _pace.note(kind, tree().clock().milliseconds(), target);
    // Set before the signal, so that a listener already gets the new key from `get_last_key`.
    _last_key = reaction.key();
    service<AnalyticsManager>().log_event("reaction_sent", {{"source", reaction.kind_id()}, {"detail", reaction.id}});
    reaction_sent.emit(_last_key);
}

// ---------------------------------------------------------------------------------------------------------------------
// Showing reactions

void ReactionManager::_handle_reaction(int seat, const std::string& id, const std::string& kind, int target)
{
    if (!_stage().is_heard(seat))
        return;
    // An id that isn't in the catalog is ignored, so `_move_pawns` gets only known moves.
    if (kind == "animated" && AnimatedEmoteCatalog::shared().find(id))
        _move_pawns(seat, id);
    // Holds received throws to the same rule as the player's own: not at oneself, and only at a
    // seat in play. `_throw` doesn't check the target again.
    if (kind == "throwable" && ThrowableCatalog::shared().find(id) && target != seat
        && _stage().get_active_seats().contains(target))
        _throw(seat, target, id);
}

void ReactionManager::_throw(int from, int target, const std::string& id)
{
    const BoardManager* board = _stage().get_board();
    if (!board)
        return;
    auto& thrown = board->board().sticker_spawn_points_root.add<ThrowableFx>();
    // Connected before the launch, so that the landing can't be missed. The lambda copies `id`,
    // because the caller's string may be gone by then.
    thrown.landed.connect(this, [this, from, target, id] { throw_landed.emit(from, target, id); });
    thrown.launch(id, board->seat_world_position(from), board->seat_world_position(target));
    throw_started.emit(from, target, id);
}

void ReactionManager::_move_pawns(int seat, const std::string& id)
{
    // "anim_dance" becomes "dance". The id must have at least five characters, or `substr` throws
    // an exception.
    const std::string move = id.substr(std::string_view("anim_").size());
    if (PawnController* pawns = _stage().get_pawns())
        pawns->get_gestures().play_seat_emote(
            seat, {id, move, move == "shush" ? "pictures/reactions/anim_shush.png" : ""});
}

void ReactionManager::_handle_message(const GameChatMessage& message)
{
    if (!_stage().is_heard(message.seat) || message.kind == "text")
        return;
    const bool is_phrase = message.kind == "quick";
    // Whatever isn't "quick" is looked up as an emoji. An unknown emoji is dropped, while an
    // unknown phrase can still be shown with the text from its message.
    if (auto reaction = ReactionCatalog::resolve((is_phrase ? "phrase:" : "emoji:") + message.id))
        bubble_requested.emit(message.seat, *reaction);
    else if (is_phrase) // from a newer version of the game
        bubble_requested.emit(message.seat, Reaction{Reaction::PHRASE, message.id, message.text});
}
