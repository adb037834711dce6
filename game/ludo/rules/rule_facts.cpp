/*
 * Turns reason codes, place ids and move results into sentences for the player. The texts contain
 * tokens such as {SIX} instead of numbers; format() translates a text first and then fills in the
 * tokens from the board constants and the match rules. A description of a legal move is put
 * together from one sentence for each thing that the move does, while an illegal one is explained
 * by its reason code.
 */
#include "game/ludo/rules/rule_facts.h"
#include "engine/base/translation.h"
#include "game/ludo/rules/player_palette.h"
#include "game/ludo/rules/rules_summary.h"

namespace {

// Both views refer to string literals, which live as long as the program, so the table owns
// nothing.
struct ReasonText {
    std::string_view reason;
    std::string_view text;
};

/// Codes that are not listed, such as "invalid_die", are the fault of the calling code, not of the player.
constexpr ReasonText REASON_TEXTS[] = {
    {"pawn_already_finished", "Ce pion est déjà arrivé : il ne bouge plus."},
    {"needs_six_to_enter", "Il faut un {SIX} pour sortir un pion de la Maison."},
    {"needs_six_to_escape_capture", "Il faut un {SIX} pour libérer un pion capturé."},
    {"start_tile_blocked_by_enemy_barrier",
        "Une barrière adverse bloque la case de départ : impossible de sortir (sauf avec un double {SIX} lancé ce "
        "tour-ci)."},
    {"path_blocked_by_barrier", "Une barrière est sur le chemin : aucun pion ne peut la traverser."},
    {"landing_blocked_enemy_barrier", "Impossible de s'arrêter sur une barrière adverse."},
    {"overshoot_home_center", "Le compte dépasse le centre : il faut tomber pile dessus."},
    {"invalid_combined_distance", "Ces deux dés ne peuvent pas être combinés ainsi."},
    {"pawn_locked_after_capture", "Ce pion vient de capturer : il ne bouge plus jusqu'à la fin du tour."},
    {"reverse_before_start", "Reculé par le Reverseur, un pion ne passe pas sa case de départ."},
    {"pawn_frozen", "Ce pion est gelé : il ne bouge pas ce tour."},
};

std::string with_tokens(std::string text, const MatchRules& rules = TAMO_RULES)
{
    // Most of the work is building and replacing the tokens, so a text without a brace is returned
    // at once.
    if (text.find('{') == std::string::npos)
        return text;
    // The braces are part of what is searched for, so {RING} doesn't match inside {RING_STEPS} and
    // the order of the tokens doesn't matter. A name that tokens() doesn't list stays in the text
    // as written.
    for (const auto& [name, value] : RuleFacts::tokens(rules))
        text = replaced(text, "{" + std::string(name) + "}", std::to_string(value));
    return text;
}

const RuleFacts::Place* find_place(std::string_view id)
{
    const auto found = std::ranges::find(RuleFacts::PLACES, id, &RuleFacts::Place::id);
    // Returning the iterator as a pointer relies on std::array having plain pointers as iterators,
    // as in libstdc++. An unknown id gives nullptr, which callers must check.
    return found == RuleFacts::PLACES.end() ? nullptr : found;
}

std::string capture_text(const MoveResult& result, const std::string& captor)
{
    const Ids victims = result.victims();
    if (victims.size() > 1)
        return tr("La barrière est détruite : %d pions capturés d'un coup !", victims.size());
    // The seat is computed from the pawn's id, which requires ids to be numbered seat by seat.
    // With four pawns per player, id 9 gives 9 / 4 = seat 2. There must be at least one victim, so
    // this is called only for results with a capture.
    const int seat = victims[0] / BoardConfig::PAWNS_PER_PLAYER;
    return tr(
        "Capture ! Le pion %s part dans la zone de capture de %s.", PlayerPalette::shared().player_name(seat), captor);
}

}

// Initialised at compile time, so the table can be read even while other static objects are being
// set up. The ids are the keys for find_place(), so changing one breaks lookups that use the old
// id.
constinit const std::array<RuleFacts::Place, 8> RuleFacts::PLACES{{
    {"maison", "Maison",
        "Le carré de ta couleur, dans ton coin du plateau. Tes {PAWNS} pions y attendent au début de la partie. Il "
        "faut un {SIX} pour en sortir un."},
    {"depart", "Case de départ",
        "La case colorée à la sortie de ta Maison. Un pion qui sort s'y pose. Ce n'est pas une case protégée."},
    {"parcours", "Parcours commun",
        "La boucle de cases blanches partagée par tous les joueurs. Les pions y tournent dans le sens des aiguilles "
        "d'une montre."},
    {"entree", "Entrée du couloir",
        "La case du milieu, tout au bout de ton bras du plateau : la dernière case de ton tour. De là, ton pion quitte "
        "la boucle et monte dans ton couloir final — il ne refait jamais un second tour."},
    {"couloir", "Couloir final",
        "Les {LANE} cases de ta couleur qui mènent au centre. Toi seul y entres : aucun adversaire ne peut t'y "
        "capturer."},
    {"centre", "Centre (arrivée)",
        "La case d'arrivée, au bout de ton couloir. Il faut l'atteindre avec le compte exact."},
    {"sanctuaire", "Sanctuaire",
        "Tes {PAWNS} socles, au milieu du plateau. Chaque pion arrivé au centre y est rangé. Quand les {PAWNS} socles "
        "sont pleins, tu as terminé."},
    {"capture", "Zone de capture",
        "La cage, dans le coin de ta Maison. Les pions adverses que tu captures y restent prisonniers jusqu'à ce que "
        "leur propriétaire fasse un {SIX}."},
}};

std::array<RuleFacts::Token, 12> RuleFacts::tokens(const MatchRules& rules)
{
    using B = BoardConfig;
    // Only DICE depends on the rules passed in; the other values are fixed. MAX_REROLLS is one
    // less than the limit on rolls because the first roll of a turn isn't a reroll: a limit of 3
    // leaves 2. A new token also needs a larger array size in the return type.
    return {{
        {"SIX", B::ENTRY_DICE_VALUE},
        {"BARRIER", B::BARRIER_MIN_PAWNS},
        {"MAX_DOUBLE_SIX", B::MAX_CONSECUTIVE_ROLLS},
        {"MAX_REROLLS", B::MAX_CONSECUTIVE_ROLLS - 1},
        {"PAWNS", B::PAWNS_PER_PLAYER},
        {"PLAYERS", B::PLAYER_COUNT},
        {"RING", B::RING_SIZE},
        {"RING_STEPS", B::HOME_ENTRY_PROGRESS},
        {"LANE", B::HOME_LANE_LENGTH - 1},
        {"TO_FINISH", B::FINISH_PROGRESS},
        {"DICE", int(rules.dice_count)},
        {"MIN_PLAYERS", 2},
    }};
}

std::string RuleFacts::format(std::string_view text, const MatchRules& rules)
{
    // The translation comes first because it is looked up by the text with its tokens still in it.
    // Once numbers were filled in, the text would no longer match.
    return with_tokens(tr(text), rules);
}

std::string RuleFacts::reason_text(std::string_view reason, const MatchRules& rules)
{
    // The listed text mentions the double six as a way out, so rules under which that doesn't
    // break gates get a sentence without it.
    if (reason == "start_tile_blocked_by_enemy_barrier" && !rules_summary::breaks_gates(rules))
        return tr("Une barrière adverse bloque la case de départ : impossible de sortir.");
    const auto found = std::ranges::find(REASON_TEXTS, reason, &ReasonText::reason);
    // A code that isn't in the table still gives the player a general sentence instead of the raw
    // code.
    return format(found == std::end(REASON_TEXTS) ? "Ce coup n'est pas autorisé." : found->text);
}

std::string RuleFacts::place_name(std::string_view place)
{
    const Place* found = find_place(place);
    // An unknown place is shown under the id that was passed in, whereas place_text() returns an
    // empty text for it.
    return format(found ? found->name : place);
}

std::string RuleFacts::place_text(std::string_view place)
{
    const Place* found = find_place(place);
    return found ? format(found->text) : "";
}

std::string RuleFacts::describe_result(const MoveResult& result, const Pawn& mover)
{
    if (!result.legal)
        return reason_text(result.reason);
    // `mover` must be the pawn as it was before the move, because its state is read below as the
    // place it leaves. After apply_move() has changed the pawn, the sentences about leaving the
    // yard or captivity would be lost, so callers need to keep a copy.
    const std::string who = PlayerPalette::shared().player_name(mover.player);
    std::string text;
    // Puts a space before each sentence but the first, so any combination of the events below
    // reads as one text.
    const auto add = [&text](const std::string& sentence) { text += (text.empty() ? "" : " ") + sentence; };

    if (mover.state == PawnState::CAPTURED)
        add(with_tokens(
            tr("Le pion %s est libéré : il retourne dans sa Maison. Il lui faudra encore un {SIX} pour sortir.", who)));
    else if (mover.state == PawnState::MAISON)
        add(tr("Le pion %s sort sur sa case de départ.", who));
    // This is a separate test, not an else: a pawn that leaves its yard and captures on its start
    // cell gets both sentences.
    if (result.capture)
        add(capture_text(result, who));
    if (result.forms_barrier)
        add(tr("Les pions de %s partagent la case : ils forment une barrière.", who));
    // Finishing is tested first, so a move that both enters the lane and reaches the centre
    // mentions only the arrival.
    if (result.finishes)
        add(tr("Arrivé au centre ! Le pion rejoint le sanctuaire."));
    else if (result.enters_home)
        add(tr("Le pion entre dans son couloir final."));
    // A plain step along the board adds no sentence, so it gets this general one instead of an
    // empty text.
    return text.empty() ? tr("Le déplacement est autorisé.") : text;
}
