#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/icon.h"

class Button;
class GlyphBox;
class Label;
class Picture;

/// What an empty state says; without an `action` it has no button.
struct EmptyWords {
    std::string glyph, title, message, action = {};
};

/// What a list shows when it has nothing to list: a sign that owl, hen, hare or tortoise holds up, a title, a word of
/// explanation and a way out.
class EmptyState : public Center {
public:
    explicit EmptyState(std::string title = "Rien ici", std::string message = "", std::string glyph = "inbox",
        std::string action_text = "");
    void say(EmptyWords words);
    void set_title(std::string title);
    /// Left out on low screens.
    void set_message(std::string message);
    void set_glyph(std::string glyph);
    /// Shown in place of the glyph, until an empty one is given.
    void set_icon(Icon icon);
    /// No button for an empty text.
    void set_action_text(std::string action_text);
    /// For frames under 300 high: nobody holds the sign. So it is on phones in landscape.
    void set_small(bool small);

    Signal<> action_pressed;

protected:
    void enter() override;

private:
    void _lay_out();

    Column& _column;
    Picture& _holder;
    GlyphBox& _glyph;
    Label& _title;
    Label& _message;
    Button& _action;
    bool _is_small = false;
};
