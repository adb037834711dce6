#pragma once
#include "engine/base/flow.h"
#include "engine/ui/containers.h"
#include "game/talk/chat/game_chat_manager.h"
#include <map>

class Button;
class Label;
class RichText;
class ScrollView;
class TextField;

/// The chat of a room: the last messages, who has joined or left, and a text field.
class LobbyChatDock : public Column {
public:
    static constexpr const char *UNAVAILABLE_HINT = "Le chat s'ouvre quand la partie est formée.",
                                *WRITE_HINT = "Écrire un message…", *EMPTY_HINT = "Dis bonjour aux autres joueurs.";
    static constexpr int MAX_MESSAGE_LENGTH = 500;
    static constexpr double STATUS_CLEAR_SECONDS = 4;

    LobbyChatDock();
    /// Sets the colours that the players have in this room, by user id.
    void set_name_colors(std::map<std::string, Color> colors);
    /// False if there is nobody to write to.
    void set_available(bool available);
    /// Shows what has happened in the room. Such lines aren't saved.
    void add_system_line(const std::string& text);

    bool is_available() const { return _is_available; }
    /// Returns the log with a line for each message.
    std::string log_text() const;
    TextField& input() const { return _input; }
    std::string status_text() const;

    /// The player wants to open the full chat.
    Signal<> expand_requested;

private:
    void ready() override;
    void _rebuild();
    void _refresh_hint();
    RichText& _add_line();
    void _append(const GameChatMessage& message);
    void _refresh_availability();
    void _refresh_send_button();
    void _send();
    Task<> _show_status(std::string text);

    ScrollView& _scroll;
    Column& _log;
    Label& _hint;
    Label& _status;
    TextField& _input;
    Button& _send_button;
    Button& _expand_button;

    std::map<std::string, Color> _colors;
    Generation _statuses;
    bool _is_available = true;
};
