#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/long_list.h"
#include "game/talk/messages/thread_row.h"
#include <deque>

class IconButton;
class Label;
class NotificationBadge;
class ScrollView;

/// A message as a conversation shows it.
struct ThreadMessage : ChannelMessage {
    MessageBubble::Delivery delivery = MessageBubble::SENT;
};

/// All that was said in a conversation, in the back end's order, which is one for everybody. What it has not confirmed
/// yet stands at the end.
///
/// It shows the newest message and follows it, unless the player has gone to read older ones: then nothing that comes
/// moves what he reads, and a button counts it and leads back.
class MessageThread : public Control {
public:
    using Messages = std::deque<ThreadMessage>;

    MessageThread();
    /// The names of others stand above what they say, each in its colour.
    void set_names_authors(bool names) { _names_authors = names; }
    /// What stands above the first message.
    void set_beginning(std::string text);

    // Messages
    const Messages& messages() const { return _messages; }
    /// These and no others; the newest is in sight.
    void show_all(Messages messages);
    /// A page takes the place of all that is sent and older than it.
    void begin_with(const std::vector<ChannelMessage>& page);
    /// A page from before the first one; gives how many there were.
    int add_older(const std::vector<ChannelMessage>& page);
    /// One more, wherever it belongs; nothing when it is there already. `is_live`: it has come just now.
    void receive(const ChannelMessage& message, bool is_live);
    /// The number of the last one that is sent; 0: there is none.
    std::int64_t newest_number() const;
    const ThreadMessage* newest_sent() const;
    /// None is missing between that one and the newest.
    bool is_whole_since(std::int64_t number) const;

    // What the player writes, known by its reference until it is sent
    /// `is_new`: he has just written it, and sees it.
    void write(ThreadMessage message, bool is_new);
    /// False when it is not here.
    bool set_delivery(const std::string& reference, MessageBubble::Delivery delivery);
    /// It is sent: that is how the back end knows it.
    void confirm(const std::string& reference, const SentMessage& sent);
    void remove(const std::string& reference);

    // What he has not read yet
    void mark_news_since(std::int64_t last_read_at_ms);
    void clear_news_mark();

    // The view
    ScrollView& view() const { return _view; }
    bool is_at_end() const;
    void go_to_end(bool glides);
    /// To the line above the news; to the end when there is none.
    void go_to_news();
    struct Place {
        std::int64_t number = 0; ///< of the first message in sight
        float y = 0; ///< how far its upper edge stands below that of the view
    };
    /// Where he reads; nothing at the end.
    std::optional<Place> place() const;
    void go_to(const Place& place);

    /// The first messages are near.
    Signal<> beginning_near;
    /// The player has the newest message before him.
    Signal<> caught_up;
    Signal<MessageBubble*> tapped, long_pressed;

private:
    std::size_t _sent_count() const;
    std::size_t _place_of(std::int64_t number) const;
    int _unsent(const std::string& reference) const;
    void _insert(std::size_t at, ThreadMessage message);
    void _erase(std::size_t at);
    void _settle(int unsent, const ChannelMessage& sent);

    // Rows
    std::unique_ptr<Control> _make_row(int row);
    ThreadRow* _row(int row) const;
    bool _continues(std::size_t at) const;
    bool _is_first_news(std::size_t at) const;
    ThreadRow::Heads _heads(std::size_t at) const;
    void _fit_rows_around(std::size_t at);
    void _fit_row(std::size_t at);

    // The view
    void _show_new(std::size_t at, float former_offset);
    void _glide(float way);
    void _view_moved();
    void _view_resized();
    void _look_for_older();
    void _count_new(int count);
    void _refresh_jump_button();

    Messages _messages;
    bool _names_authors = false;
    std::int64_t _first_news = 0; ///< the number of the first message under the line
    int _new_while_away = 0;
    Vec2 _page{0}; ///< the view's size when last seen
    float _from_end = 0; ///< how much lay below it then

    ScrollView& _view;
    Label& _beginning;
    LongList& _list;
    IconButton& _jump;
    NotificationBadge& _count;
    Tween _gliding;
};
