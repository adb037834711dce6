/*
 * Guesses whether a text is French: first by accented letters anywhere in it, then by comparing
 * whole words with a short list.
 */
#include "tools/gallery/workshop/sweep/french.h"
#include <algorithm>

// Strings rather than characters, because an accented letter takes several bytes in UTF-8.
static constexpr std::string_view LETTERS[] = {"é", "è", "ê", "à", "ù", "ç", "ô", "î", "â", "œ", "É", "È", "À", "Ç"};
static constexpr std::string_view WORDS[] = {"le", "la", "les", "des", "du", "une", "un", "et", "ou", "pour", "avec",
    "sans", "dans", "sur", "tu", "ton", "ta", "tes", "vous", "votre", "vos", "est", "sont", "pas", "plus", "partie",
    "joueur", "joueurs", "pion", "pions", "Aucun", "Aucune", "Rien", "Retour", "Jouer", "Fermer", "Annuler", "Valider",
    "Boutique"};

/// True also for all bytes of accented letters.
static bool _is_of_word(char c)
{
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || (c & 0x80);
}

bool looks_french(std::string_view text)
{
    if (std::ranges::any_of(LETTERS, [&](std::string_view letter) { return text.find(letter) != text.npos; }))
        return true;
    while (!text.empty()) {
        const auto end = std::ranges::find_if_not(text, _is_of_word);
        const std::string_view word = text.substr(0, std::size_t(end - text.begin()));
        // Compares whole words and case, so "pas" matches but "passer" and "Pas" don't.
        if (std::ranges::find(WORDS, word) != std::end(WORDS))
            return true;
        // Skips the word and the byte after it. An empty word still advances by one, so the loop
        // ends.
        text.remove_prefix(std::min(word.size() + 1, text.size()));
    }
    return false;
}
