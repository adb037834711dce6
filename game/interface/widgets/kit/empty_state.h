#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/icon.h"

class Button;
class GlyphBox;
class Label;
class Picture;

/// The contents of an empty state. Without an `action`, there is no button.
struct EmptyWords {
    std::string glyph, title, message, action = {};
};

/// Shown in place of an empty list: an owl, hen, hare or tortoise that holds up a sign, a title, a short explanation,
/// and a button that leads on.
class EmptyState : public Center {
public:
    explicit EmptyState(std::string title = "Rien ici", std::string message = "", std::string glyph = "inbox",
        std::string action_text = "");
    void say(EmptyWords words);
    void set_title(std::string title);
    /// Hidden in landscape.
    void set_message(std::string message);
    void set_glyph(std::string glyph);
    /// Shown instead of the glyph. An empty icon brings the glyph back.
    void set_icon(Icon icon);
    /// Empty: no button.
    void set_action_text(std::string action_text);
    /// For areas less than 300 high: shows the sign without the animal, as phones in landscape always do.
    void set_small(bool small);

    Signal<> action_pressed;

protected:
    void enter() override;

private:
    void _lay_out();

    Column& _column;
    Picture& _animal;
    GlyphBox& _glyph;
    Label& _title;
    Label& _message;
    Button& _action;
    bool _is_small = false;
};
