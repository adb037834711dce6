#pragma once
#include "engine/ui/container.h"
#include "engine/ui/icon.h"
#include "engine/ui/widgets/text_block.h"

class ButtonGroup;

/// A button for finger, mouse and keys. Shows a text, an icon or any controls that are added to it.
///
/// Theme: boxes "normal", "hover", "pressed", "disabled", "focus" (drawn over the others); colours "text" and "icon",
/// each also with the ending "_hover", "_pressed" or "_disabled"; numbers "icon_size" (of the icon's longer side) and
/// "gap"; and as for a TextBlock.
class Button : public Container {
public:
    explicit Button(std::string text = "", std::string variation = "");
    explicit Button(Icon icon, std::string variation = "");

    const std::string& text() const { return _block.text(); }
    /// Ends a press if the button now says something else. Only numbers may change meanwhile, as in a countdown.
    void set_text(std::string text);
    const Icon& icon() const { return _icon; }
    void set_icon(Icon icon);
    void set_text_align(HorizontalAlign align) { _block.set_align(align); }
    /// Allows the button to be narrower than its text, which then ends in an ellipsis.
    void set_cut(bool cut) { _block.set_cut(cut); }
    void set_wrap(bool wrap) { _block.set_wrap(wrap ? TextWrap::WORDS : TextWrap::NONE); }

    bool is_disabled() const { return _is_disabled; }
    void set_disabled(bool disabled);
    /// A toggle stays down when pressed and comes up when pressed again.
    void set_toggle(bool toggle) { _is_toggle = toggle; }
    /// True if a toggle is down. `set_on` emits no signal.
    bool is_on() const { return _is_on; }
    void set_on(bool on);
    /// At most one button of a group is on.
    void set_group(std::shared_ptr<ButtonGroup> group);
    const std::shared_ptr<ButtonGroup>& group() const { return _group; }
    /// True while a finger or the mouse holds the button down.
    bool is_held() const { return _is_held; }
    /// Has the same effect as a press by the player.
    void press();

    Signal<> pressed;
    /// Emitted after a press, not by `set_on`.
    Signal<bool> toggled;
    /// Emitted when `is_held` changes. `released` doesn't imply a press: the finger may have left the button.
    Signal<> held;
    Signal<> released;
    Signal<bool> disabled_changed;

protected:
    /// The theme's box for the current state, or "normal" if there is none.
    const StyleBox& state_box() const;
    /// The theme's colour `name` for the current state, or the one for all states.
    Color state_color(std::string_view name) const;
    void draw_text(Canvas& canvas, const Rect& room) const;
    void draw_focus(Canvas& canvas) const;
    const TextBlock& block() const { return _block; }
    /// The width of what stands before the text, gap included.
    virtual float beside_text() const;

    void arrange() override;
    float content_width() const override;
    float content_natural_width() const override;
    float content_height(float width) const override;
    void draw(Canvas& canvas) override;
    bool pointer_event(const InputEvent& event) override;
    bool key_event(const InputEvent& event) override;
    void hover_change() override { queue_redraw(); }
    void focus_change() override { queue_redraw(); }
    /// Called when the button has been enabled or disabled.
    virtual void disabled_change() { }
    std::string tooltip_text() const override;
    std::string_view theme_type() const override { return "Button"; }

private:
    std::string_view _state_suffix() const;
    /// The space that `box` leaves for icon and text.
    Rect _inside(const StyleBox& box) const;
    Vec2 _icon_size() const;
    void _toggle();
    void _hold(bool is_held);

    TextBlock _block;
    Icon _icon;
    std::shared_ptr<ButtonGroup> _group;
    bool _is_disabled = false;
    bool _is_toggle = false;
    bool _is_on = false;
    bool _is_held = false;
};

/// A group of toggle buttons of which at most one is on.
class ButtonGroup : public Object {
public:
    /// `may_be_empty`: pressing the button that is on switches it off.
    explicit ButtonGroup(bool may_be_empty = false) : _may_be_empty(may_be_empty) { }
    Button* chosen() const;
    const std::vector<Weak<Button>>& buttons() const { return _buttons; }
    /// Emits the button that the player has switched on, or null if none is on any more.
    Signal<Button*> changed;

private:
    friend class Button;
    std::vector<Weak<Button>> _buttons;
    bool _may_be_empty;
};
