#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/container.h"
#include "game/connections/online/calls/records.h"

class Avatar;
class Label;
class Speech;

/// One message: own ones at the right, those of others at the left beside their faces. It takes the whole width of its
/// row and makes its bubble as wide as the text needs, whatever list it stands in.
class MessageBubble : public Container {
public:
    enum Delivery { SENT, PENDING, FAILED };
    static constexpr double LONG_PRESS_SECONDS = 0.45;
    static constexpr float TAP_SLOP = 10;

    MessageBubble();
    /// `shows_author`: his face and name. `colors_authors`: the name has the colour that he has everywhere.
    void setup(ChannelMessage message, bool is_own, bool shows_author, bool colors_authors = false);
    const ChannelMessage& message() const { return _message; }
    bool is_own() const { return _is_own; }
    /// The same one, as the back end knows it.
    void update_message(ChannelMessage message);

    // In a conversation, where messages that follow one another are one group
    /// Taps are heard. `shows_names`: above the first bubble of each group.
    void configure_thread(bool shows_names);
    void set_group_position(bool is_first, bool is_last);
    bool is_first_in_group() const { return _is_first; }
    bool is_last_in_group() const { return _is_last; }
    void set_delivery_state(Delivery delivery);
    Delivery get_delivery_state() const { return _delivery; }
    /// What is told under a message that has failed; nothing before.
    const Label* failure_caption() const { return _caption; }

    /// For the chat in a match: without a time, in the colours of its seats; −1 for whoever has none.
    void apply_game_chat_style(int seat, bool is_own, bool is_emote);

    /// The bubble alone, for whoever moves it or listens to what the pointer does there.
    Control& bubble_panel() const;

    /// 0 to 3, always the same for one player; −1 for nobody.
    static int seat_for_author(std::string_view user_id);

    Signal<MessageBubble*> tapped, long_pressed;

protected:
    void arrange() override;
    float content_height(float width) const override;
    void draw(Canvas& canvas) override;
    bool has_point(Vec2 point) const override;
    bool pointer_event(const InputEvent& event) override;
    void language_change() override { _dress(); }

private:
    float _face_size() const;
    Vec2 _speech_size(float width) const;
    void _dress();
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
    bool _hears_taps = false;
    bool _is_pressed = false;
};
