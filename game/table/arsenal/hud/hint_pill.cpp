/*
 * Shows one message at a time: a lasting hint, or a flash that covers it for a moment. `tell`
 * stores its hint, while `flash` only shows a text and starts the timer; when that ends, the pill
 * fades out, then shows the stored hint or hides. Both go through `_show`, which sets the whole
 * look anew. The buttons merely emit signals, so a hint stays until `withdraw` or another `tell`.
 */
#include "game/table/arsenal/hud/hint_pill.h"
#include "engine/base/text.h"
#include "engine/ui/control_tween.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/arsenal/hud/item_panel.h"

static constexpr Color ALERT_TEXT{0.75f, 0.05f, 0.12f};

HintPill::HintPill()
{
    set_name("Hint");
    for (Control* part : std::initializer_list<Control*>{&_parts, &_message, &_label, &_buttons})
        part->set_pointer_mode(PointerMode::IGNORE);
    for (Control* part : std::initializer_list<Control*>{&_message, &_glyph, &_label, &_buttons, &_confirm, &_cancel})
        part->set_vertical(Align::CENTER);
    _message.set_horizontal(Align::FILL, 1);
    _label.set_wrap(true);
    _buttons.set_horizontal(Align::END);
    for (const char* state : {"normal", "hover", "pressed"}) {
        StyleBox box = StyleBox::flat(ItemPanel::BLUE.lightened(state[0] == 'h' ? 0.15f : 0), 999);
        box.expand = Sides::all(-6); // only drawn smaller: the area to touch stays as large as a fingertip
        _cancel.override_theme(state, box);
    }
    _confirm.pressed.connect(this, [this] { confirmed.emit(); });
    _cancel.pressed.connect(this, [this] { cancelled.emit(); });
    _flash_timer.timeout.connect(this, [this] {
        // The stored hint is looked up when the fade ends, not when it starts, so a hint withdrawn
        // in between doesn't come back.
        _fading = tween(*this).opacity(0).over(Motion::dur(0.3)).call([this] {
            if (_lasting_hint)
                return _show(*_lasting_hint);
            hide();
        });
    });
    hide();
}

void HintPill::tell(Hint hint)
{
    // The same hint needs no redraw, but during a flash it must go on, to replace the flash. If
    // the flash is already fading, the end of the fade shows the hint.
    if (_lasting_hint == hint && !_flash_timer.is_running())
        return;
    _lasting_hint = std::move(hint);
    _flash_timer.stop();
    _show(*_lasting_hint);
}

void HintPill::flash(std::string text, bool is_bad)
{
    constexpr double LEAST = 1.6, EACH_LETTER = 0.025;
    // A text of 40 letters stays for 1.6 + 40 × 0.025 = 2.6 seconds. The length is taken before
    // the text is moved away below.
    _flash_timer.start(LEAST + EACH_LETTER * text_length(text));
    _show({.text = std::move(text), .is_bad = is_bad});
}

void HintPill::withdraw()
{
    _lasting_hint.reset();
    // A flash may finish first; the end of its fade then finds no stored hint and hides the pill.
    if (!_flash_timer.is_running() && !_fading.is_running())
        hide();
}

void HintPill::fit(float width)
{
    constexpr float NARROWEST_TEXT = 100, MARGINS_AND_ICON = 64;
    _room = width;
    // With buttons 120 wide, a width of 300 leaves 116 for the text and keeps the row; 280 leaves
    // 96 and stacks the parts.
    const float text_width = width - MARGINS_AND_ICON - _buttons.minimum_width();
    _parts.set_direction(text_width < NARROWEST_TEXT ? Box::COLUMN : Box::ROW);
}

void HintPill::_show(const Hint& hint)
{
    // A fade still running would go on to hide or replace the new message, and may have left the
    // pill half transparent.
    _fading.kill();
    set_opacity(1);
    _glyph.set_item(hint.item);
    _glyph.set_visible(hint.item != ItemId::NONE);
    set_optional_text(_confirm, hint.confirm);
    _cancel.set_visible(hint.can_cancel);
    fit(_room);
    if (hint.can_cancel)
        join_group(NavStack::SHEET_GROUP);
    else
        leave_group(NavStack::SHEET_GROUP); // there is nothing that the back button could cancel
    _buttons.set_visible(hint.can_cancel || !hint.confirm.empty());
    // Without buttons, touches go through to the board.
    set_pointer_mode(_buttons.is_visible() ? PointerMode::STOP : PointerMode::IGNORE);
    StyleBox box = StyleBox::flat({}, 22);
    box.border = Sides::all(2);
    box.border_color = hint.is_bad ? ink::ALERT : ink::DARK;
    box.shadow_color = ink::DARK.with_alpha(0.3f);
    box.shadow_offset = {0, 4};
    box.margin = {hint.item == ItemId::NONE ? 14.f : 10.f, 6, _buttons.is_visible() ? 10.f : 14.f, 6};
    override_theme("panel", box);
    _label.override_theme("text", hint.is_bad ? ALERT_TEXT : ink::DARK);
    _label.set_text(hint.text);
    show();
}
