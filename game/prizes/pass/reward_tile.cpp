/*
 * Builds the tile of one reward and keeps its look in step with three inputs: the state, whether
 * the track is veiled, and whether a claim is running. setup and set_claim_in_progress store these
 * and call _refresh, which derives all that depends on them. The tile itself is the claim button.
 * A second, see-through button lies over it for previews and is shown only while the reward isn't
 * claimable, so the two don't compete for a press.
 */
#include "game/prizes/pass/reward_tile.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/theme/icons/currency_icons.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/prizes/pass/attention.h"
#include "game/prizes/pass/reward_picture.h"
#include "game/shared/goods/rarity.h"
#include "game/table/nameplate/rarity_frame.h"

static constexpr float SIGN = 18;

static Control& _add_picture(Node& frame, const PassRewardDefinition& reward)
{
    // Plain coins get a glyph that can change with the state. _refresh recognises this case by the
    // type of the picture, so another kind of picture here would lose its state icon.
    if (reward.item_id.empty() && reward.icon.empty())
        return frame.add<GlyphBox>("coin", 48.f);
    return frame.add<RewardPicture>(reward);
}

RewardTile::RewardTile(const PassRewardDefinition& reward)
    : Button("", "CardButton"),
      _reward(reward),
      _column(add<Margin>(Sides{6, 6, 6, 6}).add<Column>(1)),
      _frame(_column.add<RarityFrame>(reward.rarity())),
      _picture(_add_picture(_frame, reward)),
      _amount(_column.add<IconLabel>("", "", "Caption")),
      _mark(add<GlyphBox>("", SIGN)),
      _look(add<Button>("", "FlatButton")),
      _eye(_frame.add<GlyphBox>("eye", 14.f)),
      _star(add<IconButton>("star_outline", "FlatButton")),
      _pop(add<TweenOnce>())
{
    set_vertical(Align::FILL, 1);
    for (Button* button : std::initializer_list<Button*>{this, &_look})
        button->set_mark(std::string(ButtonJuice::META_NO_JUICE));
    _frame.set_vertical(Align::FILL, 1);
    _frame.set_pointer_mode(PointerMode::IGNORE);
    auto& name = _column.add<Label>(reward.resolved_label(), "Caption");
    // The name is added last but belongs between the frame, at 0, and the amount, which moves to
    // 2.
    _column.move_child(name, 1);
    name.set_translated(false);
    name.set_cut(true);
    name.set_text_align(HorizontalAlign::CENTER);
    name.override_theme("text", Font{.bold = true});
    name.override_theme("text", Color());
    _amount.set_horizontal(Align::CENTER);
    _amount.set_icon_side(14);
    _amount.set_gap(3);
    if (reward.coin_value > 0) {
        _amount.icon_rect().set_icon(CurrencyIcons::coin());
        _amount.icon_rect().show();
        _amount.set_text(std::to_string(reward.coin_value));
    } else {
        _amount.set_text(Rarity::display_name(reward.rarity()));
        _amount.label().set_translated(false);
    }
    for (Control* part : std::initializer_list<Control*>{&_mark, &_look, &_eye, &_star})
        part->set_floating(true);
    _eye.place(anchors::BOTTOM_RIGHT, {-20, -20, -6, -6});
    // With a sign of 18, the offsets are -28, 10, -10 and 28: a square of 18 that stays 10 away
    // from the top and right edges.
    _mark.place(anchors::TOP_RIGHT, {-SIGN - 10, 10, -10, 10 + SIGN});
    _look.place(anchors::FULL);
    _look.pressed.connect(this, [this] { preview_requested.emit(); });
    _star.set_minimum_size(Vec2(40));
    _star.place(anchors::TOP_LEFT, {0, 0, 40, 40});
    _star.pressed.connect(this, [this] { wishlist_toggle_requested.emit(); });
    // The pulse depends on whether the tile is shown, so it has to be reconsidered whenever that
    // changes.
    shown_changed.connect(this, &RewardTile::_refresh);
}

void RewardTile::setup(State state, bool is_veiled, Wish wishlisted)
{
    _state = state;
    _is_veiled = is_veiled;
    // nullopt hides the star altogether, while false shows an outlined one that can be pressed.
    _star.set_visible(wishlisted.has_value());
    IconCatalog::decorate_button(_star, "", wishlisted.value_or(false) ? "star" : "star_outline", 20);
    _refresh();
}

void RewardTile::set_claim_in_progress(bool in_progress)
{
    _is_claiming = in_progress;
    _refresh();
}

/// Returns the icon that is shown for coins in the current state.
const char* RewardTile::_glyph() const
{
    if (_state == CLAIMED)
        return "check";
    return _state == CLAIMABLE || _is_veiled ? "coin" : "lock";
}

void RewardTile::_refresh()
{
    // During a claim the tile can't be pressed but keeps its highlight, because the state is still
    // CLAIMABLE.
    const bool is_claimable = _state == CLAIMABLE && !_is_claiming;
    set_variation(_state == CLAIMABLE ? "CardHighlight" : "CardButton");
    set_disabled(!is_claimable);
    _amount.set_visible(!_is_veiled);
    _picture.set_opacity(_state == CLAIMED ? 0.55f : 1);
    auto* coins = dynamic_cast<GlyphBox*>(&_picture);
    if (coins)
        coins->set_glyph(_glyph());
    // Claimed coins already show a check as their picture, so they need no second one. On a veiled
    // track the lock takes precedence, even over a check.
    _mark.set_visible(_is_veiled || (_state == CLAIMED && !coins));
    _mark.set_glyph(_is_veiled ? "lock" : "check");
    // This button covers the whole tile and would catch the press that is meant to claim. It stays
    // hidden during a claim too.
    _look.set_visible(_state != CLAIMABLE && close_look_at(_reward));
    _eye.set_visible(_look.is_visible());

    // The old pulse has to end before the opacity is set and before another starts, or several
    // could run at once after repeated refreshes.
    _pulse.kill();
    // From strongest to faintest: claimable 1, locked on a veiled track 0.8, locked on an open
    // track 0.55, claimed 0.5.
    set_opacity(_state == CLAIMED ? 0.5f : _state == CLAIMABLE ? 1 : _is_veiled ? 0.8f : 0.55f);
    if (is_claimable && is_shown() && Motion::loops())
        _pulse = draw_attention(*this, 0.6f, 0.9);
}
