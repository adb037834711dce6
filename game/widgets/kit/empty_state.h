#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/icon.h"

class Button;
class GlyphBox;
class Label;

/// What a list shows when it has nothing to list: an icon, a title, a word of explanation and a way out.
class EmptyState : public Center {
public:
    explicit EmptyState(std::string title = "Rien ici", std::string message = "", std::string glyph = "inbox",
        std::string action_text = "");
    void set_title(std::string title);
    /// Left out on low screens.
    void set_message(std::string message);
    void set_glyph(std::string glyph);
    /// Shown in place of the glyph, until an empty one is given.
    void set_icon(Icon icon);
    /// No button for an empty text.
    void set_action_text(std::string action_text);

    Signal<> action_pressed;

protected:
    void enter() override;

private:
    void _refresh_message();

    Column& _column;
    GlyphBox& _glyph;
    Label& _title;
    Label& _message;
    Button& _action;
};
