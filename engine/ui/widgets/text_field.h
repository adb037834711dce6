#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/control.h"
#include "engine/ui/icon.h"
#include "engine/ui/widgets/text_editor.h"

/// A line of text that the player writes. It is never translated.
///
/// Theme: boxes "normal", "focus", "disabled"; colours "text", "placeholder", "selection", "caret"; font "text"; number
/// "text_size".
class TextField : public Control {
public:
    explicit TextField(std::string placeholder = "");

    const std::string& text() const { return _editor.text(); }
    /// Emits no signal, so it may be called by handlers of `changed`. Keeps the caret in place if the text is long
    /// enough.
    void set_text(std::string_view text);
    void set_placeholder(std::string text);
    const std::string& placeholder() const { return _placeholder; }
    /// Counts like the server, where an emoji may be several characters. 0: no limit.
    void set_most_characters(int count);
    /// Shows dots instead of the text and doesn't allow copying.
    void set_masked(bool masked);
    void set_editable(bool editable);
    bool is_editable() const { return _is_editable; }
    void set_keyboard(KeyboardKind kind) { _keyboard = kind; }
    KeyboardKind keyboard() const { return _keyboard; }
    void set_text_align(HorizontalAlign align);
    /// Shows a cross that empties the field.
    void set_clear_button(bool shown);
    /// A decoration at the right edge.
    void set_icon(Icon icon);
    /// Called for each key before the field handles it. Return true to consume the event.
    void set_key_filter(std::function<bool(const InputEvent&)> filter) { _key_filter = std::move(filter); }

    // Caret: positions are counted in characters as the player sees them
    int caret() const { return _editor.caret(); }
    void set_caret(int character);
    void select(int from, int to);
    void select_all() { select(0, _editor.count()); }
    std::string selected_text() const { return _editor.selected_text(); }
    /// True while an input method is composing text. Enter is then meant for it, not for the field.
    bool is_composing() const { return _editor.is_composing(); }
    /// The lines as they are shown.
    const TextLayout& layout() const;

    /// Emitted for changes by the player only.
    Signal<std::string> changed;
    /// Emitted when the player presses Enter.
    Signal<std::string> submitted;

protected:
    float content_width() const override;
    float content_height(float width) const override;
    void draw(Canvas& canvas) override;
    bool pointer_event(const InputEvent& event) override;
    bool key_event(const InputEvent& event) override;
    void focus_change() override;
    void resize() override;
    void theme_change() override { _scroll_to_caret(); }
    bool has_point(Vec2 point) const override;
    std::string_view theme_type() const override { return "TextField"; }

    virtual bool has_many_lines() const { return false; }
    const TextLayout& layout_at(float width) const;
    const Sides& margin() const { return theme_box("normal").margin; }

private:
    Rect _text_rect() const;
    /// The area of the icon or the cross.
    Rect _icon_rect() const;
    /// The area in which a press hits the cross.
    Rect _clear_rect() const;
    bool _shows_cross() const { return _has_clear_button && _is_editable && !text().empty(); }
    /// How far a line that is shorter than the field is moved to the right by its alignment.
    float _indent() const;
    TextStyle _style() const;
    void _draw_text(Canvas& canvas);

    bool _handle_edit_key(const InputEvent& event);
    bool _handle_caret_key(const InputEvent& event);
    bool _type(std::string_view text);
    bool _copy(bool cut);
    void _paste();
    void _show_menu(Vec2 at);

    /// Called when the player has changed the text.
    void _edited();
    void _text_changed();
    void _caret_moved();
    void _scroll_to_caret();
    void _start_text_input();
    int _character_at(Vec2 point) const;
    void _select_word(Vec2 point);

    TextEditor _editor;
    mutable std::optional<TextLayout> _layout;
    mutable float _layout_width = 0;
    mutable unsigned _layout_version = 0;
    std::function<bool(const InputEvent&)> _key_filter;
    std::string _placeholder;
    Icon _icon;
    Vec2 _scroll{0};
    Timer _blink, _long_press;
    Vec2 _pressed_at{0};
    int _most_characters = 0;
    KeyboardKind _keyboard = KeyboardKind::TEXT;
    HorizontalAlign _text_align = HorizontalAlign::LEFT;
    bool _is_masked = false;
    bool _is_editable = true;
    bool _has_clear_button = false;
    bool _is_pressed = false;
    bool _has_selected_word = false; ///< by a double click: small movements don't change the selection
    bool _shows_caret = false;
    bool _has_place = false; ///< true after the first layout
};

/// A text of several lines that the player writes. Its height grows with the text.
class TextArea : public TextField {
public:
    explicit TextArea(std::string placeholder = "");
    /// The least and the greatest height, in lines. `most` 0: no limit.
    void set_lines(int least, int most);
    int line_count() const { return layout().line_count(); }
    float line_height() const { return layout().line_height(); }

protected:
    bool has_many_lines() const override { return true; }
    float content_height(float width) const override;
    std::string_view theme_type() const override { return "TextArea"; }

private:
    int _least_lines = 3;
    int _most_lines = 0;
};
