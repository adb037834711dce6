#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "game/interface/widgets/motion/tween_once.h"
#include "game/shared/goods/pass_tier_definition.h"

class GlyphBox;
class IconLabel;
class IconButton;
class RarityFrame;

/// One reward of a tier. Pressing it claims the reward. If that isn't possible, pressing its picture opens a preview.
class RewardTile : public Button {
public:
    enum State { LOCKED, CLAIMABLE, CLAIMED };
    /// Whether the reward is on the wishlist, or nullopt if it can't be.
    using Wish = std::optional<bool>;

    explicit RewardTile(const PassRewardDefinition& reward);
    /// `is_veiled`: its whole track is locked.
    void setup(State state, bool is_veiled, Wish wishlisted);
    State state() const { return _state; }
    /// While true, the tile can't be pressed.
    void set_claim_in_progress(bool in_progress);
    void celebrate() { _pop.play(); }

    Signal<> preview_requested;
    Signal<> wishlist_toggle_requested;

private:
    void _refresh();
    const char* _glyph() const;

    const PassRewardDefinition& _reward;
    Column& _column;
    RarityFrame& _frame;
    Control& _picture;
    IconLabel& _amount;
    GlyphBox& _mark; ///< shows that the reward is locked or claimed
    Button& _look;
    GlyphBox& _eye; ///< shows that there is a preview
    IconButton& _star;
    TweenOnce& _pop;
    Tween _pulse;
    State _state = LOCKED;
    bool _is_veiled = false, _is_claiming = false;
};
