#pragma once
#include "engine/ui/containers.h"

class Button;
class Label;
class TextArea;

/// The input for messages: a field that grows with the text, the number of characters when it gets close to the limit,
/// and a status text above.
class Composer : public Column {
public:
    Composer();
    /// Sets how many lines are visible at most.
    void set_most_lines(int count);
    /// 0: no limit.
    void set_most_characters(int count);
    /// With a hardware keyboard, the field also gets the focus, so that the player can write at once.
    void set_enabled(bool enabled);
    bool is_enabled() const;
    /// Replaces the field with the reason why nothing can be written any more.
    void lock(std::string reason);
    bool is_locked() const { return _is_locked; }
    /// "" hides it.
    void set_status(std::string text);
    const std::string& status() const;

    const std::string& text() const;
    void set_text(std::string_view text);
    /// The text to send, which is plain and never empty. The field has been cleared.
    Signal<std::string> written;

private:
    void _refresh();
    void _send();

    Label& _status;
    Label& _counter;
    Row& _row;
    TextArea& _input;
    Button& _send_button;
    int _most_characters = 0;
    bool _is_locked = false;
};
