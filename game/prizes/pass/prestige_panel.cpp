/*
 * Shows how far the player is into the coin steps after the last tier, taking all its figures from
 * one snapshot of the manager's state. It stays hidden until the steps are enabled and the last
 * tier is reached. Pressing the button just emits a signal and changes nothing here, so the owner
 * has to call refresh to show a new state.
 */
#include "game/prizes/pass/prestige_panel.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/kit/progress_track.h"
#include "game/prizes/season/battle_pass_manager.h"

PrestigePanel::PrestigePanel()
    : PanelBox("Surface2"),
      _column(add<Margin>(Sides::both(16, 12)).add<Column>(8)),
      _title(_column.add<Label>("", "BodyM")),
      _track(_column.add<ProgressTrack>()),
      _caption(_column.add<Label>("", "Caption")),
      _claim(_column.add<Button>("", "CtaSecondary"))
{
    _title.set_translated(false);
    _caption.set_translated(false);
    _caption.set_wrap(true);
    _track.set_thick(true);
    _claim.set_cut(true);
    _claim.pressed.connect(this, [this] { claim_requested.emit(); });
}

void PrestigePanel::refresh(bool is_busy)
{
    const auto state = service<BattlePassManager>().get_prestige_state();
    set_visible(state.enabled && state.unlocked);
    if (!is_visible())
        return;
    _title.set_text(tr("PRESTIGE %d", state.level));
    _caption.set_text(tr("Encore %d XP pour le lot suivant (+%d pièces)", state.xp_to_next, state.coins_per_step));
    // The second argument is false on the first refresh that gets this far and true afterwards.
    // Refreshes that end with a hidden panel don't count.
    _track.set_ratio(state.next_ratio, std::exchange(_is_shown, true));
    _claim.set_visible(state.claimable > 0);
    _claim.set_disabled(is_busy);
    // With 3 steps at 50 coins each, the button offers 3 lots and 150 coins.
    _claim.set_text(tr("RÉCUPÉRER %s · +%d PIÈCES",
        state.claimable == 1 ? tr("LE LOT") : tr("%d LOTS", state.claimable), state.claimable * state.coins_per_step));
}
