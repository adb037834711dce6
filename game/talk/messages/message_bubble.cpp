/*
 * Shows one message of a conversation or a match as a bubble, with a face, a name and a sign of
 * failure where needed. The setters store what they are given, and _update_look derives the whole
 * look from it, so they can be called again at any time. content_height and arrange both measure
 * with _speech_size, so the reserved height matches the layout. Taps and long presses share
 * _is_pressed, and whichever clears it first wins.
 */
#include "game/talk/messages/message_bubble.h"
#include "engine/base/random.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/label.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/theme/ink.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/ludo/rules/player_palette.h"
#include "game/talk/messages/days.h"
#include "game/talk/messages/plain_text.h"
#include "game/talk/messages/speech.h"
#include <glm/geometric.hpp>

// draw, _speech_size and arrange share these sizes, so that the badge fits into the room left for
// it.
static constexpr float GAP = 8, BADGE = 22, CAPTION_GAP = 3;

MessageBubble::MessageBubble() : _speech(add<Speech>())
{
    _long_press.timeout.connect(this, [this] {
        // Does nothing if the press has ended or moved away. Clearing the flag keeps the later
        // release from also counting as a tap.
        if (std::exchange(_is_pressed, false) && is_shown())
            _press_long();
    });
}

Control& MessageBubble::bubble_panel() const
{
    return _speech;
}

int MessageBubble::seat_for_author(std::string_view user_id)
{
    // An FNV-1a hash, which wraps at 32 bits. It depends only on the id, so an author gets the
    // same color in every conversation and after a restart.
    std::uint32_t mixed = 2166136261u;
    for (const char letter : user_id)
        mixed = (mixed ^ static_cast<unsigned char>(letter)) * 16777619u;
    // Seats start at 0, and -1 stands for no seat and thus no color.
    return user_id.empty() ? -1 : int(Random(mixed).below(BoardConfig::PLAYER_COUNT));
}

// Content -------------------------------------------------------------------------------------------------------------

void MessageBubble::setup(ChannelMessage message, bool is_own, bool shows_author, bool colors_authors)
{
    _message = std::move(message);
    _is_own = is_own;
    // Only a first value: set_group_position replaces it once the neighbors are known.
    _is_first = shows_author;
    _colors_authors = colors_authors;
    _update_look();
}

void MessageBubble::update_message(ChannelMessage message)
{
    _message = std::move(message);
    _update_look();
}

void MessageBubble::configure_thread(bool shows_names)
{
    _shows_names = shows_names;
    // Until this is called, pointer_event ignores all input.
    _reacts_to_taps = true;
    _update_look();
}

void MessageBubble::set_group_position(bool is_first, bool is_last)
{
    constexpr float GROUP_GAP = 10, STACK_GAP = 2;
    const float gap = is_first ? GROUP_GAP : STACK_GAP;
    // The gap is compared too, because it can differ from its initial value even when both flags
    // are already right.
    if (is_first == _is_first && is_last == _is_last && gap == _gap_above)
        return;
    _is_first = is_first;
    _is_last = is_last;
    _gap_above = gap;
    content_changed();
    _update_look();
}

void MessageBubble::set_delivery_state(Delivery delivery)
{
    if (std::exchange(_delivery, delivery) == delivery)
        return;
    // The caption is made at the first failure and then only hidden. content_height relies on it
    // while the state is FAILED. Its alignment is set just once, so _is_own must be known by then.
    if (delivery == FAILED && !_caption) {
        _caption = &add<Label>("Non envoyé · Toucher pour réessayer", "ChatMeta");
        _caption->override_theme("text", Color{1, 0.45f, 0.4f});
        _caption->set_wrap(true);
        _caption->set_text_align(_is_own ? HorizontalAlign::RIGHT : HorizontalAlign::LEFT);
    }
    if (_caption)
        _caption->set_visible(delivery == FAILED);
    content_changed();
    _update_look();
}

void MessageBubble::apply_game_chat_style(int seat, bool is_own, bool is_emote)
{
    _is_in_match = true;
    // An invalid seat becomes -1, which leaves the bubble without seat colors.
    _match_seat = BoardConfig::is_seat(seat) ? seat : -1;
    _is_own = is_own;
    _is_emote = is_emote;
    content_changed();
    _update_look();
}

std::string MessageBubble::_author() const
{
    return service<PlayerIdentity>().resolve(_message.sender_id, _message.username);
}

std::string MessageBubble::_time() const
{
    if (_is_in_match)
        return "";
    // While the message is being sent, this takes the place of the time.
    return _delivery == PENDING ? tr("Envoi…") : clock_label(_message.created_at_ms);
}

/// Updates all parts to the current message and state.
void MessageBubble::_update_look()
{
    constexpr float EMOTE_FONT_SIZE = 30, JUMBO_FONT_SIZE = 40, PENDING_OPACITY = 0.72f;
    const auto& palette = PlayerPalette::shared();
    const bool is_jumbo = _is_emote || is_emoji_only(_message.text);
    const bool has_seat_colors = _is_in_match && _is_own && _match_seat >= 0 && !is_jumbo;
    // A match uses the real seat. A conversation derives one from the author's id, but only if
    // authors have colors.
    const int seat = _is_in_match ? _match_seat : _colors_authors ? seat_for_author(_message.sender_id) : -1;

    Speech::Look look;
    if (_is_in_match)
        look.padding = Sides::both(10, 6);
    else if (is_jumbo)
        look.padding = Sides::both(2, 0);
    if (is_jumbo)
        look.text_size = _is_emote ? EMOTE_FONT_SIZE : JUMBO_FONT_SIZE;
    if (seat >= 0)
        look.author = palette.light(seat);
    // The accent text color suits the usual bubble of the player. Bare emojis and panels in seat
    // colors keep the default text color.
    if (_is_own && !is_jumbo && !has_seat_colors)
        look.text = Tokens::color("text_on_accent");
    look.is_time_below = is_jumbo;
    // Only the first bubble of a group names its author, and the player's own bubbles never do.
    const bool shows_name = !_is_own && _is_first && _shows_names;
    _speech.show({shows_name ? plain_text(_author()) : "", plain_text(_message.text), _time()}, look);
    _speech.set_opacity(_delivery == PENDING ? PENDING_OPACITY : 1);
    // Bare emojis win over everything else. Otherwise, the last bubble of a group has its own
    // shape on either side.
    _speech.set_variation(is_jumbo ? "ChatBubbleBare"
            : _is_own              ? _is_last ? "ChatBubbleOut" : "ChatBubbleOutStack"
            : _is_last             ? "ChatBubbleIn"
                                   : "ChatBubbleInStack");
    if (has_seat_colors)
        _speech.override_theme("panel", StyleBox::flat(palette.dark(seat), 12));
    _show_face(seat);
    queue_redraw();
}

float MessageBubble::_face_size() const
{
    // This doesn't depend on _is_first: later bubbles of a group keep the width of the face free,
    // so that they line up with the first.
    return _is_own ? 0 : _is_in_match ? Avatar::S24 : Avatar::S32;
}

void MessageBubble::_show_face(int seat)
{
    const bool is_shown = !_is_own && _is_first;
    // Made only when first needed, so later bubbles of a group and the player's own don't carry a
    // hidden face.
    if (is_shown && !_face)
        _face = &add<Avatar>();
    if (!_face)
        return;
    _face->set_visible(is_shown);
    _face->set_avatar_size(_is_in_match ? Avatar::S24 : Avatar::S32);
    _face->set_seat_id(seat);
    _face->set_identity(_author());
    _face->set_user_id(_message.sender_id);
}

void MessageBubble::draw(Canvas& canvas)
{
    if (_delivery != FAILED)
        return;
    // The center lies 8 + 11 = 19 to the left of the bubble, halfway down.
    const Vec2 middle(_speech.position().x - GAP - BADGE / 2, _speech.rect().center().y);
    canvas.disc(middle, BADGE / 2, Tokens::color("accent_danger"));
    const TextLayout sign(
        "!", {.font = theme_font("text", "ChatAuthor"), .size = theme_number("text_size", "ChatAuthor")});
    canvas.layout(sign, middle - sign.size() * 0.5f, ink::WHITE);
}

// Layout --------------------------------------------------------------------------------------------------------------

Vec2 MessageBubble::_speech_size(float width) const
{
    constexpr float MAX_RATIO = 0.85f, MAX_BUBBLE_WIDTH = 560;
    const float beside = _is_own ? 0 : _face_size() + GAP;
    // An own bubble in a width of 400 may take 0.85 * 400 = 340. If it has failed, the badge and
    // its gap take 30 first, which leaves 0.85 * 370 = 314.5. In a width of 800, the limit of 560
    // applies.
    const float room = width - beside - (_delivery == FAILED ? BADGE + GAP : 0);
    return _speech.size_within(std::min(MAX_RATIO * room, MAX_BUBBLE_WIDTH));
}

float MessageBubble::content_height(float width) const
{
    const float caption = _delivery == FAILED ? CAPTION_GAP + _caption->height_for(width) : 0;
    // The face can be taller than a short text, but it only counts where it is shown, in the first
    // bubble of a group.
    return _gap_above + std::max(_speech_size(width).y, _is_first ? _face_size() : 0) + caption;
}

void MessageBubble::arrange()
{
    const Vec2 speech = _speech_size(size().x);
    // Own bubbles end at the right edge, and the others start after the face.
    put(_speech, {{_is_own ? size().x - speech.x : _face_size() + GAP, _gap_above}, speech});
    if (_face)
        put(*_face, {{0, _gap_above}, Vec2(_face_size())});
    if (_caption)
        put(*_caption, {{0, _gap_above + speech.y + CAPTION_GAP}, {size().x, _caption->height_for(size().x)}});
}

// Input ---------------------------------------------------------------------------------------------------------------

/// Returns true for the bubble and, if the message has failed, for the text below it: "touch to try again".
bool MessageBubble::has_point(Vec2 point) const
{
    // After a failure, the whole width from the top of the bubble downwards counts, which includes
    // the badge.
    return _speech.rect().contains(point) || (_delivery == FAILED && point.y > _speech.position().y);
}

bool MessageBubble::pointer_event(const InputEvent& event)
{
    if (!_reacts_to_taps)
        return false;
    if (event.kind == InputEvent::Kind::PRESS && event.button == PointerButton::RIGHT) {
        // Ends any press that has begun, so that its release doesn't emit a tap as well.
        _is_pressed = false;
        _press_long();
        return true;
    }
    if (event.is_tap_down()) {
        _is_pressed = true;
        _pressed_at = event.position;
        _long_press.start(LONG_PRESS_SECONDS, false, Pace::REAL);
        return true;
    }
    const bool is_near = glm::distance(event.position, _pressed_at) <= TAP_SLOP;
    // Moving too far ends the press for good, and coming back doesn't revive it, so a drag never
    // counts as a tap.
    if (event.kind == InputEvent::Kind::MOVE)
        _is_pressed &= is_near;
    else if (event.is_tap_up() && std::exchange(_is_pressed, false) && is_near && !event.is_cancelled)
        tapped.emit(this);
    return false;
}

void MessageBubble::_press_long()
{
    MotionPresets::pop(_speech);
    long_pressed.emit(this);
}
