/*
 * Chooses the prompt first by who plays the seat and then by the state that the board shows. A
 * computer's seat gets one fixed text, onlookers get a description, and the person playing gets an
 * instruction.
 */
#include "game/table/hud/turn/turn_prompt.h"
#include "engine/scene/tree.h"

/// Returns the state that the board shows. The match itself is ahead while a roll is still being shown.
static TurnState _shown_state(const TurnManager& turns)
{
    // The end of the game counts at once, even if a roll is still being presented.
    if (turns.state() == TurnState::GAME_OVER || !turns.is_presenting())
        return turns.state();
    return turns.is_presenting_motion() ? TurnState::MOVING : TurnState::ROLLING;
}

/// Describes what another device's player does.
static std::string_view _for_onlooker(TurnState state)
{
    switch (state) {
    case TurnState::ROLLING:
        return "Lancer en cours…";
    case TurnState::WAITING_FOR_ROLL:
        return "En attente du lancer";
    case TurnState::WAITING_FOR_REROLL:
        return "Double six !";
    case TurnState::WAITING_FOR_SELECTION:
        return "Choisit son coup";
    default:
        return "";
    }
}

static std::string_view _for_choice(const TurnManager& turns)
{
    // A single die in the pool is only worth pointing out if the rules use more than one; with one
    // die, it is the normal case.
    const bool is_last_die = turns.dice_pool().size() == 1;
    if (turns.get_active_pawn_id() >= 0)
        return is_last_die ? "Touche sa case d'arrivée" : "Choisis la valeur à appliquer";
    return is_last_die && turns.rules().dice_count != DiceCount::ONE ? "Il reste un dé à jouer : choisis un pion"
                                                                     : "Choisis un pion à déplacer";
}

// The texts are string literals, so the returned view stays valid after the call.
std::string_view turn_prompt(const TurnManager& turns, int seat)
{
    const auto& setup = service<GameSetup>();
    const TurnState state = _shown_state(turns);
    // This comes before the check for onlookers, so they read it too. A finished game falls
    // through to the empty text.
    if (setup.is_ai(seat) && state != TurnState::GAME_OVER)
        return "L'IA réfléchit…";
    if (setup.spectating || setup.is_remote(seat))
        return _for_onlooker(state);
    switch (state) {
    case TurnState::ROLLING:
        return "Lancer en cours…";
    case TurnState::WAITING_FOR_ROLL:
        // Dice already thrown in this turn mean that the same player rolls again, rather than
        // starting a turn.
        if (!turns.turn_dice().empty())
            return "Relance pour continuer";
        return turns.rules().dice_count == DiceCount::ONE ? "Lance le dé" : "Lance les dés";
    case TurnState::WAITING_FOR_REROLL:
        return turns.rules().reroll_rule == RerollRule::ON_SIX ? "Six ! Relance encore" : "Double six ! Relance encore";
    case TurnState::WAITING_FOR_SELECTION:
        return _for_choice(turns);
    case TurnState::WAITING_FOR_VALIDATION:
        return turns.has_moved_since_roll() ? "Tout est joué : valide ton tour"
                                            : "Aucun coup possible : valide pour passer";
    default:
        return "";
    }
}
