#include "game/table/runner/hud/runner_words.h"
#include "engine/base/translation.h"

std::string place_text(int place)
{
    return tr(place == 1 ? "1er" : fmt::format("{}e", place));
}

std::string block_text(std::string_view reason, int value)
{
    if (reason == "used")
        return tr("Ce dé est déjà joué");
    if (reason == "needs_six")
        return tr("Il faut un 6 pour sortir un pion");
    if (reason == "overshoot")
        return tr("%d est trop grand : il faut tomber pile au centre", value);
    if (reason == "barrier")
        return tr("Ta propre barrière bloque ce %d", value);
    return tr("Aucun pion ne peut jouer ce %d", value);
}

std::string refusal_text(std::string_view reason)
{
    if (reason == "runner_too_late" || reason == "runner_bad_cycle" || reason == "runner_closed")
        return tr("Trop tard : le temps est écoulé");
    if (reason == "runner_die_used" || reason == "runner_duplicate")
        return tr("Ce dé est déjà joué");
    if (reason == "runner_illegal")
        return tr("Ce coup n'est plus possible");
    if (reason == "runner_cell_taken")
        return tr("Case déjà prise : pas de mine ici");
    return tr("Coup refusé");
}

static std::string _open_cycle_text(const RunnerController& race, const RunnerChoice& choice)
{
    const auto moves = race.legal_moves_for(choice.die() >= 0 ? choice.die() : RunnerController::ALL_DICE);
    if (choice.die() >= 0) {
        const bool is_one = std::ranges::all_of(moves, [&](const RunnerMove& m) { return m.pawn == moves[0].pawn; });
        return tr(is_one ? "Touche le pion ou sa case d'arrivée" : "Touche un pion qui brille");
    }
    return tr(
        choice.pawn() >= 0 ? "Glisse-le sur une case allumée" : "Glisse un pion · ou un dé sur le plateau pour miner");
}

std::string status_text(const RunnerController& race, const RunnerChoice& choice, bool carries_mine, bool is_urgent)
{
    const int seat = race.local_seat;
    const Seats& arrived = race.session.finish_order;
    if (race.is_over() || race.phase() == RunnerSession::PHASE_OVER)
        return tr("Course terminée !");
    if (race.spectating || seat < 0)
        return tr("Tu regardes la course");
    if (arrived.contains(seat))
        return tr("Arrivé %s ! Les autres finissent",
            place_text(int(std::ranges::find(arrived, seat) - arrived.begin()) + 1));
    if (race.phase() == RunnerSession::PHASE_WAITING || race.remaining_ms() <= 0)
        return tr(race.session.cycle > 0 ? "Prochains dés…" : "Prêt ? Les dés arrivent…");
    if (carries_mine)
        return tr("Lâche le dé sur une case pour y poser une mine");
    const DieValues dice = race.dice();
    int free = 0;
    while (free < dice.size() && race.is_die_used(free))
        free++;
    if (free == dice.size())
        return tr("Prochains dés…");
    if (race.legal_moves_for().empty())
        return tr(race.can_place_mine(free) ? "Aucun pion ne bouge · glisse un dé sur le plateau : mine !"
                                            : "Aucun coup possible · attends les prochains dés");
    return (is_urgent ? tr("Vite ! ") : "") + _open_cycle_text(race, choice);
}

std::string values_text(const DieValues& values)
{
    std::string text;
    for (int i = 0; i < values.size(); i++) {
        const bool is_last = i > 0 && i == values.size() - 1;
        text += (i == 0 ? "" : is_last ? tr(" ou ") : ", ") + std::to_string(values[i]);
    }
    return text;
}

std::string bonus_text(BonusType type, int dice_per_cycle)
{
    if (type == BONUS_EXTRA_DIE)
        return tr("Dé en plus ! %d dés au prochain cycle", dice_per_cycle + 1);
    return tr(type == BONUS_TURBO ? "Turbo ! +3 cases" : "Bouclier ! La prochaine mine ou vague ne te fera rien");
}

std::string bonus_name(BonusType type)
{
    return tr(type == BONUS_TURBO ? "Turbo +3" : type == BONUS_EXTRA_DIE ? "Dé en plus" : "Bouclier");
}
