/*
 * Couples a message field with a send button, a character counter and a status line that follow
 * its text. Typing and the setters lead to _refresh, which derives the state of the button and the
 * counter from the field. Enter and the button both lead to _send, which clears the field and
 * hands the plain text to whoever listens to `written`. Locking is final: set_enabled checks the
 * lock, so the field can't become editable again.
 */
#include "game/talk/messages/composer.h"
#include "engine/base/text.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/talk/messages/plain_text.h"

Composer::Composer()
    : Column(6),
      _status(add_part<Label>(*this, "StatusLabel", "", "BodyS")),
      _counter(add<Label>("", "ChatMeta")),
      _row(add<Row>(8)),
      _input(add_part<TextArea>(_row, "MessageInput", "Écrire un message…")),
      _send_button(add_part<IconButton>(_row, "SendButton", "send", "SendButton"))
{
    _status.set_wrap(true);
    _status.hide();
    _counter.set_text_align(HorizontalAlign::RIGHT);
    _input.set_horizontal(Align::FILL, 1);
    _input.set_minimum_size({0, IconButton::TOUCH});
    _input.changed.connect(this, &Composer::_refresh);
    // Enter sends the message. With Shift, it starts a new line.
    _input.set_key_filter([this](const InputEvent& event) {
        if (event.key != Key::ENTER || event.shift)
            return false;
        // A held Enter key repeats. The repeats are still kept from the field, but only the first
        // press sends.
        if (!event.is_repeat)
            _send();
        return true;
    });
    _send_button.set_vertical(Align::END);
    // Pressing the button leaves the focus in the field, so the player can go on typing.
    _send_button.set_focus_mode(FocusMode::NONE);
    _send_button.set_tooltip("Envoyer");
    _send_button.pressed.connect(this, &Composer::_send);
    _refresh();
}

void Composer::set_most_lines(int count)
{
    _input.set_lines(1, count);
}

void Composer::set_most_characters(int count)
{
    _most_characters = count;
    _input.set_most_characters(count);
    _refresh();
}

void Composer::set_enabled(bool enabled)
{
    // Read before the field changes, because is_enabled takes its answer from the field itself.
    const bool was_enabled = is_enabled();
    _input.set_editable(enabled && !_is_locked);
    _refresh();
    const auto* device = find_service<Device>();
    const auto* interface = find_service<Interface>();
    // Only a real change from disabled to enabled takes the focus, and only while no other control
    // has it.
    if (!was_enabled && is_enabled() && device && !device->facts().has_screen_keyboard
        && interface && !interface->focused())
        _input.grab_focus();
}

bool Composer::is_enabled() const
{
    return _input.is_editable();
}

void Composer::lock(std::string reason)
{
    // The flag comes first, because set_enabled and _refresh both read it.
    _is_locked = true;
    set_enabled(false);
    _row.hide();
    _counter.hide();
    _status.set_text_align(HorizontalAlign::CENTER);
    set_status(reason.empty() ? "Conversation fermée" : std::move(reason));
}

void Composer::set_status(std::string text)
{
    set_optional_text(_status, std::move(text));
}

const std::string& Composer::status() const
{
    return _status.text();
}

const std::string& Composer::text() const
{
    return _input.text();
}

void Composer::set_text(std::string_view text)
{
    _input.set_text(text);
    _input.set_caret(text_length(text)); // at the end
    _refresh();
}

void Composer::_refresh()
{
    constexpr double COUNTER_FROM_RATIO = 0.8;
    const bool was_disabled = _send_button.is_disabled();
    _send_button.set_disabled(!is_enabled() || trimmed(text()).empty());
    // Only the change from disabled to enabled is animated, not each further letter.
    if (was_disabled && !_send_button.is_disabled())
        MotionPresets::pop(_send_button, {.amount = 0.12f, .rotation_deg = 0});
    const int length = text_length(text());
    // With a limit of 500, the counter appears at 400 characters and turns red at 500. Without a
    // limit, the ratio test would hold even for an empty field, hence the check for 0.
    _counter.set_visible(_most_characters > 0 && length >= COUNTER_FROM_RATIO * _most_characters && !_is_locked);
    _counter.set_text(fmt::format("{} / {}", length, _most_characters));
    _counter.override_theme("text", Tokens::color(length >= _most_characters ? "accent_danger" : "text_muted"));
}

void Composer::_send()
{
    const std::string text = trimmed(plain_text(_input.text()));
    // Enter gets here even while the button is disabled, so the conditions are tested again.
    if (!is_enabled() || text.empty())
        return;
    // Cleared before the signal, so that a listener can put a text back into the field without
    // losing it.
    set_text("");
    written.emit(text);
}
