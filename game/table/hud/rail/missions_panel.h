#pragma once
#include "engine/ui/containers.h"
#include "game/table/hud/rail/match_missions.h"
#include "game/table/hud/side_panel.h"
#include <map>

class Label;
class ProgressTrack;

/// Shows a mission and its progress.
class MissionLine : public Column {
public:
    MissionLine();
    void show_mission(const MatchMissions::Mission& mission, bool animate);

private:
    Label& _name;
    Label& _progress;
    Label& _where;
    ProgressTrack& _track;
};

/// Lists the missions that a match can advance: daily ones first, and within a period those that are nearly done.
class MissionsPanel : public SidePanel {
public:
    MissionsPanel();

private:
    void ready() override;
    void _refresh();

    Column& _list;
    Label& _empty;
    std::map<std::string, Weak<MissionLine>> _lines; ///< by mission id
};
