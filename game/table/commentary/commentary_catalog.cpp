/*
 * Holds the fixed table of situations and finds entries in it by id. The entries for dice are
 * generated and the others are written out, and both end up in one vector that is built at the
 * first use. That vector is never changed afterwards, so the pointers from the lookup stay valid
 * and the voice can keep them in its queue.
 */
#include "game/table/commentary/commentary_catalog.h"

using Situation = CommentaryCatalog::Situation;

static std::vector<Situation> _all()
{
    // Gives 5 pairs with a six and 15 without. The higher die comes first, so 3 and 5 are found as
    // "des_53" and there is no "des_35".
    std::vector<Situation> all;
    // All pairs of dice except double six, which has situations of its own. Dice are rolled all the time, so most rolls
    // get no comment.
    for (int high = 6; high > 0; high--)
        for (int low = std::min(high, 5); low > 0; low--)
            all.push_back({fmt::format("des_{}{}", high, low), high == 6 ? 2 : 1, 2, 0, 300'000, 0.2});
    // The values follow the order of the fields in Situation, and omitted ones keep their
    // defaults. For example, "tour" has no neutral lines and 2 for each seat, so 0 + 4 * 2 = 8
    // sound files.
    const Situation others[] = {
        {"debut", 3, 5},
        {"tour", 1, 0, 2, 30'000},
        {"de_double_six", 5, 4},
        {"de_double_six_deuxieme", 5, 3},
        {"de_triple_double_six", 5, 3},
        {"de_aucun_coup", 2, 4, 0, 8'000},
        {"de_attente_six", 3, 4, 0, 15'000},
        {"de_enfin_six", 4, 3},
        {"sortie", 2, 5, 0, 5'000},
        {"sortie_deux", 3, 2},
        {"porte_detruite", 5, 3},
        {"liberation", 3, 3},
        {"capture", 4, 8},
        {"dommage", 4, 6},
        {"capture_revanche", 5, 3},
        {"capture_repetee", 5, 3},
        {"capture_avant_arrivee", 5, 3},
        {"capture_double", 5, 2},
        {"bravo", 2, 8, 0, 0, 0.8},
        {"danger", 2, 3, 0, 25'000, 0.6},
        {"fuite", 2, 3, 0, 25'000, 0.6},
        {"couloir", 2, 3},
        {"barriere", 2, 3, 0, 15'000, 0.8},
        {"barriere_bloque", 2, 2, 0, 15'000},
        {"compte_exact_rate", 1, 2, 0, 20'000},
        {"arrivee", 4, 4},
        {"arrivee_2", 4, 2},
        {"arrivee_3", 4, 2},
        {"duel_final", 5, 2},
        {"otages_liberes", 4, 2},
        {"leader", 3, 0, 2, 60'000},
        {"chrono", 3, 3, 0, 20'000},
        {"penalite", 3, 2},
        {"victoire", 5, 3, 2},
        {"place_2", 3, 1},
        {"place_3", 3, 1},
        {"fin", 3, 3},
        {"cri", 1, 6, 0, 12'000, 0.5},
    };
    all.insert(all.end(), std::begin(others), std::end(others));
    return all;
}

std::span<const Situation> CommentaryCatalog::situations()
{
    static const std::vector<Situation> ALL = _all();
    return ALL;
}

const Situation* CommentaryCatalog::find(std::string_view id)
{
    const auto all = situations();
    const auto found = std::ranges::find(all, id, &Situation::id);
    return found == all.end() ? nullptr : &*found;
}

std::string Situation::line_id(int number, int seat) const
{
    static constexpr std::string_view COLORS[] = {"_bleu", "_vert", "_rouge", "_jaune"};
    return fmt::format("{}{}_{:02}", id, seat < 0 ? "" : COLORS[seat], number);
}
