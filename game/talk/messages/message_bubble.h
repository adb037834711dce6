#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/container.h"
#include "game/connections/online/calls/records.h"

class Avatar;
class Label;
class Speech;

/// A message. The player's own ones are at the right, others at the left, next to their author's avatar. Takes the
/// whole width of its row, whatever list contains it, and makes the bubble as wide as the text needs.
class MessageBubble : public Container {
public:
    enum Delivery { SENT, PENDING, FAILED };
    static constexpr double LONG_PRESS_SECONDS = 0.45;
    static constexpr float TAP_SLOP = 10;

    MessageBubble();
    /// `shows_author` adds the author's avatar and name, `colors_authors` shows the name in the author's colour, which
    /// is the same everywhere.
    void setup(ChannelMessage message, bool is_own, bool shows_author, bool colors_authors = false);
    const ChannelMessage& message() const { return _message; }
    bool is_own() const { return _is_own; }
    /// Replaces the message with the same one as the back end has stored it.
    void update_message(ChannelMessage message);

    // In a conversation, where successive messages of an author form a group
    /// Makes the bubble react to taps. `shows_names` shows names above the first bubble of each group.
    void configure_thread(bool shows_names);
    void set_group_position(bool is_first, bool is_last);
    bool is_first_in_group() const { return _is_first; }
    bool is_last_in_group() const { return _is_last; }
    void set_delivery_state(Delivery delivery);
    Delivery get_delivery_state() const { return _delivery; }
    /// Returns the text under a message that has failed, or null if this one has never failed.
    const Label* failure_caption() const { return _caption; }

    /// Changes the look for the chat of a match: without a time, and in the colours of the seat. `seat` is -1 if the
    /// author has none.
    void apply_game_chat_style(int seat, bool is_own, bool is_emote);

    /// Returns only the bubble, for moving it or listening to its pointer events.
    Control& bubble_panel() const;

    /// Returns 0 to 3, always the same for the same player, or -1 for an empty id.
    static int seat_for_author(std::string_view user_id);

    Signal<MessageBubble*> tapped, long_pressed;

protected:
    void arrange() override;
    float content_height(float width) const override;
    void draw(Canvas& canvas) override;
    bool has_point(Vec2 point) const override;
    bool pointer_event(const InputEvent& event) override;
    void language_change() override { _update_look(); }

private:
    float _face_size() const;
    Vec2 _speech_size(float width) const;
    void _update_look();
    void _show_face(int seat);
    std::string _author() const;
    std::string _time() const;
    void _press_long();

    Speech& _speech;
    Avatar* _face = nullptr;
    Label* _caption = nullptr;
    ChannelMessage _message;
    Delivery _delivery = SENT;
    int _match_seat = -1;
    float _gap_above = 0;
    bool _is_own = false;
    bool _shows_names = true;
    bool _colors_authors = false;
    bool _is_first = true, _is_last = true;
    bool _is_in_match = false;
    bool _is_emote = false;

    Timer _long_press;
    Vec2 _pressed_at{0};
    bool _reacts_to_taps = false;
    bool _is_pressed = false;
};
