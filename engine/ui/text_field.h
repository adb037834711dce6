#pragma once
#include "engine/ui/control.h"
#include "engine/ui/icon.h"
#include "engine/ui/text_device.h"

class TextEditor;

/// A line of text that the player writes. Never translated.
///
/// Theme: boxes "normal", "focus", "disabled"; colours "text", "placeholder", "selection", "caret"; font "text"; number
/// "text_size".
class TextField : public Control {
public:
    explicit TextField(std::string placeholder = "");
    ~TextField() override;

    std::string text() const;
    /// Silent, also within `changed`; keeps the caret where it was as far as there is text.
    void set_text(std::string_view text);
    void set_placeholder(std::string text);
    /// In characters as the player sees them; 0: no limit.
    void set_most_characters(int count);
    /// Shows dots; cannot be copied.
    void set_masked(bool masked);
    bool is_masked() const { return _is_masked; }
    void set_editable(bool editable);
    bool is_editable() const { return _is_editable; }
    void set_keyboard(KeyboardHint hint) { _keyboard = hint; }
    KeyboardHint keyboard() const { return _keyboard; }
    void set_text_align(HorizontalAlign align);
    /// A cross that empties the field.
    void set_clear_button(bool shown);
    /// Decoration at the right edge.
    void set_icon(Icon icon);
    /// Hears of keys before the field acts on them; true: used.
    void set_key_filter(std::function<bool(const InputEvent&)> filter) { _key_filter = std::move(filter); }

    // Caret, counted in characters
    int caret() const;
    void set_caret(int character);
    void select(int from, int to);
    void select_all();
    std::string selected_text() const;
    /// An input method is at work: its Enter is not the field's.
    bool is_composing() const;

    /// By the player's action only.
    Signal<std::string> changed;
    /// Enter was pressed.
    Signal<std::string> submitted;

protected:
    float content_width() const override;
    float content_height(float width) const override;
    void draw(Canvas& canvas) override;
    bool pointer_event(const InputEvent& event) override;
    bool key_event(const InputEvent& event) override;
    void focus_change() override;
    void resize() override;
    void process(double seconds) override;
    void theme_change() override;
    void language_change() override { queue_redraw(); }
    std::string_view theme_type() const override { return "TextField"; }

    virtual bool has_many_lines() const { return false; }
    /// The field's text as it is laid out, in `text_rect`.
    const TextLayout& layout() const;
    Rect text_rect() const;
    TextStyle style() const;
    void edited();

private:
    void _forget();
    void _keep_caret_in_sight();
    void _show_keyboard();

    std::unique_ptr<TextEditor> _editor;
    mutable std::optional<TextLayout> _layout;
    std::function<bool(const InputEvent&)> _key_filter;
    std::string _placeholder;
    Icon _icon;
    Vec2 _scroll{0};
    double _blink = 0;
    KeyboardHint _keyboard = KeyboardHint::TEXT;
    HorizontalAlign _text_align = HorizontalAlign::LEFT;
    bool _is_masked = false;
    bool _is_editable = true;
    bool _has_clear_button = false;
    bool _is_selecting = false;
};

/// A text of many lines that the player writes; grows with it as far as it is let.
class TextArea : public TextField {
public:
    explicit TextArea(std::string placeholder = "");
    /// The height wanted: at least and at most that many lines.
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
