/*
 * Presents one grant of the wheel and reports how the player leaves the dialog. The constructor
 * builds the widgets once, and show_result() sets them anew for each grant, so every visible part
 * has to be set there or it would show the previous prize. Two flags link the buttons to the
 * outcome: the primary button notes whether it meant another spin, and _dismiss() turns that note
 * into exactly one of the two signals.
 */
#include "game/prizes/wheel/wheel_result_modal.h"
#include "engine/base/text.h"
#include "engine/ui/containers.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/nameplate/rarity_frame.h"

// The widgets are created in the initializer list, each from a member initialized before it, so
// the order of the declarations in the class matters. It also sets the order on screen. The row
// around the duplicate's icon has no member of its own; the amount reaches it through the icon's
// parent.
WheelResultModal::WheelResultModal()
    : _layout(lay_out(440).add<Box>(Box::COLUMN, 12.f)),
      _won(_layout.add<Column>(12)),
      _rarity_chip(_won.add<PanelBox>()),
      _rarity_label(_rarity_chip.add<Label>("", "Caption")),
      _visual(_won.add<Control>()),
      _icon(_visual.add<GlyphBox>("", 96.f)),
      _look(_visual.add<RewardPicture>()),
      _texts(_layout.add<Column>(12)),
      _reward_name(_texts.add<Label>("", "TitleM")),
      _status_label(_texts.add<Label>("", "BodyS")),
      _duplicate_box(_texts.add<PanelBox>("Surface2")),
      _duplicate_icon(_duplicate_box.add<Row>(8).add<GlyphBox>("", 28.f)),
      _duplicate_amount(_duplicate_icon.parent()->add<Label>("", "TitleS"))
{
    hide();
    _texts.set_vertical(Align::CENTER);
    for (Control* part : std::initializer_list<Control*>{&_rarity_chip, &_duplicate_box})
        part->set_horizontal(Align::CENTER);
    _icon.place(anchors::CENTER);
    _icon.set_grow(Grow::BOTH, Grow::BOTH);
    _look.place(anchors::FULL);
    _rarity_label.override_theme("text", Color{0.06f, 0.06f, 0.08f});
    _rarity_label.override_theme("text", Font{.bold = true});
    for (Label* text : {&_reward_name, &_status_label}) {
        text->set_text_align(HorizontalAlign::CENTER);
        text->set_wrap(true);
    }
    for (Label* text : {&_rarity_label, &_reward_name, &_duplicate_amount})
        text->set_translated(false);
    // The primary button means "spin again" only if that was offered; otherwise it carries the
    // text for going on. The choice is stored before closing because _dismiss() reads it.
    primary_pressed.connect(this, [this] {
        _spin_again_chosen = _can_spin_again;
        dismiss();
    });
}

static const char* _title(const FortuneWheelManager::Grant& grant, bool recovered)
{
    // A recovered prize keeps this title even if it is a jackpot.
    return recovered ? "Ta récompense t'attend !" : grant.result.jackpot ? "JACKPOT !" : "Tu as gagné !";
}

static const char* _status_of(const FortuneWheelManager::Grant& grant)
{
    // Checked first: for a duplicate, the granted reward is the replacement, and coins would
    // otherwise be announced as an ordinary win.
    if (grant.is_duplicate)
        return "Tu l'avais déjà : il est converti.";
    if (grant.reward.is_item())
        return "Débloqué ! Retrouve-le dans ta collection.";
    if (grant.reward.type == WheelReward::ENERGY)
        return "Ajouté à ta réserve d'énergie.";
    return grant.reward.type == WheelReward::XP ? "Ajouté à ta progression du Pass." : "Ajouté à ton portefeuille.";
}

void WheelResultModal::show_result(const FortuneWheelManager::Grant& grant, bool can_spin_again, bool recovered)
{
    _can_spin_again = can_spin_again;
    // Forgets a choice from an earlier showing, so that closing by other means counts as going on.
    _spin_again_chosen = false;
    set_header(_title(grant, recovered));
    const int rarity = grant.result.rarity;
    StyleBox chip = StyleBox::flat(rarity_color(rarity), 12);
    chip.margin = Sides::both(14, 4);
    _rarity_chip.override_theme("panel", chip);
    _rarity_label.set_text(upper(Rarity::display_name(rarity)));
    // The large picture shows what the wheel landed on, even for a duplicate. What the player gets
    // instead goes into the box below.
    _show_reward(grant.result.reward, rarity);
    _status_label.set_text(_status_of(grant));
    _duplicate_box.set_visible(grant.is_duplicate);
    if (grant.is_duplicate) {
        _duplicate_icon.set_icon_name(grant.reward.icon_name());
        _duplicate_amount.set_text("+" + grant.reward.display_name());
    }
    set_actions(can_spin_again ? "Tourner encore" : "Continuer", can_spin_again ? "Continuer" : "");
    show();
    _clamp_panel();
    _pop(rarity);
}

void WheelResultModal::_show_reward(const WheelReward& reward, int rarity)
{
    // On a low screen the picture stands beside the texts instead of above them, is smaller, and
    // leaves the remaining width to the texts.
    const bool is_low = Responsive::height_class() == DisplayMetrics::COMPACT;
    _layout.set_direction(is_low ? Box::ROW : Box::COLUMN);
    _texts.set_horizontal(Align::FILL, is_low ? 1 : 0);
    _visual.set_minimum_size(is_low ? Vec2(120, 84) : Vec2(0, 132));
    _icon.set_side(is_low ? 72 : 96);
    // Exactly one of the two pictures is visible. A reward of unknown type is not an item and so
    // gets the icon.
    _icon.set_visible(!reward.is_item());
    _look.set_visible(reward.is_item());
    if (reward.is_item())
        _look.show_reward({.item_id = reward.item_id});
    else
        _icon.set_icon_name(reward.icon_name());
    _reward_name.set_text((reward.is_quantity() ? "+" : "") + reward.display_name());
    // Set in both cases, or the tint of an earlier epic prize would remain on a common one.
    _reward_name.override_theme("text", rarity >= Rarity::EPIC ? rarity_color(rarity).lightened(0.35f) : Color());
}

void WheelResultModal::_pop(int rarity)
{
    // Rarer prizes swell more: rarity 0 peaks at 1.12, rarity 1 at 1.18. Above LEGENDARY the peak
    // stays the same.
    const float peak = 1.12f + 0.06f * float(std::clamp(rarity, 0, int(Rarity::LEGENDARY)));
    // A tween still running from the previous prize would compete for the same scale.
    _visual_tween.kill();
    _visual.set_scale(0.4f);
    _visual_tween = tween(_visual)
                        .scale(peak)
                        .over(Motion::dur(0.22))
                        .curve(BACK_OUT)
                        .then()
                        .scale(1)
                        .over(Motion::dur(0.16))
                        .curve(SINE_OUT);
}

void WheelResultModal::_dismiss()
{
    // Hidden before the signal, so that a handler may open the next dialog. The exchange also
    // resets the choice for the next time.
    hide();
    (std::exchange(_spin_again_chosen, false) ? spin_again_pressed : continue_pressed).emit();
}
