/*
 * Builds the zones of a dialog, fits its panel to the screen and runs its opening and closing.
 * `lay_out` creates the zones under fixed node names, and the setters find them by those names,
 * show them and fit the panel again. Showing the control leads to `_shown_changed`, which prepares
 * the buttons, fits the panel and plays the entrance. Closing goes from `dismiss` through an
 * optional animation to `_finish_closing`. The flag `_is_closing` links these steps, so that
 * `_dismiss` runs once per closing.
 */
#include "game/interface/widgets/dialogs/modal_base.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/dialogs/scrim.h"
#include "game/interface/widgets/dialogs/text_panel.h"
#include "game/interface/widgets/kit/elevation.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion.h"

ModalScroll::ModalScroll()
{
    set_bar(true, true);
}

void ModalScroll::set_max_height(float height)
{
    // `content_height` depends on this limit, so the layout is told, but only if the value really
    // differs.
    if (std::exchange(_max_height, height) != height)
        content_changed();
}

/// Clips only what can be scrolled, as clipping also cuts the shadows of buttons at the edge.
void ModalScroll::arrange()
{
    ScrollView::arrange();
    // Needs the arrangement above, since the largest offset follows from it.
    set_clip(largest_offset().y > 0);
}

// ---------------------------------------------------------------------------------------------------------------------
// Zones

ModalBase::ModalBase()
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::STOP);
    hide();
    // Connected after `hide`, so hiding the new dialog doesn't run the closing steps.
    shown_changed.connect(this, &ModalBase::_shown_changed);
}

template <class T> static T& _zone(Node& parent, std::string_view name, auto&&... arguments)
{
    return add_part<T>(parent, std::string(name), std::forward<decltype(arguments)>(arguments)...);
}

Box& ModalBase::lay_out(float width)
{
    add<Scrim>();
    auto& middle = add<Center>();
    middle.place(anchors::FULL);
    auto& panel = middle.add<TextPanel>("DialogPanel", width);
    constexpr Sides BESIDE_BAR{0, 0, BAR_ROOM, 0};
    // The right margin is short by BAR_ROOM, which the header and the actions add again: 12 + 12 =
    // 24, as on the left. The scroll area goes without, so its bar lies in that strip.
    auto& column = panel.add<Margin>(Sides{24, 24, 24 - BAR_ROOM, 24}).add<Column>(16);

    auto& header = _zone<Row>(column.add<Margin>(BESIDE_BAR), HEADER_NODE, 12);
    auto& title = _zone<Label>(header, TITLE_NODE, "", "TitleM");
    title.set_wrap(true);
    title.set_horizontal(Align::FILL, 1);
    _zone<IconButton>(header, CLOSE_NODE, "close").set_vertical(Align::START);
    header.hide();

    auto& scroll = _zone<ModalScroll>(column, SCROLL_NODE);
    // The bar and this margin together take BAR_ROOM, so the content ends in line with the other
    // zones.
    auto& content = _zone<Column>(scroll.add<Margin>(Sides{0, 0, BAR_ROOM - scroll.bar_width(), 0}), CONTENT_NODE, 12);
    // Content that grows or shrinks while the dialog is shown fits the panel again.
    content.minimum_size_changed.connect(this, &ModalBase::_clamp_panel);

    auto& actions = _zone<Row>(column.add<Margin>(BESIDE_BAR), ACTIONS_NODE, 12);
    // The tertiary button comes first, so the primary one is last in a row. `_stack_actions` keeps
    // to this order.
    for (const auto& [name, variation] :
        {std::pair(TERTIARY_NODE, "CtaTertiary"), std::pair(PRIMARY_NODE, "CtaPrimary")})
        _zone<Button>(actions, name, "", variation).set_horizontal(Align::FILL, 1);
    actions.hide();
    return content;
}

PanelBox* ModalBase::panel() const
{
    const auto panels = all<PanelBox>();
    return panels.empty() ? nullptr : panels.front();
}

Box* ModalBase::content_box() const
{
    return find<Box>(CONTENT_NODE);
}

Button* ModalBase::primary_button() const
{
    return find<Button>(PRIMARY_NODE);
}

Button* ModalBase::tertiary_button() const
{
    return find<Button>(TERTIARY_NODE);
}

void ModalBase::set_header(std::string header_title, bool closable)
{
    auto* header = find<Control>(HEADER_NODE);
    // A dialog with its own layout may lack this zone, and the call then does nothing.
    if (!header)
        return;
    header->show();
    if (auto* title = find<Label>(TITLE_NODE))
        title->set_text(std::move(header_title));
    if (auto* close = find<Button>(CLOSE_NODE)) {
        close->set_visible(closable);
        close->pressed.connect(this, &ModalBase::dismiss);
    }
    _clamp_panel();
}

void ModalBase::expect_name_in_header()
{
    // The title zone must exist already, so this comes after `lay_out`.
    auto& title = *find<Label>(TITLE_NODE);
    title.set_translated(false);
    title.override_theme("text_size", 20.f);
}

void ModalBase::set_actions(std::string primary_text, std::string tertiary_text, std::string_view primary_icon)
{
    auto* actions = find<Control>(ACTIONS_NODE);
    if (!actions)
        return;
    actions->show();
    // Until this is set, `_stack_actions` leaves the row alone.
    _has_actions = true;
    if (Button* primary = primary_button()) {
        IconCatalog::decorate_button(*primary, std::move(primary_text), primary_icon, 24);
        primary->pressed.connect(this, &ModalBase::_press_primary);
    }
    if (Button* tertiary = tertiary_button()) {
        set_optional_text(*tertiary, std::move(tertiary_text));
        tertiary->pressed.connect(this, &ModalBase::_press_tertiary);
    }
    _clamp_panel();
}

// A dialog that is closing has already been answered.
void ModalBase::_press_primary()
{
    // Unlike the tertiary button, this one doesn't close the dialog by itself.
    if (!_is_closing)
        primary_pressed.emit();
}

void ModalBase::_press_tertiary()
{
    if (_is_closing)
        return;
    // A listener may destroy the dialog. The weak reference is then empty and `dismiss` isn't
    // called.
    const Weak<ModalBase> self(this);
    tertiary_pressed.emit();
    if (self)
        dismiss();
}

/// Gives the buttons their press animation, including buttons that were added since the dialog was last shown. The
/// first time, also gives the panel its surface and shadow.
void ModalBase::_add_juice()
{
    if (auto* juice = find<ButtonJuice>("ButtonJuice"))
        return juice->sweep();
    ButtonJuice::attach(*this, false);
    if (PanelBox* panel = this->panel(); panel && content_box())
        Elevation::apply(*panel, "Surface3", 2, "radius_l");
}

// ---------------------------------------------------------------------------------------------------------------------
// Fitting the panel to the screen

static constexpr float MARGIN = 24, LEAST_MARGIN = 8; ///< above and below the zones

void ModalBase::_clamp_panel()
{
    // A hidden dialog isn't fitted, as `_shown_changed` does so when it opens.
    PanelBox* panel = is_shown() ? this->panel() : nullptr;
    if (!panel)
        return;
    // Kept from the first fit only, because the minimum size is overwritten below. Otherwise a
    // panel that was once narrowed could not grow back on a wider screen.
    if (!_authored_size)
        _authored_size = panel->own_minimum_size();
    const Vec2 view = interface().size();
    const float max_height = MAX_HEIGHT_RATIO * view.y;
    // With a view of 360 × 640, no insets and an authored width of 400, 360 - 32 = 328 is left for
    // the panel, and its height may reach 0.8 * 640 = 512.
    const float available_width = view.x - Responsive::safe_insets().total().x - 2 * SIDE_MARGIN;
    const float width = std::clamp(available_width, 0.0f, _authored_size->x);
    panel->set_minimum_size({width, std::min(_authored_size->y, max_height)});
    const bool is_low = Responsive::height_class() == DisplayMetrics::COMPACT;
    auto* scroll = find<ModalScroll>(SCROLL_NODE);
    _fit_margins(*panel, is_low && !scroll ? LEAST_MARGIN : MARGIN);
    // Comes after the width and the margins, which decide whether the buttons fit side by side,
    // and before the measuring below, as stacked buttons make the panel higher.
    _stack_actions();
    if (scroll) {
        // Measures with as much content as could ever be shown. On a low screen the margins shrink
        // to 16, and then to 8 only if the panel is still too high.
        scroll->set_max_height(max_height);
        for (const float margin : {16.f, LEAST_MARGIN})
            if (is_low && panel->height_for(panel->minimum_width()) > max_height)
                _fit_margins(*panel, margin);
        // Without the content, the panel is as high as its other zones. The content may fill the rest.
        scroll->set_max_height(0);
        // If the other zones take 180 of 512, the content gets 332. If they take more than
        // everything, it gets 0, not a negative height.
        scroll->set_max_height(std::max(max_height - panel->height_for(panel->minimum_width()), 0.0f));
    }
}

/// On a phone in landscape, long content needs the space of the margins. On a narrow phone, wide content does.
void ModalBase::_fit_margins(PanelBox& panel, float margin)
{
    auto* frame = content_box() ? dynamic_cast<Margin*>(&panel.child(0)) : nullptr;
    if (!frame)
        return;
    Sides margins = frame->margins();
    margins.top = margins.bottom = margin;
    margins.left = Responsive::is_narrow() ? 16 : 24;
    margins.right = margins.left - BAR_ROOM;
    frame->set_margins(margins);
    // The gap follows the margin: 24 gives 16, 16 gives 11 and 8 gives 5.
    if (auto* zones = dynamic_cast<Column*>(&frame->child(0)))
        zones->set_gap(std::round(margin * 2 / 3));
}

/// Buttons that don't fit side by side are stacked, with the primary one on top. Long texts may then take two lines.
void ModalBase::_stack_actions()
{
    auto* actions = _has_actions ? find<Box>(ACTIONS_NODE) : nullptr;
    if (!actions)
        return;
    // Starts at minus one gap, as there is one gap fewer than buttons. Widths of 150 and 120 with
    // a gap of 12 need -12 + 162 + 132 = 282.
    float needed = -actions->gap();
    for (Node* child : actions->children())
        if (auto* button = dynamic_cast<Control*>(child); button && button->is_visible())
            needed += button->natural_width() + actions->gap();
    const auto* margin = panel()->child_count() ? dynamic_cast<const Margin*>(&panel()->child(0)) : nullptr;
    // Twice the left margin, because the right one is completed by BAR_ROOM around the actions.
    const float available_width = panel()->own_minimum_size().x - (margin ? 2 * margin->margins().left : 0);
    const auto direction = needed > available_width ? Box::COLUMN : Box::ROW;
    if (actions->direction() == direction)
        return;
    actions->set_direction(direction);
    for (Button* button : actions->all<Button>())
        button->set_wrap(direction == Box::COLUMN);
    if (Button* primary = primary_button())
        actions->move_child(*primary, direction == Box::COLUMN ? 0 : -1);
}

// ---------------------------------------------------------------------------------------------------------------------
// Opening and closing

void ModalBase::enter()
{
    interface().resized.connect(this, &ModalBase::_clamp_panel);
    Responsive::bind(this, &ModalBase::_clamp_panel); // the safe area changes after the size
    // A dialog that is already shown when it enters the tree gets its opening steps here.
    if (is_shown())
        _shown_changed();
}

void ModalBase::leave()
{
    // A dialog removed during its exit animation still delivers its answer through `_dismiss`.
    _finish_closing();
}

bool ModalBase::_may_animate() const
{
    // If this is false, `dismiss` finishes at once and doesn't wait for an animation to end.
    return is_shown() && !Motion::reduced() && tree().time_scale > 0;
}

void ModalBase::_shown_changed()
{
    if (!is_shown()) {
        MotionPresets::restore(*this);
        // Hiding the dialog from elsewhere during the exit animation completes the closing too.
        _finish_closing();
        return;
    }
    _add_juice();
    _clamp_panel();
    if (auto* scroll = find<ModalScroll>(SCROLL_NODE))
        scroll->set_offset({0, 0});
    if (_may_animate())
        MotionPresets::play_enter(*this, MotionPresets::POPUP,
            {.scale_node = panel(), .seconds = OPEN_DURATION, .rest_alpha = 1, .rest_scale = Vec2(1)});
}

void ModalBase::dismiss()
{
    if (_is_closing)
        return;
    // Set before the animation starts, so further presses and taps are ignored while it plays.
    _is_closing = true;
    if (!_may_animate())
        return _finish_closing();
    MotionPresets::play_exit(*this, MotionPresets::POPUP,
        {.scale_node = panel(), .seconds = CLOSE_DURATION, .rest_alpha = 1, .rest_scale = Vec2(1)})
        .finished()
        .connect_once(this, [this] { _finish_closing(); });
}

void ModalBase::_finish_closing()
{
    // The flag is cleared before `_dismiss`, because `hide` leads back here through
    // `_shown_changed`. That second call finds it false and returns.
    if (!std::exchange(_is_closing, false))
        return;
    MotionPresets::restore(*this); // not every dialog is hidden by `_dismiss`
    _dismiss();
}

bool ModalBase::pointer_event(const InputEvent& event)
{
    const auto* scrim = find<Scrim>("Scrim");
    const bool may_close = !_is_closing && can_dismiss_on_outside_click() && !(scrim && scrim->has_just_appeared());
    // Closing takes a press and a release. The press must begin beside the panel, so a drag that
    // starts inside and ends outside leaves the dialog open. The release resets the flag even if
    // closing isn't allowed at that moment.
    if (event.is_tap_down())
        _is_pressed_outside = may_close && panel() && !panel()->covers(to_interface() * event.position);
    else if (event.is_tap_up() && std::exchange(_is_pressed_outside, false) && may_close && !event.is_cancelled)
        dismiss();
    return true;
}
