#pragma once
#include "engine/ui/container.h"
#include "engine/ui/icon.h"
#include "engine/ui/widgets/text_block.h"

class ButtonGroup;

/// Pressed by finger, mouse or key. Shows a text, an icon or any controls put into it.
///
/// Theme: boxes "normal", "hover", "pressed", "disabled", "focus" (drawn over the others); colours "text" and "icon",
/// either also with "_hover", "_pressed", "_disabled"; numbers "icon_size" (the most), "gap"; and as for a TextBlock.
class Button : public Container {
public:
    explicit Button(std::string text = "", std::string variation = "");
    explicit Button(Icon icon, std::string variation = "");

    const std::string& text() const { return _block.text(); }
    void set_text(std::string text) { _block.set_text(std::move(text)); }
    const Icon& icon() const { return _icon; }
    void set_icon(Icon icon);
    void set_text_align(HorizontalAlign align) { _block.set_align(align); }
    /// May be narrower than its text, which then ends in an ellipsis.
    void set_cut(bool cut) { _block.set_cut(cut); }
    void set_wrap(bool wrap) { _block.set_wrap(wrap ? TextWrap::WORDS : TextWrap::NONE); }

    bool is_disabled() const { return _is_disabled; }
    void set_disabled(bool disabled);
    /// Stays down when pressed, up when pressed again.
    void set_toggle(bool toggle) { _is_toggle = toggle; }
    bool is_toggle() const { return _is_toggle; }
    /// Whether a toggle is down. Setting it is silent.
    bool is_on() const { return _is_on; }
    void set_on(bool on);
    /// Of the buttons in one group at most one is on.
    void set_group(std::shared_ptr<ButtonGroup> group);
    const std::shared_ptr<ButtonGroup>& group() const { return _group; }
    /// A finger or a key holds it down right now.
    bool is_held() const { return _is_held; }
    /// Does all that a press by the player does.
    void press();

    Signal<> pressed;
    /// By the player's action only.
    Signal<bool> toggled;
    Signal<> held;
    Signal<> let_go;

protected:
    /// The theme's box for the present state, else the normal one.
    const StyleBox& state_box() const;
    /// The colour of that name for the present state, else the plain one.
    Color state_color(std::string_view name) const;
    void draw_text(Canvas& canvas, const Rect& room) const;
    void draw_focus(Canvas& canvas) const;
    const TextBlock& block() const { return _block; }
    /// The width taken by what stands before the text.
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
    /// May be pressed now, or no longer.
    virtual void disabled_change() { }
    std::string tooltip_text() const override;
    std::string_view theme_type() const override { return "Button"; }

private:
    std::string_view _state_suffix() const;
    /// The room that a box leaves for icon and text.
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

/// Toggle buttons of which at most one is on.
class ButtonGroup : public Object {
public:
    /// `may_be_empty`: pressing the one that is on turns it off.
    explicit ButtonGroup(bool may_be_empty = false) : _may_be_empty(may_be_empty) { }
    Button* chosen() const;
    const std::vector<Weak<Button>>& buttons() const { return _buttons; }
    /// The player has chosen another; nothing when none is on any more.
    Signal<Button*> changed;

private:
    friend class Button;
    std::vector<Weak<Button>> _buttons;
    bool _may_be_empty;
};
