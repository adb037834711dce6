#pragma once
#include "engine/ui/containers.h"

class Button;
class Label;
class TextArea;

/// Where the player writes: a field that grows with his text, what room is left in it, and a word above it when there
/// is something to say.
class Composer : public Column {
public:
    Composer();
    /// At most this many lines are in sight.
    void set_most_lines(int count);
    /// 0: no limit.
    void set_most_characters(int count);
    void set_enabled(bool enabled);
    bool is_enabled() const;
    /// Nothing more can be written here: only the reason is left.
    void lock(std::string reason);
    bool is_locked() const { return _is_locked; }
    /// "" takes it away.
    void set_status(std::string text);

    const std::string& text() const;
    void set_text(std::string_view text);
    /// Ready to be sent: plain, and never empty. The field is empty by then.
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
