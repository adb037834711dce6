/*
 * Shows the chat of a room and sends what the player writes. Messages come from GameChatManager,
 * one by one through _append or all together through _rebuild, while system lines exist only in
 * the log. Whether the player can write depends on both set_available and the manager's read-only
 * state, which _refresh_availability combines and passes on to the field and the buttons.
 */
#include "game/community/lobby/lobby_chat_dock.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/rich_text.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/text_field.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/hud/seats/voice_controls.h"

static constexpr Color OWN_NAME{1, 0.82f, 0.28f}, OTHER_NAME{0.78f, 0.84f, 0.95f};

static GameChatManager& _chat()
{
    return service<GameChatManager>();
}

// The hint is the first child of the log, and the methods below rely on that. Both buttons find
// their row through _input, so _input must be declared before them.
LobbyChatDock::LobbyChatDock()
    : Column(6),
      _scroll(add<ScrollView>()),
      _log(_scroll.add<Column>(2)),
      _hint(_log.add<Label>(EMPTY_HINT, "BodyS")),
      _status(add_part<Label>(*this, "ChatStatus", "", "Caption")),
      _input(add_part<TextField>(add<Row>(6), "ChatInput", WRITE_HINT)),
      _send_button(add_part<IconButton>(*_input.parent(), "ChatSend", "send")),
      _expand_button(add_part<IconButton>(*_input.parent(), "ChatExpand", "chat"))
{
    _scroll.set_vertical(Align::FILL, 1);
    _scroll.set_follows_end(true);
    _hint.set_wrap(true);
    _hint.set_opacity(0.65f);
    _status.set_wrap(true);
    _status.hide();
    _input.set_horizontal(Align::FILL, 1);
    _input.set_most_characters(MAX_MESSAGE_LENGTH);
    _input.changed.connect(this, &LobbyChatDock::_refresh_send_button);
    _input.submitted.connect(this, &LobbyChatDock::_send);
    _send_button.set_tooltip("Envoyer");
    _send_button.pressed.connect(this, &LobbyChatDock::_send);
    _expand_button.set_tooltip("Ouvrir le chat complet : émotes, phrases rapides");
    _expand_button.pressed.connect(this, [this] { expand_requested.emit(); });
}

void LobbyChatDock::ready()
{
    GameChatManager& chat = _chat();
    // A message is on screen as soon as it arrives, so it counts as read.
    chat.message_received.connect(this, [this, &chat](const GameChatMessage& message) {
        _append(message);
        chat.mark_read();
    });
    chat.history_reset.connect(this, &LobbyChatDock::_rebuild);
    chat.send_failed.connect(this, [this](const std::string& text) { _show_status(text); });
    chat.read_only_changed.connect(this, &LobbyChatDock::_refresh_availability);
    VoiceControls::add_microphone(*_input.parent(), 0, true);
    _expand_button.set_visible(scenes::exists(GameChatManager::PANEL_SCENE));
    _status.override_theme("text", Tokens::color("accent_warning"));
    // Fills in the messages that arrived before the dock existed.
    _rebuild();
    _refresh_availability();
}

// ---------------------------------------------------------------------------------------------------------------------
// Messages

void LobbyChatDock::set_name_colors(std::map<std::string, Color> colors)
{
    // Lines keep the colour with which they were added. Only the first colours cause a rebuild;
    // later ones apply to new lines. A rebuild also removes the system lines, since the manager
    // doesn't have them.
    const bool are_first = _colors.empty() && !colors.empty();
    _colors = std::move(colors);
    if (are_first)
        _rebuild();
}

void LobbyChatDock::_rebuild()
{
    for (RichText* line : _log.all<RichText>())
        line->queue_free();
    for (const GameChatMessage& message : _chat().get_messages())
        _append(message);
    _refresh_hint();
}

void LobbyChatDock::_refresh_hint()
{
    // A single child means that only the hint itself is left.
    _hint.set_visible(_is_available && _log.child_count() == 1);
}

RichText& LobbyChatDock::_add_line()
{
    constexpr int MOST_LINES = 120;
    // The count includes the hint at index 0, so index 1 is the oldest line. With 120 lines there
    // are 121 children: the oldest is removed before the new one is added, and the log stays at
    // 120 lines.
    if (_log.child_count() > MOST_LINES)
        _log.child(1).queue_free();
    auto& line = _log.add<RichText>("BodyS");
    // Players' own words mustn't be looked up as translation keys.
    line.set_translated(false);
    _refresh_hint();
    return line;
}

void LobbyChatDock::_append(const GameChatMessage& message)
{
    const auto& identity = service<PlayerIdentity>();
    const auto found = _colors.find(message.sender_id);
    // The player's own name keeps its colour even if the room has assigned them another. Players
    // without an assigned colour get OTHER_NAME.
    const Color color = identity.is_me(message.sender_id) ? OWN_NAME
        : found == _colors.end()                          ? OTHER_NAME
                                                          : found->second;
    RichText& line = _add_line();
    line.append({identity.resolve(message.sender_id, message.display_name), color, true});
    // An emote appears as its id and a quick phrase in the reader's language; anything else stays
    // as it was written.
    line.append("  "
        + (message.kind == "emote"        ? message.id
                : message.kind == "quick" ? tr(message.text)
                                          : message.text));
}

void LobbyChatDock::add_system_line(const std::string& text)
{
    if (!text.empty())
        _add_line().append({text, Color().with_alpha(0.55f)});
}

std::string LobbyChatDock::log_text() const
{
    std::string text;
    // System lines are included, and each line ends with a line break.
    for (const RichText* line : _log.all<RichText>())
        text += line->shown_text() + "\n";
    return text;
}

// ---------------------------------------------------------------------------------------------------------------------
// Writing

void LobbyChatDock::set_available(bool available)
{
    if (std::exchange(_is_available, available) == available)
        return;
    _refresh_hint();
    _refresh_availability();
}

void LobbyChatDock::_refresh_availability()
{
    // Both conditions are needed to write, but the full chat can still be opened when the chat is
    // read-only.
    const bool is_open = _is_available && !_chat().is_read_only();
    _input.set_editable(is_open);
    _input.set_placeholder(is_open ? WRITE_HINT : UNAVAILABLE_HINT);
    if (!is_open)
        _input.release_focus();
    _expand_button.set_disabled(!_is_available);
    // Comes after set_editable, as the send button depends on whether the field is editable.
    _refresh_send_button();
}

void LobbyChatDock::_refresh_send_button()
{
    _send_button.set_disabled(!_input.is_editable() || trimmed(_input.text()).empty());
}

void LobbyChatDock::_send()
{
    const std::string text = trimmed(_input.text());
    // Checked again because `submitted` from the field gets here without the send button, whose
    // disabled state therefore isn't enough.
    if (text.empty() || !_input.is_editable())
        return;
    // The field is emptied before the outcome is known. A failure arrives later through
    // send_failed and appears in the status line.
    _input.set_text("");
    _refresh_send_button();
    _chat().send_text(text);
}

std::string LobbyChatDock::status_text() const
{
    return _status.text();
}

// The text is taken by value because it must outlive the caller's string while the coroutine runs.
Task<> LobbyChatDock::_show_status(std::string text)
{
    const auto showing = _statuses.begin();
    set_optional_text(_status, text);
    co_await seconds(STATUS_CLEAR_SECONDS);
    // Only the latest message may clear the line. If one appears at 0 s and another at 3 s, the
    // first wait ends at 4 s and changes nothing; the second clears the line at 7 s.
    if (showing.is_current())
        set_optional_text(_status, "");
}
