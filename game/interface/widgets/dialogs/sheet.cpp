/*
 * Builds a panel at the lower edge, sizes it to the screen and slides it in and out together with
 * the scrim. `_fit` sets the panel's offsets, which `open` and `close` use as the distance to
 * slide, so it must run before either animation. `_is_open` changes at once, while the sheet is
 * hidden and `closed` emitted only when the slide has ended. Both directions share one tween, so a
 * new slide replaces the one that is running.
 */
#include "game/interface/widgets/dialogs/sheet.h"
#include "engine/ui/containers.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/dialogs/scrim.h"
#include "game/interface/widgets/dialogs/text_panel.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/button_juice.h"

// The scrim is created before the panel and so lies beneath it. `_lay_out` fills `_panel`, so
// `_content` must be initialized after it.
Sheet::Sheet(float height)
    : _authored_height(height),
      _scrim(add<Scrim>()),
      _panel(add<PanelBox>("SheetPanel")),
      _content(_lay_out())
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::STOP);
    join_group(GROUP);
    hide();
}

Box& Sheet::_lay_out()
{
    _panel.set_name("Panel");
    _panel.join_group(DisplayMetrics::IGNORE_GROUP); // the panel reaches the edge, but its content doesn't
    constexpr Sides BESIDE_BAR{0, 0, BAR_ROOM, 0};
    auto& column = _panel.add<Margin>().add<Column>(12);
    auto& header = column.add<Margin>(BESIDE_BAR).add<Row>(12);
    header.set_name("SheetHeader");
    auto& title = header.add<Label>("", "TitleM");
    title.set_name("SheetTitle");
    title.set_horizontal(Align::FILL, 1);
    title.set_cut(true);
    auto& close_button = add_part<IconButton>(header, "SheetClose", "close");
    close_button.set_vertical(Align::CENTER);
    close_button.pressed.connect(this, &Sheet::close);

    auto& scroll = column.add<ScrollView>();
    scroll.set_vertical(Align::FILL, 1);
    scroll.set_bar(true, true);
    auto& content = scroll.add<Margin>(Sides{0, 0, BAR_ROOM - scroll.bar_width(), 0}).add<Column>(12);
    content.set_name("SheetContent");

    auto& foot = column.add<Margin>(BESIDE_BAR);
    foot.set_name("SheetFoot");
    auto& cta = foot.add<Button>("", "CtaPrimary");
    cta.set_name("SheetCta");
    cta.pressed.connect(this, [this] { cta_pressed.emit(); });
    // The button and the title stay hidden until they are given a text.
    cta.hide();
    title.hide();
    return content;
}

void Sheet::set_title(std::string title)
{
    auto& label = *find<Label>("SheetTitle");
    set_optional_text(label, std::move(title));
}

void Sheet::set_cta_text(std::string cta_text)
{
    auto& button = *find<Button>("SheetCta");
    set_optional_text(button, std::move(cta_text));
}

void Sheet::enter()
{
    interface().resized.connect(this, &Sheet::_fit);
    Responsive::bind(this, &Sheet::_fit);
    if (!find("ButtonJuice"))
        ButtonJuice::attach(*this);
}

void Sheet::_fit()
{
    constexpr float MAX_WIDTH = 640;
    const Vec2 view = interface().size();
    const float below = Responsive::safe_insets().bottom;
    // A height of 360 with an inset of 34 asks for 394, but a view 600 high allows only 360.
    const float height = std::min(_authored_height + below, MAX_VIEWPORT_SHARE * view.y);
    const float side = std::min(view.x, MAX_WIDTH) / 2;
    _panel.place(anchors::BOTTOM, {-side, -height, side, 0});
    // The panel covers the inset at the lower edge, and this margin keeps the content above it.
    static_cast<Margin&>(_panel.child(0)).set_margins({0, 0, 0, below});

    // On a low screen, the large button moves to the header and leaves its space to the content.
    const bool is_low = Responsive::height_class() == DisplayMetrics::COMPACT;
    // Place 1 in the header is between the title and the close button. The search covers the whole
    // sheet, so it finds the button wherever the last call put it.
    find("SheetCta")->move_to(*find(is_low ? "SheetHeader" : "SheetFoot"), is_low ? 1 : -1);
}

void Sheet::open()
{
    if (std::exchange(_is_open, true))
        return;
    show();
    _fit();
    // A sheet reopened while it slides out continues from where it is. Otherwise it starts lower
    // by its full height, with a clear scrim.
    if (!_animation.is_running()) {
        _panel.set_visual_offset({0, -_panel.offsets().top});
        _scrim.set_opacity(0);
    }
    _slide(0, 1, OPEN_DURATION, CUBIC_OUT, SINE_OUT);
    opened.emit();
}

void Sheet::close()
{
    if (!std::exchange(_is_open, false))
        return;
    _slide(-_panel.offsets().top, 0, CLOSE_DURATION, CUBIC_IN, SINE_IN);
    // Connected after `_slide`, which has just replaced the tween.
    _animation.finished().connect_once(this, [this] {
        hide();
        closed.emit();
    });
}

void Sheet::_slide(float offset, float shade, double length, Curve curve, Curve shading)
{
    // Two tweens must not move the panel at the same time. The new one starts from the scrim's
    // present opacity, so the shade doesn't jump.
    _animation.kill();
    _animation = tween(_panel)
                     .offset({0, offset})
                     .over(length)
                     .curve(curve)
                     .value(_scrim.opacity(), shade, [this](double opacity) { _scrim.set_opacity(float(opacity)); })
                     .over(length)
                     .curve(shading);
}

bool Sheet::pointer_event(const InputEvent& event)
{
    // Closes on the press already, without waiting for the release. `close` ignores a sheet that
    // isn't open.
    if (event.is_tap_down() && !_scrim.has_just_appeared() && !_panel.covers(to_interface() * event.position))
        close();
    return true;
}
