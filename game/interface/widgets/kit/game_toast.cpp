/*
 * Shows short messages that slide in, stay for a while and slide out again. ToastColumn::push adds
 * a toast and calls its setup, which styles it and starts both the slide and the lifetime timer.
 * The timer ends in dismiss, and so does a push into a full column; dismiss frees the toast once
 * it has slid out.
 */
#include "game/interface/widgets/kit/game_toast.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/elevation.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"

static constexpr float SLIDE_OFFSET = 24;

static Row& _add_row(PanelBox& toast)
{
    return toast.add<Margin>(Sides::both(16, 10)).add<Row>(12);
}

GameToast::GameToast()
    : PanelBox("Surface2"),
      _icon(add_part<GlyphBox>(_add_row(*this), "Icon")),
      _label(add_part<Label>(*_icon.parent(), "Label", "", "BodyM"))
{
    set_pointer_mode(PointerMode::IGNORE);
    set_horizontal(Align::END);
    _icon.set_vertical(Align::CENTER);
    _label.set_wrap(true);
    _label.set_horizontal(Align::FILL, 1);
    _label.set_vertical(Align::CENTER);
    _lifetime.timeout.connect(this, &GameToast::dismiss);
}

void GameToast::ready()
{
    const auto fit = [this] {
        // Follows the width of the interface less the gutter, up to MAX_WIDTH. The lower bound
        // keeps the width from going negative on a very narrow interface.
        set_minimum_size({std::clamp(interface().size().x - SIDE_GUTTER, 0.f, MAX_WIDTH), MIN_HEIGHT});
    };
    interface().resized.connect(this, fit);
    fit();
}

void GameToast::setup(std::string text, std::string_view icon, Variant variant, bool compact)
{
    // Indexed directly by the variant, so the order must match that of the enum.
    static constexpr std::string_view ACCENTS[] = {"accent_info", "accent_success", "accent_warning", "accent_danger"};
    const Color accent = Tokens::color(ACCENTS[variant]);
    _label.set_text(std::move(text));
    _icon.set_icon_name(std::string(icon));
    _icon.set_tint(accent);
    Elevation::apply(*this, "Surface2", 1, "radius_m");
    // The accent border goes on top of the box that Elevation has just set. Applied in the other
    // order, Elevation would replace the box and the border would be lost.
    StyleBox box = theme_box("panel");
    box.border = {4, 0, 0, 0};
    box.border_color = accent;
    override_theme("panel", box);
    _slide(-SLIDE_OFFSET, 0, 1, MotionPresets::TOAST_IN_SECONDS, SINE_OUT);
    _lifetime.start(compact ? LIFETIME_COMPACT_SEC : LIFETIME_SEC, false, Pace::REAL);
}

void GameToast::dismiss()
{
    // The timer and a full column can both ask for this. The flag lets the first call through, so
    // `dismissed` is emitted at most once. Outside the tree the flag isn't even set.
    if (!is_in_tree() || std::exchange(_is_dismissed, true))
        return;
    _slide(0, -SLIDE_OFFSET, 0, MotionPresets::TOAST_OUT_SECONDS, SINE_IN);
    // With reduced motion, _slide starts no tween, so there is no end to wait for and the toast
    // goes at once.
    if (_sliding.is_running())
        _sliding.finished().connect_once(this, [this] { queue_free(); });
    else
        queue_free();
    // Emitted as the toast begins to leave, not when it is gone.
    dismissed.emit();
}

void GameToast::_slide(float from, float to, float opacity, double length, Curve curve)
{
    // A toast can be dismissed while it is still sliding in; the old tween must not go on moving
    // it.
    _sliding.kill();
    if (Motion::reduced())
        return;
    set_visual_offset({0, from});
    // Starts from the opposite of the target: 0 when sliding in to 1, and 1 when sliding out to 0.
    set_opacity(1 - opacity);
    _sliding = tween(*this).offset({0, to}).opacity(opacity).over(length).curve(curve);
}

// ---------------------------------------------------------------------------------------------------------------------

ToastColumn::ToastColumn()
{
    set_name("ToastColumn");
    set_pointer_mode(PointerMode::IGNORE);
}

GameToast& ToastColumn::push(std::string text, std::string_view icon, GameToast::Variant variant, bool compact)
{
    std::vector<GameToast*> live = all<GameToast>();
    // Toasts that are sliding out are still children, but they must not count towards the limit or
    // be picked for dismissal again.
    std::erase_if(live, std::mem_fn(&GameToast::is_dismissed));
    // Checked before adding, so dismissing one toast makes room for exactly the new one.
    if (live.size() >= MAX_VISIBLE)
        live.front()->dismiss();
    auto& toast = add<GameToast>();
    toast.setup(std::move(text), icon, variant, compact);
    return toast;
}
