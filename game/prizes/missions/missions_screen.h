#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/prizes/missions/grant_claim_strip.h"
#include "game/prizes/missions/mission_row.h"
#include "game/prizes/missions/pass_card.h"
#include "game/table/feedback/feedback_layer.h"

class EconomyBar;

/// What the player earns by playing: the pass, waiting gifts, and missions for a day, a week, a season or any time.
class MissionsScreen : public Control, public MissionsDoor {
public:
    MissionsScreen();

private:
    void ready() override;
    void _choose(int period);
    void _refresh_header();
    void _refresh();
    /// Moves claimed missions to the end; with `animate`, the rows slide there.
    void _sort(bool animate);
    Task<> _claim(std::string id);
    void _celebrate(const MissionDefinition& mission, Vec2 from, int tier_before);

    Panel& _ground = add<Panel>("Surface0");
    Lamp& _lamp = add<Lamp>(Lamp::WARM, 0.5f);
    ScrollView& _scroll = add<ScrollView>();
    Margin& _frame = _scroll.add<Margin>();
    Column& _column = _frame.add<Narrow>(880.f).add<Column>(16);
    PassCard& _pass = _column.add<PassCard>();
    GrantClaimStrip& _grants = _column.add<GrantClaimStrip>();
    SegmentedTabs& _tabs = _column.add<SegmentedTabs>();
    Label& _header = _column.add<Label>("", "Section");
    Column& _list = _column.add<Column>(12);
    EmptyState& _empty = _column.add<EmptyState>("", "", "target");
    TopBar& _bar = add<TopBar>("Récompenses");
    FeedbackLayer& _feedback = add<FeedbackLayer>();

    EconomyBar* _counters() const;

    MissionDefinition::Period _period = MissionDefinition::DAILY;
    std::map<std::string, MissionRow*> _rows;
    std::set<std::string> _held; ///< just claimed: these keep their place for a moment
    Timer _minute;
};
