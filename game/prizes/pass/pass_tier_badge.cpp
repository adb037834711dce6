/*
 * Shows the current tier as a number above a progress bar. Each change of XP makes _refresh() read
 * both values from the pass again, while the screen's layout only decides whether the badge is
 * visible. A press leads to the pass only if its door is open.
 */
#include "game/prizes/pass/pass_tier_badge.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/progress_track.h"
#include "game/prizes/season/battle_pass_manager.h"

PassTierBadge::PassTierBadge()
    : Button("", "RailTileButton"),
      _column(add<Margin>(Sides{12, 8, 12, 10}).add<Column>(5)),
      _tier(_column.add<Label>("", "Numeric")),
      _bar(_column.add<ProgressTrack>())
{
    auto& caption = _column.add<Label>("PALIER", "Caption");
    // _tier and _bar joined the column in the initializer list, so the caption has to move up to
    // come first.
    _column.move_child(caption, 0);
    caption.override_theme("text", Font{.bold = true});
    for (Label* text : {&caption, &_tier})
        text->set_text_align(HorizontalAlign::CENTER);
    _bar.set_minimum_size({64, 0});
    pressed.connect(this, [] {
        if (is_open<BattlePassDoor>())
            service<NavStack>().push(std::string(BattlePassDoor::SCENE));
    });
}

void PassTierBadge::ready()
{
    service<BattlePassManager>().xp_changed.connect(this, &PassTierBadge::_refresh);
    Responsive::bind(this, [this] { set_visible(!Responsive::is_compact()); });
    // The signal reports later changes only, so the first values are read here.
    _refresh();
}

void PassTierBadge::_refresh()
{
    const auto& pass = service<BattlePassManager>();
    _tier.set_text(std::to_string(pass.get_current_tier_index()));
    _bar.set_ratio(pass.get_current_tier_progress_ratio());
}
