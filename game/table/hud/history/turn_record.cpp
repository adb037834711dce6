/*
 * Turns the record of a turn into the two texts of its history entry, translating each piece
 * before the pieces are joined.
 */
#include "game/table/hud/history/turn_record.h"
#include "engine/base/translation.h"
#include "game/ludo/rules/player_palette.h"

static std::string _joined(const std::vector<std::string>& parts, std::string_view between)
{
    std::string text;
    for (const std::string& part : parts)
        text += (text.empty() ? "" : std::string(between)) + part;
    return text;
}

std::string TurnRecord::header() const
{
    std::vector<std::string> rolls;
    // Each roll needs at least one value. The rolls {6, 6} and {3, 4} become "6 et 6, 3 et 4"
    // before translation.
    for (const DieValues& roll : dice)
        rolls.push_back(roll.size() == 2 ? tr("%d et %d", roll[0], roll[1]) : tr("%d", roll[0]));
    return tr("%s — %s", PlayerPalette::shared().player_name(player_id), _joined(rolls, ", "));
}

std::string TurnRecord::detail() const
{
    // Two dice add up to 12 only as a double six; a roll of one die never counts as one.
    const auto is_double_six = [](const DieValues& roll) { return roll.size() == 2 && roll[0] + roll[1] == 12; };
    // A bust replaces the whole list, even if pawns had moved before it.
    if (busted)
        return tr(std::ranges::all_of(dice, is_double_six) ? "Bust (trois doubles-six)" : "Bust (trois six)");
    if (moves.empty())
        return tr("Aucun coup possible");
    std::vector<std::string> lines;
    for (const Move& move : moves)
        lines.push_back(move.victim_id < 0 ? tr("Pion #%d avance de %d", move.pawn_id, move.value)
                                           : tr("Pion #%d capture le pion #%d", move.pawn_id, move.victim_id));
    return _joined(lines, "\n");
}
