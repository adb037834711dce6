#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/long_list.h"
#include "game/talk/messages/thread_row.h"
#include <deque>

class IconButton;
class Label;
class NotificationBadge;
class ScrollView;

/// A message in a conversation, with its state of delivery.
struct ThreadMessage : ChannelMessage {
    MessageBubble::Delivery delivery = MessageBubble::SENT;
};

/// The messages of a conversation, in the back end's order, which is the same for everybody. Messages that the back end
/// hasn't confirmed yet are at the end.
///
/// Shows the newest message and follows new ones. While the player reads older messages, new ones don't move the view:
/// a button shows their number and leads back to the end.
class MessageThread : public Control {
public:
    using Messages = std::deque<ThreadMessage>;

    MessageThread();
    /// Shows the names of others above their messages, each in its own colour.
    void set_names_authors(bool names) { _names_authors = names; }
    /// Sets the text above the first message.
    void set_history_header(std::string text);

    // Messages
    const Messages& messages() const { return _messages; }
    /// Replaces all messages and shows the newest one.
    void show_all(Messages messages);
    /// Replaces all sent messages with a page, except for newer ones.
    void begin_with(const std::vector<ChannelMessage>& page);
    /// Adds a page from before the first message. Returns how many messages were added.
    int insert_older_page(const std::vector<ChannelMessage>& page);
    /// Inserts a message at its place, unless it is there already. `is_live` is true if it has just arrived.
    void receive(const ChannelMessage& message, bool is_live);
    /// Returns the number of the newest sent message, or 0 if there is none.
    std::int64_t newest_number() const;
    const ThreadMessage* newest_sent() const;
    /// True if no message is missing between that number and the newest one.
    bool is_whole_since(std::int64_t number) const;

    // The player's own messages, identified by their reference until they are sent
    /// `is_new` is true if the player has just written the message. The view then goes to it.
    void write(ThreadMessage message, bool is_new);
    /// Returns false if there is no such message.
    bool set_delivery(const std::string& reference, MessageBubble::Delivery delivery);
    /// Marks the message as sent, with the id, time and number that the back end has given it.
    void confirm(const std::string& reference, const SentMessage& sent);
    void remove(const std::string& reference);

    // Unread messages
    /// Draws a line above the first message that the player hasn't read.
    void add_unread_separator(std::int64_t last_read_at_ms);
    void remove_unread_separator();

    // The view
    ScrollView& view() const { return _view; }
    bool is_near_bottom() const;
    void scroll_to_bottom(bool smooth);
    /// Scrolls to the separator above the unread messages, or to the bottom if there is none.
    void scroll_to_unread();
    struct Place {
        std::int64_t number = 0; ///< of the first visible message
        float y = 0; ///< how far its upper edge is below that of the view
    };
    /// Returns what the player is reading, or nothing at the end.
    std::optional<Place> place() const;
    void scroll_to(const Place& place);

    /// The view is close to the first messages, so older ones are needed.
    Signal<> beginning_near;
    /// The player sees the newest message.
    Signal<> caught_up;
    Signal<MessageBubble*> tapped, long_pressed;

private:
    std::size_t _sent_count() const;
    std::size_t _place_of(std::int64_t number) const;
    int _unsent(const std::string& reference) const;
    void _insert(std::size_t at, ThreadMessage message);
    void _erase(std::size_t at);
    void _mark_sent(int unsent, const ChannelMessage& sent);
    std::int64_t _find_first_unread(std::int64_t last_read_at_ms) const;

    // Rows
    std::unique_ptr<Control> _make_row(int row);
    ThreadRow* _row(int row) const;
    bool _continues(std::size_t at) const;
    bool _is_first_unread(std::size_t at) const;
    ThreadRow::Heads _heads(std::size_t at) const;
    void _fit_rows_around(std::size_t at);
    void _fit_row(std::size_t at);

    // The view
    void _animate_entry(std::size_t at, float former_offset);
    void _glide(float distance);
    void _on_scrolled();
    void _on_scroll_range_changed();
    void _look_for_older();
    void _count_new(int count);
    void _refresh_jump_button();

    Messages _messages;
    bool _names_authors = false;
    std::int64_t _first_unread = 0; ///< the number of the message below the separator; 0: there is none
    int _new_while_away = 0;
    Vec2 _view_size{0}; ///< as of its last change
    float _distance_to_bottom = 0; ///< from the lower edge of the view to the end of the messages

    ScrollView& _view;
    Label& _history_label;
    LongList& _list;
    IconButton& _jump_button;
    NotificationBadge& _jump_badge;
    Tween _scroll_tween;
};
