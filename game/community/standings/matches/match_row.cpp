/*
 * Turns an entry of the match history into a row with its mode, opponents, time and result. A
 * press emits the match's id, and open leads from such an id to the details screen.
 */
#include "game/community/standings/matches/match_row.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "game/community/standings/match_history_manager.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"

// Joins the names that aren't empty with " · ". If there are none, it gives the number of
// opponents instead: 3 for 4 players. With one player or fewer, the text stays empty.
static std::string _opponents(const MatchHistoryEntry& entry)
{
    std::string names;
    for (const std::string& name : entry.opponent_names)
        if (!name.empty())
            names += (names.empty() ? "" : " · ") + name;
    if (!names.empty() || entry.player_count <= 1)
        return names;
    return tr("%d adversaire(s)", entry.player_count - 1);
}

MatchRow::MatchRow(const MatchHistoryEntry& entry)
    : ListRow(MatchHistoryManager::mode_label(entry.game_mode), _opponents(entry),
          service<MatchHistoryManager>().format_when(entry.ended_at_ms))
{
    auto& opponents = *find<Label>("SubtitleLabel");
    // Names are shown as they are, and the text with the number has already been through tr.
    opponents.set_translated(false);
    opponents.set_most_lines(1);
    set_icon_name(std::string(MatchHistoryManager::result_icon(entry.result)));
    set_rail(MatchHistoryManager::result_color(entry.result));
    pressed.connect(this, [this, id = entry.match_id] { match_pressed.emit(id); });
}

void MatchRow::open(const std::string& match_id)
{
    // Must be set before the push, because the scene takes the id from there.
    MatchDetailsDoor::pending_match_id = match_id;
    service<NavStack>().push(std::string(MatchDetailsDoor::SCENE));
}
