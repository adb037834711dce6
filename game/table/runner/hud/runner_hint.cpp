/*
 * Shows one pill of text that has two sources: a lasting text and a toast that covers it for a
 * while. The toast timer decides which one is visible, and both pass through _show(). A loss is
 * marked by a flag that counts only while that timer runs, and mention() gives way to it.
 */
#include "game/table/runner/hud/runner_hint.h"
#include "engine/base/text.h"
#include "engine/ui/control_tween.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion.h"

RunnerHint::RunnerHint() : _label(add_part<Label>(*this, "StatusLabel", "", "BodyM"))
{
    set_name("Hint");
    set_pointer_mode(PointerMode::IGNORE);
    _label.set_pointer_mode(PointerMode::IGNORE);
    // Callers pass text that has already been through tr().
    _label.set_translated(false);
    _label.set_wrap(true);
    _label.set_text_align(HorizontalAlign::CENTER);
    _label.override_theme("text", ink::DARK);
    _label.override_theme("outline_size", 0.f);
    _toast_timer.timeout.connect(this, &RunnerHint::end_toast);
    hide();
}

void RunnerHint::set_form(float letters, float room)
{
    _room = room;
    _label.override_theme("text_size", letters);
}

/// Makes the lines of a long text equally wide, so that no single word is left on the last line.
float RunnerHint::content_natural_width() const
{
    constexpr float STEP = 8;
    // A text 500 wide in a room of 210 needs at least 3 lines, so the search starts at about 167.
    // It widens by 8 until the text is no higher than at full width.
    const float whole = PanelBox::content_natural_width();
    if (whole <= _room || _room <= 0)
        return whole;
    const float least_height = PanelBox::content_height(_room);
    float width = whole / std::ceil(whole / _room);
    while (width < _room && PanelBox::content_height(width) > least_height)
        width += STEP;
    return std::min(width, _room);
}

void RunnerHint::tell(std::string text)
{
    if (_lasting_text == text)
        return;
    _lasting_text = std::move(text);
    // During a toast the text is only stored, and end_toast() shows it later.
    if (!_toast_timer.is_running())
        _show(_lasting_text, ink::WHITE);
}

void RunnerHint::toast(std::string text, Color fill)
{
    constexpr double EACH_LETTER = 0.025;
    constexpr int SHORT = 30; ///< letters that are read at a glance
    // A text of 50 letters stays for 1.8 + 20 * 0.025 = 2.3 seconds.
    _toast_timer.start(TOAST_SECONDS + EACH_LETTER * std::max(0, text_length(text) - SHORT), false, Pace::REAL);
    _is_loss = false;
    _show(text, fill);
    if (Motion::reduced())
        return;
    _popping.kill();
    _popping = tween(*this).scale(1.08f).over(0.08).then().scale(1).over(0.14).curve(BACK_OUT);
}

void RunnerHint::toast_loss(std::string text, Color fill)
{
    toast(std::move(text), fill);
    // Must come after toast(), which clears the flag.
    _is_loss = true;
}

void RunnerHint::mention(std::string text, Color fill)
{
    if (!is_telling_loss())
        toast(std::move(text), fill);
}

void RunnerHint::end_toast()
{
    _toast_timer.stop();
    _show(_lasting_text, ink::WHITE);
}

void RunnerHint::_show(const std::string& text, Color fill)
{
    StyleBox pill = StyleBox::flat(fill, 18);
    pill.border = Sides::all(2);
    pill.border_color = ink::DARK;
    pill.margin = {14, 5, 14, 6};
    pill.shadow_color = ink::DARK.with_alpha(0.3f);
    pill.shadow_offset = {0, 4};
    override_theme("panel", pill);
    _label.set_text(text);
    set_visible(!text.empty());
}
