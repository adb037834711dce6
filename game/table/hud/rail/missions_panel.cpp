/*
 * Keeps one line per unclaimed mission and updates the lines in place, so that progress can be
 * animated. Each change of the missions, or of the panel's visibility, runs _refresh(), which
 * filters and sorts the missions, drops lines whose mission is gone, then reuses or adds lines in
 * the sorted order. The map from mission id to line carries the state between two refreshes.
 */
#include "game/table/hud/rail/missions_panel.h"
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/progress_track.h"

using Mission = MatchMissions::Mission;

static double _share_done(const Mission& mission)
{
    // A target of 0 counts as 1, which avoids a division by zero.
    return double(mission.progress) / std::max(mission.target_count, 1);
}

// `_progress` finds its row through the parent of `_name`, so `_name` must stay declared before
// it.
MissionLine::MissionLine()
    : Column(4),
      _name(add<Row>().add<Label>("", "BodyS")),
      _progress(static_cast<Row*>(_name.parent())->add<Label>("", "Caption")),
      _where(add<Label>("", "Caption")),
      _track(add<ProgressTrack>())
{
    _name.set_wrap(true);
    _name.set_horizontal(Align::FILL, 1);
    _progress.set_vertical(Align::CENTER);
    // This text arrives in the player's language already, unlike the mission's name, which is in
    // French.
    _where.set_translated(false);
}

void MissionLine::show_mission(const Mission& mission, bool animate)
{
    _name.set_text(mission.display_name);
    _progress.set_text(filled("%d / %d", mission.progress, mission.target_count));
    set_optional_text(_where, mission.where);
    _track.set_ratio(_share_done(mission), animate);
}

// ---------------------------------------------------------------------------------------------------------------------

MissionsPanel::MissionsPanel()
    : SidePanel("Missions"),
      _list(add_part<Column>(scroll().add<Margin>(Sides{0, 0, 8, 0}), "MissionList", 12.f)),
      _empty(add_part<Label>(column(), "EmptyLabel", "Toutes tes missions sont faites.", "BodyS"))
{
    _empty.set_wrap(true);
}

void MissionsPanel::ready()
{
    auto* missions = find_service<MatchMissions>();
    // Returning before anything is connected keeps _refresh() from running without the service it
    // requires.
    if (!missions)
        return;
    missions->missions_updated.connect(this, &MissionsPanel::_refresh);
    shown_changed.connect(this, &MissionsPanel::_refresh);
    _refresh();
}

void MissionsPanel::_refresh()
{
    auto missions = service<MatchMissions>().active_missions();
    std::erase_if(missions, std::mem_fn(&Mission::claimed));
    // Negating the share puts 4 of 5 (-0.8) before 1 of 5 (-0.2). The id settles ties, so equal
    // missions don't swap places between refreshes.
    std::ranges::sort(missions, {},
        [](const Mission& mission) { return std::tuple(mission.period, -_share_done(mission), mission.id); });
    std::erase_if(_lines, [&](const auto& entry) {
        const bool is_gone = std::ranges::find(missions, entry.first, &Mission::id) == missions.end();
        if (is_gone && entry.second)
            entry.second->queue_free();
        return is_gone;
    });
    for (int i = 0; i < int(missions.size()); i++) {
        // An unknown id creates an empty entry here, which the new line then fills. A new line
        // shows its progress at once; a known one moves there from its old value.
        auto& line = _lines[missions[std::size_t(i)].id];
        const bool is_known = bool(line);
        if (!is_known)
            line = _list.add<MissionLine>();
        line->show_mission(missions[std::size_t(i)], is_known);
        _list.move_child(*line, i);
    }
    _empty.set_visible(missions.empty());
    scroll().set_visible(!missions.empty());
}
