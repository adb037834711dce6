/*
 * Keeps the table of tutorial tips and picks the wording that fits the rules of a match. A lookup
 * by id yields a pointer into a constant table, so callers may keep it as long as the program
 * runs. Texts that would be wrong under certain rules have replacements in a second table, which
 * is searched from the top; if nothing there applies, the default body stays. The two tables are
 * linked by their id strings alone, so these must match exactly.
 */
#include "game/table/tutorial/concept.h"
#include "game/ludo/rules/rules_summary.h"
#include <algorithm>

// The ids are unique. They also serve as keys in the tutorial file and as literals in the code
// that shows the tips, so a renamed tip would lose its stored dismissal.
static constexpr Concept CONCEPTS[] = {
    {"barrier_block", "Une barrière te bloque !", "shield", "barriere_bloque",
        "2 pions de la même couleur sur une case forment une barrière (une « porte ») : personne ne peut la traverser, "
        "pas même toi, et on ne peut pas s'arrêter sur une barrière adverse. Essaie un autre pion ou un autre dé."},
    {"needs_six_exit", "Il te faut un 6 !", "lock", "sortir",
        "Tes pions restent à la Maison tant que tu n'as pas fait un 6. Continue à lancer les dés : au premier 6, tu "
        "pourras faire sortir un pion sur le plateau."},
    {"needs_six_escape", "Un 6 pour t'évader !", "unlock", "liberer",
        "Ce pion a été capturé : il attend dans la zone de capture. Il te faut un 6 pour le libérer et le renvoyer à "
        "ta Maison, prêt à repartir."},
    {"barrier_formed_tip", "Toi aussi, une barrière !", "shield", "former",
        "En regroupant 2 de tes pions sur la même case, tu viens de former une barrière : aucun adversaire ne peut la "
        "traverser ni s'y arrêter. Attention, tes autres pions ne peuvent pas la traverser non plus !"},
    {"capture_tip", "Capture !", "swords", "capture_simple",
        "Un pion adverse seul sur la case où tu t'arrêtes est capturé : il devient ton prisonnier, dans ta zone de "
        "capture. Il lui faudra un 6 pour rentrer à sa Maison. Ton pion, lui, ne bouge plus jusqu'à la fin du tour."},
    {"home_lane_tip", "Dernière ligne droite !", "home", "entrer_couloir",
        "Ton pion entre dans son couloir final : plus aucun adversaire ne peut le toucher ici. Il doit atteindre le "
        "centre avec le compte exact."},
    {"guided_v1_welcome", "Bienvenue dans Tamo Ludo !", "wave", "",
        "On va apprendre à jouer ensemble. Lance les dés pour commencer."},
    {"guided_v1_select_pawn", "Tu as obtenu un 6 !", "target", "",
        "Sélectionne un pion pour le faire sortir de ta Maison."},
    {"guided_v1_select_pawn_multi", "Tu as obtenu un 6 !", "target", "",
        "Plusieurs pions peuvent sortir : choisis celui que tu veux jouer."},
    {"guided_v1_assign_die", "Bien joué !", "check_circle", "", "Assigne ton dé à ce pion pour le faire avancer."},
    {"guided_v3_second_die", "Il te reste un dé.", "target", "",
        "Essaie de l'utiliser aussi, sur ce pion ou sur un autre."},
    {"guided_v3_second_die_multi", "Il te reste un dé.", "target", "",
        "Plusieurs pions sont jouables : choisis lequel avancer."},
    {"guided_hint_select_pawn", "Petit conseil", "lightbulb", "",
        "Sélectionne le pion mis en évidence pour continuer."},
    {"guided_hint_assign_die", "Petit conseil", "lightbulb", "", "Assigne un dé au pion actif pour le faire avancer."},
};

static bool _has_one_die(const MatchRules& rules)
{
    return rules.dice_count == DiceCount::ONE;
}

// The default capture_tip speaks of a prisoner in the capture zone, which doesn't fit if captured
// pawns go straight back.
static bool _sends_captured_home(const MatchRules& rules)
{
    return rules.capture_destination == CaptureDestination::OWN_YARD;
}

namespace {
// Another body for the tip with this id, used while the condition holds. A plain function pointer
// lets the table stay constexpr.
struct Variant {
    std::string_view id;
    bool (*applies)(const MatchRules& rules);
    std::string_view body;
};
}

// The order matters, as the first entry whose id and condition both fit wins. If a match has one
// die and breaks_gates holds too, barrier_block gets the text for one die, which speaks neither of
// another die nor of a double 6.
static constexpr Variant VARIANTS[] = {
    {"barrier_block", _has_one_die,
        "2 pions de la même couleur sur une case forment une barrière (une « porte ») : personne ne peut la traverser, "
        "pas même toi, et on ne peut pas s'arrêter sur une barrière adverse. Essaie un autre pion."},
    {"barrier_block", rules_summary::breaks_gates,
        "2 pions de la même couleur sur une case forment une barrière (une « porte ») : personne ne peut la traverser, "
        "pas même toi, et on ne peut pas s'arrêter sur une barrière adverse. Seul un double 6 brise celle qui bloque "
        "ta case de départ. Essaie un autre pion ou un autre dé."},
    {"needs_six_exit", _has_one_die,
        "Tes pions restent à la Maison tant que tu n'as pas fait un 6. Continue à lancer le dé : au premier 6, tu "
        "pourras faire sortir un pion sur le plateau."},
    {"barrier_formed_tip", rules_summary::breaks_gates,
        "Tes 2 pions forment une barrière : aucun adversaire ne peut la traverser ni s'y arrêter. Seule exception : "
        "devant la Maison d'un adversaire, un double 6 la brise. Attention, tes autres pions ne peuvent pas la "
        "traverser non plus !"},
    {"capture_tip", _sends_captured_home,
        "Un pion adverse seul sur la case où tu t'arrêtes est capturé : il retourne à sa Maison, et il lui faudra un 6 "
        "pour en ressortir. Ton pion, lui, ne bouge plus jusqu'à la fin du tour."},
    {"guided_v1_welcome", _has_one_die, "On va apprendre à jouer ensemble. Lance le dé pour commencer."},
};

std::string_view Concept::body_by(const MatchRules& rules) const
{
    // For example, needs_six_exit has a single entry here, for one die. With more dice, the search
    // reaches the end and the default text about several dice is used.
    const auto variant =
        std::ranges::find_if(VARIANTS, [&](const Variant& other) { return other.id == id && other.applies(rules); });
    return variant == std::end(VARIANTS) ? body : variant->body;
}

std::span<const Concept> Concept::all()
{
    return CONCEPTS;
}

const Concept* Concept::find(std::string_view id)
{
    // Compares whole ids, including case. In a plain array, the iterator is itself a pointer, so
    // it can be returned as it is.
    const auto found = std::ranges::find(CONCEPTS, id, &Concept::id);
    return found == std::end(CONCEPTS) ? nullptr : found;
}
