/*
 * Builds one tier's column in two stages: the constructor only reserves the width, and furnish()
 * adds the heading and the two tiles. refresh() sets what depends on the player, and furnish()
 * ends with it so that new tiles start in the right state. Requests from the tiles come out as the
 * cell's own signals with the reward's place attached; the cell itself changes nothing in the
 * pass.
 */
#include "game/prizes/pass/pass_tier_cell.h"
#include "engine/base/amount.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/theme/ink.h"
#include "game/interface/theme/tokens.h"

static constexpr float HEAD = 36, GAP = 8;

// Keeps a reference, so the definition must outlive the cell. refresh() also compares its address
// with the pass's next tier, which a copy would never match.
PassTierCell::PassTierCell(const PassTierDefinition& tier) : Column(GAP), _tier(tier)
{
    set_minimum_size({tier.is_milestone ? MILESTONE_WIDTH : BASE_WIDTH, 0});
}

static Label& _centered(Node& parent, const char* variation)
{
    auto& label = parent.add<Label>("", variation);
    label.set_text_align(HorizontalAlign::CENTER);
    label.set_translated(false);
    return label;
}

// Call it once, as each call adds another heading and pair of tiles.
void PassTierCell::furnish()
{
    auto& head = add<Column>(0);
    head.set_minimum_size({0, HEAD});
    _title = &_centered(head, "BodyM");
    _title->set_text(tr("PALIER %d", _tier.tier_index));
    _hint = &_centered(head, "Caption");
    _hint->override_theme("text_size", 11.f);
    for (const bool premium : {false, true}) {
        const PassRewardPlace place{_tier.tier_index, premium};
        auto& tile = add<RewardTile>(_tier.reward(premium));
        tile.pressed.connect(this, [this, place] { claim_pressed.emit(place); });
        tile.preview_requested.connect(this, [this, place] { preview_requested.emit(place); });
        tile.wishlist_toggle_requested.connect(this, [this, place] { wishlist_toggled.emit(place); });
        _tiles[premium] = &tile;
    }
    if (_tier.is_milestone) {
        auto& ribbon = add<PanelBox>();
        StyleBox cloth = StyleBox::flat(ink::GOLD, 999);
        cloth.margin = {10, 1, 10, 2};
        ribbon.override_theme("panel", cloth);
        // Lets presses through to the tile underneath.
        ribbon.set_pointer_mode(PointerMode::IGNORE);
        ribbon.set_floating(true);
        ribbon.set_grow(Grow::BOTH, Grow::BOTH);
        // Puts the ribbon on the top edge of the free tile, 36 + 8 = 44 below the top of the cell.
        ribbon.place(anchors::TOP, {0, HEAD + GAP, 0, HEAD + GAP});
        auto& word = ribbon.add<Label>("PALIER PHARE", "Caption");
        word.override_theme("text_size", 11.f);
        word.override_theme("text", Font{.bold = true});
        word.override_theme("text", ink::DARK);
    }
    refresh();
}

void PassTierCell::refresh()
{
    // Lets the owner refresh cells without asking which are furnished: before that, the labels and
    // tiles are still null.
    if (!is_furnished())
        return;
    const auto& pass = service<BattlePassManager>();
    const bool is_here = pass.get_current_tier_index() == _tier.tier_index, is_next = pass.get_next_tier() == &_tier;
    for (Label* label : {_title, _hint})
        label->override_theme("text", is_here ? Tokens::color("accent_primary") : Color());
    _hint->set_text(is_here ? tr("VOUS ÊTES ICI")
            : is_next       ? tr("SUIVANT · encore %d XP", amount_text(_tier.xp_required - pass.get_current_xp()))
                            : "");
    for (const bool premium : {false, true}) {
        const PassRewardPlace place{_tier.tier_index, premium};
        const bool is_claimed = pass.is_claimed(place), is_claimable = pass.is_claimable(place);
        // A wish makes sense only while the reward can't be had yet, so the other two states pass
        // nullopt instead of a yes or no.
        const bool can_be_wished = !is_claimed && !is_claimable;
        tile(premium).setup(is_claimed ? RewardTile::CLAIMED
                : is_claimable         ? RewardTile::CLAIMABLE
                                       : RewardTile::LOCKED,
            premium && !pass.is_premium_unlocked(),
            can_be_wished ? RewardTile::Wish(pass.is_wishlisted(place)) : std::nullopt);
    }
}
