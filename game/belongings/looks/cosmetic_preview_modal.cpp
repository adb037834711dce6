/*
 * Shows one item in a dialog with a preview, optional texts and buttons. open_item fills and shows
 * it, and _fit arranges it for the interface's size, also after each resize. The primary button
 * merely records whether an action was chosen; _dismiss stops the preview and emits the signals.
 */
#include "game/belongings/looks/cosmetic_preview_modal.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/kit/part.h"

// Members are initialized in the order of their declaration, so _body must stay before _preview
// and _info, and _info before the parts added to it.
CosmeticPreviewModal::CosmeticPreviewModal()
    : _body(lay_out().add<Box>(Box::COLUMN, 12.f)),
      _preview(_body.add<CosmeticPreview>()),
      _info(_body.add<Column>(8)),
      _kind(add_part<Label>(_info, "KindLabel", "", "Caption")),
      _subtitle(add_part<Label>(_info, "SubtitleLabel", "", "BodyM")),
      _detail(add_part<Label>(_info, "DetailLabel", "", "BodyS")),
      _replay(add_part<Button>(_info, "ReplayButton", "Rejouer", "CtaTertiary"))
{
    hide();
    for (Label* text : {&_kind, &_subtitle, &_detail}) {
        text->set_translated(false);
        text->set_wrap(true);
    }
    _info.set_horizontal(Align::FILL, 1);
    _info.set_packing(Align::CENTER);
    _replay.set_horizontal(Align::START);
    _replay.pressed.connect(this, [this] { _preview.stage().replay_emote(); });
    primary_pressed.connect(this, [this] {
        // The flag must be set before dismiss(), as _dismiss reads it. Without an action, a press
        // confirms nothing.
        _is_confirmed = _has_action;
        dismiss();
    });
}

void CosmeticPreviewModal::ready()
{
    interface().resized.connect(this, &CosmeticPreviewModal::_fit);
}

void CosmeticPreviewModal::open_item(
    const CosmeticPreviewPayload& payload, std::string action_text, std::string action_icon)
{
    const bool is_emote = payload.kind == CosmeticPreviewPayload::EMOTE;
    // This must be read before action_text is moved away below.
    _has_action = !action_text.empty();
    _is_confirmed = false;
    set_header(payload.display_name);
    if (_has_action)
        set_actions(std::move(action_text), "Fermer", action_icon);
    else
        set_actions("Fermer");
    set_optional_text(_kind, payload.kind_label());
    set_optional_text(_subtitle, payload.subtitle);
    set_optional_text(_detail, payload.detail);
    _replay.set_visible(is_emote);
    show();
    _fit();
    _preview.show_look(payload, 0, is_emote ? 0 : SPIN_DEGREES_PER_SECOND);
}

/// Places the preview above the text on upright screens and on others that are high enough, else next to it.
void CosmeticPreviewModal::_fit()
{
    constexpr float STAGE_MIN_HEIGHT = 96, STAGE_MAX_HEIGHT = 260; // of the preview
    constexpr float STACK_MIN_STAGE_HEIGHT = 180, SIDE_STAGE_WIDTH = 200; // above the text, and next to it
    constexpr float CHROME_HEIGHT = 168; // of the dialog's other parts if the texts are next to the preview
    const float max_height = MAX_HEIGHT_RATIO * interface().size().y;
    // An earlier call may have left a row and a minimum size. Both are reset, so that the height
    // measured below is that of the other parts alone.
    _body.set_direction(Box::COLUMN);
    _info.set_gap(8);
    _preview.set_minimum_size(Vec2(0));
    _clamp_panel();
    const float above = max_height - panel()->height_for(panel()->minimum_width());
    // If 600 are allowed and the other parts need 380, the remaining 220 suffice for stacking.
    // With 150 left, only an upright screen still stacks.
    if (above >= STACK_MIN_STAGE_HEIGHT || !Responsive::is_landscape()) {
        _preview.set_minimum_size({0, std::clamp(above, STAGE_MIN_HEIGHT, STAGE_MAX_HEIGHT)});
    } else {
        _body.set_direction(Box::ROW);
        _info.set_gap(4);
        _preview.set_minimum_size(
            {SIDE_STAGE_WIDTH, std::clamp(max_height - CHROME_HEIGHT, STAGE_MIN_HEIGHT, STAGE_MAX_HEIGHT)});
    }
    // The preview's minimum size has changed since the first call, so the panel is fitted again.
    _clamp_panel();
}

void CosmeticPreviewModal::_dismiss()
{
    hide();
    _preview.clear();
    // The flag is taken before `closed` is emitted, because a listener may open the next item at
    // once, which resets it.
    const bool was_confirmed = std::exchange(_is_confirmed, false);
    closed.emit();
    if (was_confirmed)
        confirmed.emit();
}
