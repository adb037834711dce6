/*
 * Turns captures and lost turns into a short-lived suggestion that the player can accept with one
 * call. The match events lead to _offer_suggestion(), which decides whether the moment is right,
 * lets pick() choose from the deck and keeps the result in _current while the _end timer runs.
 * Use, timeout, game start and game over go through clear_suggestion(), so listeners hear of the
 * end in one place.
 */
#include "game/talk/reactions/reaction_suggester.h"
#include "engine/scene/tree.h"
#include "game/connections/online/analytics_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/game_setup.h"
#include "game/talk/reactions/reaction_manager.h"
#include "game/talk/reactions/reaction_stage.h"

/// Indexed by Context, the best first. "anim:*" is any move in the player's deck.
static const std::vector<std::string_view> PREFERENCES[] = {
    {"anim:*", "phrase:easy", "sticker:sticker_laugh", "phrase:haha", "emoji:😎", "sticker:*"},
    {"phrase:seriously", "throw:*", "sticker:sticker_watching", "emoji:😡", "emoji:😭", "anim:anim_shrug"},
    {"anim:anim_shrug", "emoji:😂", "phrase:haha", "sticker:sticker_laugh", "anim:anim_tease", "phrase:seriously"},
};

std::optional<ReactionSuggester::Suggestion> ReactionSuggester::pick(Context context, int other_seat)
{
    const auto& reactions = service<ReactionManager>();
    auto slots = reactions.get_slots();
    std::erase_if(slots, [](const ReactionSlot& slot) { return !slot.is_available; });
    // The order of the wishes outweighs the order of the deck: a later wish is tried only when no
    // slot fits an earlier one.
    for (const std::string_view wish : PREFERENCES[context])
        for (const ReactionSlot& slot : slots) {
            // For "anim:*", the last two characters are cut off and the rest is compared with the
            // kind, so any slot of kind "anim" matches.
            const bool is_any = wish.ends_with(":*") && wish.substr(0, wish.size() - 2) == slot.kind_id();
            if (!is_any && wish != slot.key())
                continue;
            if (!slot.needs_target())
                return Suggestion{slot.key()};
            // A throw that can't be aimed at this seat is passed over, and the search goes on.
            if (reactions.can_throw_at(other_seat))
                return Suggestion{slot.key(), other_seat};
        }
    const auto any = std::ranges::find_if(slots, [](const auto& slot) { return !slot.needs_target(); });
    return any == slots.end() ? std::nullopt : std::optional(Suggestion{any->key()});
}

void ReactionSuggester::ready()
{
    auto& events = service<GameEvents>();
    events.capture_impact.connect(this, &ReactionSuggester::_note_capture);
    events.turn_busted.connect(this, &ReactionSuggester::_note_bust);
    events.game_started.connect(this, &ReactionSuggester::clear_suggestion);
    events.game_over.connect(this, &ReactionSuggester::clear_suggestion);
    _end.timeout.connect(this, &ReactionSuggester::clear_suggestion);
}

void ReactionSuggester::_note_capture(const ShownPawn& victim, const ShownPawn& captor)
{
    const int own = service<ReactionStage>().get_acting_seat();
    if (own < 0 || victim.player == captor.player)
        return;
    if (captor.player == own)
        _offer_suggestion(CAPTURE, victim.player);
    if (victim.player == own)
        _offer_suggestion(CAPTURED, captor.player);
}

Task<> ReactionSuggester::_note_bust(int seat)
{
    const int own = service<ReactionStage>().get_acting_seat();
    if (own < 0 || seat == own)
        co_return;
    // Availability and the gap are checked after this wait, so nothing is offered if reactions
    // have become unavailable meanwhile.
    co_await seconds(BUST_SUGGESTION_DELAY_SEC);
    _offer_suggestion(BUST, seat);
}

/// Never suggests anything to players who share the device, since they can talk.
void ReactionSuggester::_offer_suggestion(Context context, int other_seat)
{
    const std::int64_t now = tree().clock().milliseconds();
    if (service<GameSetup>().mode == GameSetup::LOCAL || !service<ReactionManager>().is_available()
        || double(now - _offered_at_ms) < 1000 * SUGGESTION_MIN_GAP_SEC)
        return;
    auto suggestion = pick(context, other_seat);
    if (!suggestion)
        return;
    // Set only when something is offered, so an event for which the deck has nothing doesn't use
    // up the gap. A suggestion shown for 3 s is thus followed by about 17 s without one.
    _offered_at_ms = now;
    _current = std::move(suggestion);
    _end.start(SUGGESTION_DURATION_SEC);
    suggestion_offered.emit(_current->key);
}

bool ReactionSuggester::use_suggestion()
{
    // Copied first, because clear_suggestion() empties _current. The suggestion is gone even if
    // sending is then refused.
    const auto suggestion = _current;
    clear_suggestion();
    const auto reaction = suggestion ? ReactionCatalog::resolve(suggestion->key) : std::nullopt;
    if (!reaction || !service<ReactionManager>().try_send(suggestion->key, suggestion->target))
        return false;
    service<AnalyticsManager>().log_event(
        "reaction_suggestion_used", {{"source", reaction->kind_id()}, {"detail", reaction->id}});
    return true;
}

void ReactionSuggester::clear_suggestion()
{
    _end.stop();
    // Emits only if there was a suggestion, so repeated calls stay silent.
    if (std::exchange(_current, std::nullopt))
        suggestion_cleared.emit();
}
