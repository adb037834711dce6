/*
 * Listens to the match's events and turns some of them into a short sentence that fades in, stays
 * as long as its length needs, and fades out. Since the match can run ahead of the board, notes
 * about a roll pass through a queue and wait until the board has shown that roll. Refusals skip
 * the queue, because they answer what the player has just done. Handlers for the pool, the queued
 * dice and the offered pawns only collect facts, which the handlers for a played move and an ended
 * turn then use up.
 */
#include "game/table/hud/turn/turn_note.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/match_tips.h"
#include "game/ludo/rules/player_palette.h"
#include "game/ludo/rules/rule_facts.h"

static bool _is_played_here(int seat)
{
    const auto& setup = service<GameSetup>();
    return !setup.is_ai(seat) && !setup.is_remote(seat);
}

TurnNote::TurnNote() : PanelBox("Surface3"), _label(add<Label>("", "BodyM"))
{
    StyleBox box = StyleBox::flat(Tokens::color("surface_3"), Tokens::number("radius_m"));
    box.border = Sides::all(2);
    box.border_color = Tokens::color("accent_primary");
    box.margin = Sides::both(10, 2);
    override_theme("panel", box);
    set_pointer_mode(PointerMode::IGNORE);
    _label.set_pointer_mode(PointerMode::IGNORE);
    _label.set_wrap(true);
    _label.set_text_align(HorizontalAlign::CENTER);
    _label.override_theme("text_size", 15.f);
    _reading_timer.timeout.connect(this, &TurnNote::_leave);
    hide();
}

const std::string& TurnNote::text() const
{
    return _label.text();
}

// A new note replaces the current one at once and restarts its time.
void TurnNote::tell(std::string text)
{
    constexpr double LEAST = 1.8, EACH_LETTER = 0.035;
    // The length must be read before the text is moved away below. A text of 40 letters stays for
    // 1.8 + 40 × 0.035 = 3.2 seconds, in real time, so that a faster match doesn't shorten the
    // reading.
    _reading_timer.start(LEAST + EACH_LETTER * text_length(text), false, Pace::REAL);
    _label.set_text(std::move(text));
    // A fade-out still under way would otherwise go on and hide the new text at its end.
    _fading.kill();
    show();
    set_opacity(0);
    _fading = tween(*this).opacity(1).over(Motion::dur(0.15));
}

void TurnNote::_leave()
{
    _fading.kill();
    _fading = tween(*this).opacity(0).over(Motion::dur(0.2)).call([this] { hide(); });
}

void TurnNote::_make_way()
{
    constexpr double STILL_READ = 0.9;
    const auto& turns = service<TurnManager>();
    const int seat = turns.active_player();
    // This can only shorten a note: with 2.5 seconds left it gets 0.9, while one with 0.5 left
    // keeps them. A note about the seat that is now to roll stays for its full time.
    if (!turns.is_presenting() && turns.state() == TurnState::WAITING_FOR_ROLL && seat != _seat && _is_played_here(seat)
        && _reading_timer.time_left() > STILL_READ)
        _reading_timer.start(STILL_READ, false, Pace::REAL);
}

void TurnNote::_tell_after_roll(std::string text)
{
    // If three rolls are decided and only one has been read, the text waits under number 3. If the
    // board has caught up, it is told at once.
    if (_read_rolls < _rolls)
        _waiting.emplace_back(_rolls, std::move(text));
    else
        tell(std::move(text));
}

/// The match may be several rolls ahead of the board.
void TurnNote::_follow_rolls()
{
    auto& events = service<GameEvents>();
    // A roll counts as decided when the match enters ROLLING, which may be well before the board
    // throws those dice.
    events.turn_state_changed.connect(
        this, [this](TurnState, TurnState state) { _rolls += state == TurnState::ROLLING; });
    events.dice_rolled.connect(this, [this] { _shown_rolls++; });
    events.dice_revealed.connect(this, [this] {
        _read_rolls = _shown_rolls;
        // The queue is in the order of the rolls, so checking its front is enough. If several
        // notes are due together, each replaces the one before, and the last stays visible.
        while (!_waiting.empty() && _waiting.front().first <= _read_rolls) {
            tell(std::move(_waiting.front().second));
            _waiting.pop_front();
        }
    });
    events.presentation_busy_changed.connect(this, [this] {
        if (service<TurnManager>().is_presenting())
            return;
        // Once nothing is being presented, the three counts must agree again, or a roll that was
        // never revealed would hold back later notes. Notes still waiting are dropped, as their
        // moment has passed.
        _read_rolls = _shown_rolls = _rolls;
        _waiting.clear();
    });
}

void TurnNote::_tell_refusal(std::string_view reason)
{
    tell(RuleFacts::reason_text(reason, service<TurnManager>().rules()));
}

// Events to explain ---------------------------------------------------------------------------------------------------

void TurnNote::ready()
{
    _follow_rolls();
    auto& events = service<GameEvents>();
    events.dice_rolled.connect(this, [this] {
        // A note still being read makes way for the new throw. If its time is already up, the
        // fade-out has begun and needn't start again.
        if (_reading_timer.is_running())
            _leave();
        _reading_timer.stop();
        _has_choice = _has_told_forced = false;
        _queued_dice.clear();
    });
    events.dice_outcome.connect(this, [this](int seat) { _seat = seat; });
    events.presentation_busy_changed.connect(this, &TurnNote::_make_way);
    events.game_started.connect(this, [this] { _forced_notes = _merge_notes = 0; });

    events.move_blocked.connect(this, [this](const Pawn&, const std::string& reason) {
        // The note stays silent if a tip already explains the same reason.
        const auto* tips = find_service<MatchTips>();
        if (!tips || !tips->explains(reason))
            _tell_refusal(reason);
    });
    events.die_queue_rejected.connect(this, [this](int, const std::string& reason) { _tell_refusal(reason); });
    events.no_legal_move.connect(this, [this](int seat) {
        // Emptying the pool keeps the end of the turn from adding a second note about the same
        // dice.
        _pool.clear();
        const auto& turns = service<TurnManager>();
        const std::string_view text =
            turns.why_six_is_needed().empty() ? "%s : aucun coup possible" : "%s : il faut un 6";
        // With validation active, the prompt itself says that no move is possible.
        if (!turns.is_validation_active())
            _tell_after_roll(tr(text, PlayerPalette::shared().player_name(seat)));
    });
    events.turn_busted.connect(this, [this](int seat) {
        _pool.clear();
        const bool counts_each_six = service<TurnManager>().rules().reroll_rule == RerollRule::ON_SIX;
        const std::string_view text =
            counts_each_six ? "Trois six de suite : %s perd son tour" : "Trois doubles six de suite : %s perd son tour";
        _tell_after_roll(tr(text, PlayerPalette::shared().player_name(seat)));
    });

    events.pawns_offered.connect(this, [this] { _has_choice = true; });
    events.die_queue_changed.connect(this, [this](const Ids& queue) {
        // An empty queue is skipped, so that the choice is still remembered after the queue has
        // run out. The next throw clears it.
        if (!queue.empty())
            _queued_dice = queue;
    });
    events.dice_pool_changed.connect(this, [this](int, const DicePool& pool) {
        // A pool that goes from three dice to one gives 2. The note about merged dice reads this
        // when the move is played, so the pool's change has to be announced before the move.
        _spent = _pool.size() - pool.size();
        _pool = pool;
    });
    events.move_played.connect(
        this, [this](const Pawn& pawn, int, const MoveResult& result) { _on_move_played(pawn, result); });
    events.turn_ended.connect(this, &TurnNote::_tell_unplayed_dice);
    events.turn_state_changed.connect(this, [this](TurnState, TurnState state) {
        if (state != TurnState::WAITING_FOR_VALIDATION)
            return;
        const auto& turns = service<TurnManager>();
        if (!turns.has_moved_since_roll())
            _pool.clear(); // the prompt already says that nothing can be played
        _tell_unplayed_dice(turns.active_player());
    });
}

/// Automatic moves are explained twice in a match. After that, the player knows them.
void TurnNote::_on_move_played(const Pawn& pawn, const MoveResult& result)
{
    constexpr int ENOUGH = 2;
    // The offer is used up by each move, also one from a seat played elsewhere, so this must come
    // before the early return. Without an offer or queued dice, the move counts as automatic.
    const bool was_forced = !std::exchange(_has_choice, false) && _queued_dice.empty();
    if (!service<GameSetup>().is_played_here(pawn.player))
        return;
    const std::string name = PlayerPalette::shared().player_name(pawn.player);
    if (_spent > 1 && !result.gate_break) {
        // The count is compared before it grows, so 0 and 1 let the note through and 2 stops it.
        if (_merge_notes++ < ENOUGH)
            _tell_after_roll(tr("%s joue ses dés ensemble, pour n'en perdre aucun.", name));
    } else if (was_forced && !std::exchange(_has_told_forced, true) && _forced_notes++ < ENOUGH)
        _tell_after_roll(tr("%s n'a qu'un coup possible : il est joué.", name));
}

void TurnNote::_tell_unplayed_dice(int seat)
{
    // Taking the dice out means they are told once: after the note at validation, the end of the
    // turn finds an empty pool, unless a new one was announced in between.
    const DicePool unplayed = std::exchange(_pool, {});
    if (unplayed.empty() || !service<GameSetup>().is_played_here(seat))
        return;
    const std::string name = PlayerPalette::shared().player_name(seat);
    _tell_after_roll(unplayed.size() == 1 ? tr("%s ne peut pas jouer le %d qui reste.", name, unplayed[0].value)
                                          : tr("%s ne peut pas jouer les dés qui restent.", name));
}
