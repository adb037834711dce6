/*
 * Holds the French texts for the items and turns the reason codes of the rules into sentences.
 * words_for() finds an item's entry by its id, and subtitle_of() builds on it with the category's
 * text as a fallback. reason_text() is independent of both and searches its own table. Only
 * reason_text() passes what it finds through tr(); the other two return the French text as it is
 * stored, so translating it is up to the caller.
 */
#include "game/table/arsenal/hud/item_words.h"
#include "engine/base/translation.h"

// Used for ids without an entry. Its confirm text is still "OK", the default in ItemWords, while
// the other texts are empty.
static constexpr ItemWords NO_WORDS;
/// In the order of ItemId, from the first item on.
static constexpr ItemWords WORDS[] = {
    {.guidance = "Pose ta mine sur une case libre",
        .confirm = "Poser",
        .tap = "Touche une case libre\nCase à cible : un adversaire peut s'y arrêter",
        .drag = "Lâche la mine sur une case libre\nCase à cible : un adversaire peut s'y arrêter",
        .tap_ready = "Touche « Poser » pour valider",
        .drag_ready = "Lâche ici pour poser ta mine",
        .tip = "glisse-la sur une case",
        .fine_print = "Toi seul la vois : les autres apprennent seulement qu'une mine est posée."},
    {.guidance = "Double tes dés avec le Turbo",
        .confirm = "Doubler",
        .tap = "Lâche le Turbo sur tes dés",
        .drag = "Lâche le Turbo sur tes dés",
        .tip = "glisse-le sur tes dés"},
    {.guidance = "Choisis le pion qui reculera",
        .confirm = "Inverser",
        .tap = "Touche un de tes pions de l'anneau",
        .drag = "Lâche sur un de tes pions de l'anneau",
        .tip = "glisse-le sur un de tes pions de l'anneau",
        .fine_print = "L'aperçu montre où il arrive avec chaque dé avant que tu lâches."},
    {.guidance = "Choisis le pion à protéger",
        .confirm = "Protéger",
        .tap = "Touche un de tes pions",
        .drag = "Lâche le bouclier sur un de tes pions",
        .tap_ready = "Protégé d'une mine jusqu'à ton prochain tour",
        .drag_ready = "Protégé d'une mine jusqu'à ton prochain tour",
        .tip = "glisse-le sur un de tes pions",
        .fine_print = "La mine explose quand même, ton pion survit."},
    {.guidance = "Pose ton Ressort sur une case libre",
        .confirm = "Poser",
        .tap = "Touche une case libre",
        .drag = "Lâche-le sur une case libre",
        .tap_ready = "Touche « Poser » pour valider",
        .drag_ready = "Un adversaire qui s'arrête ici recule de 3",
        .subtitle = "Piège visible",
        .tip = "glisse-le sur une case libre",
        .fine_print = "Visible de tous. Il disparaît après deux cycles s'il ne sert pas."},
    {.guidance = "Pose ton Tremplin sur une case libre",
        .confirm = "Poser",
        .tap = "Touche une case libre",
        .drag = "Lâche-le sur une case libre",
        .tap_ready = "Touche « Poser » pour valider",
        .drag_ready = "Le premier pion qui s'arrête ici avance de 3",
        .subtitle = "Utilitaire · pour tous",
        .tip = "glisse-le sur une case libre",
        .fine_print = "Visible de tous. Attention : il sert aussi tes adversaires."},
    {.guidance = "Choisis la case du premier portail",
        .confirm = "Poser",
        .tap = "Touche la case du premier portail",
        .drag = "Lâche sur la case du premier portail",
        .tap_ready = "Touche « Poser » pour relier les deux portails",
        .drag_ready = "Lâche ici : premier portail",
        .subtitle = "Utilitaire · pour tous",
        .tip = "glisse-les sur une case, puis touche la case du second",
        .fine_print = "Deux touchers : la case du premier portail, puis celle du second."},
    {.guidance = "Pose ton piège de glace sur une case libre",
        .confirm = "Poser",
        .tap = "Touche une case libre",
        .drag = "Lâche-le sur une case libre",
        .tap_ready = "Touche « Poser » pour valider",
        .drag_ready = "Un adversaire qui s'arrête ici est gelé",
        .subtitle = "Piège visible",
        .tip = "glisse-le sur une case libre",
        .fine_print = "Visible de tous. Un pion protégé par un Bouclier n'est pas gelé."},
    {.guidance = "Choisis le pion adverse à geler",
        .confirm = "Geler",
        .tap = "Touche un pion adverse proche",
        .drag = "Lâche le Gel sur un pion adverse proche",
        .tap_ready = "Ce pion ne bougera pas à son prochain tour",
        .drag_ready = "Ce pion ne bougera pas à son prochain tour",
        .subtitle = "Attaque",
        .tip = "glisse-le sur un pion adverse proche",
        .fine_print = "Un Bouclier absorbe le Gel. Ton pion doit être sur l'anneau."},
};
// ITEM_NAMES has one entry more than WORDS because id 0 has no texts. A name added without its
// words stops the build here, but two entries in the wrong order would go unnoticed and show the
// texts of another item.
static_assert(std::size(WORDS) + 1 == ITEM_NAMES.size());

const ItemWords& words_for(ItemId item)
{
    // Id 1 gives index 0, the first entry. Id 0 wraps around to the largest size_t, so the single
    // comparison below rejects it along with ids past the end of the table.
    const std::size_t index = std::size_t(item) - 1;
    return index < std::size(WORDS) ? WORDS[index] : NO_WORDS;
}

std::string_view subtitle_of(const ItemDefinition& item)
{
    // The category's number is the index, so the order here must follow that enum, and a new
    // category needs its text in the same place.
    static constexpr std::string_view CATEGORY_TEXT[] = {"Piège · offensif", "Mobilité", "Défense", "Utilitaire"};
    const std::string_view own = words_for(item.id).subtitle;
    // An item's own subtitle wins. The Turbo's entry has none, for example, so it shows the text
    // of its category.
    return own.empty() ? CATEGORY_TEXT[std::size_t(item.category)] : own;
}

std::string reason_text(const std::string& reason)
{
    // Keys are matched as they stand or with "item_" in front, so "item_empty_slot" finds
    // "empty_slot". The key "item_already_used" starts that way itself, which is why the prefix
    // can't simply be cut off before the search. The limits in the sentences, such as 2 objects, 6
    // cells or 13 cells, are plain text and don't follow a change of the rules. The sentence about
    // the portal distance also stands in ItemTargeting::_why_not(), so change both together.
    static constexpr std::pair<std::string_view, std::string_view> REASONS[] = {
        {"not_your_turn", "Ce n'est pas ton tour."},
        {"item_already_used", "Un seul objet par tour."},
        {"empty_slot", "Emplacement vide."},
        {"wrong_phase", "Pas maintenant : attends la fin du coup."},
        {"choice_pending", "Termine d'abord ton choix d'objet."},
        {"mine_already_active", "Tu as déjà une mine active."},
        {"no_valid_target", "Aucune cible possible pour l'instant."},
        {"turbo_needs_dice", "Lance d'abord les dés."},
        {"turbo_already_active", "Le Turbo est déjà actif."},
        {"invalid_cell", "Cette case n'est pas valide."},
        {"invalid_pawn", "Ce pion n'est pas valide."},
        {"no_freestyle", "Pas de variante Freestyle."},
        {"no_fresh_mine", "Cette mine ne se déplace plus : elle a été posée à un tour précédent."},
        {"device_limit", "Déjà 2 objets posés : attends qu'un disparaisse."},
        {"pawn_frozen", "Ce pion est gelé : il ne bouge pas ce tour."},
        {"no_attacker_on_ring", "Il te faut un pion sur l'anneau, à 6 cases au plus de ta cible."},
        {"portal_gap_too_large", "Trop loin : 13 cases au plus entre les deux portails."},
        {"no_portal_pending", "Aucun portail à traverser."},
    };
    // Reasons of the server start with "item_".
    const auto* found = std::ranges::find_if(REASONS,
        [&](const auto& entry) { return reason == entry.first || reason == "item_" + std::string(entry.first); });
    // Only a text from the table is translated. The raw code is the fallback, so an unlisted
    // reason still shows something.
    return found == std::end(REASONS) ? reason : tr(found->second);
}
