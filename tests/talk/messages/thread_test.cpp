/*
 * Checks how a thread of messages is grouped, dated and scrolled, and what the text field below it
 * sends. The thread is given messages by hand, and its rows are written out as one line of text,
 * so a whole layout can be compared at once. Scrolling is checked by the place of one bubble
 * before and after a change. The clock is fixed because the headings depend on today's date.
 * Changes show up in the layout after a step of the tree.
 */
#include "engine/ui/interface.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/text_field.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/theme/game_theme.h"
#include "game/talk/messages/composer.h"
#include "game/talk/messages/message_thread.h"
#include "tests/connections/online/online_game.h"

namespace {

constexpr std::int64_t MINUTE = 60'000, DAY = 24 * 60 * MINUTE, NOON = 1'772'535'600'000; // 3 March 2026, a Tuesday

struct Thread : OnlineGame {
    Thread()
    {
        tree.start_service<Interface>().set_theme(game_theme());
        tree.start_service<PlayerIdentity>();
        // The time of NOON is 11:00 UTC, so an offset of 60 minutes makes it midday.
        tree.clock().set_zone_minutes(60);
        tree.clock().set_unix_milliseconds(NOON);
        thread = &tree.root().add<MessageThread>();
        thread->set_size({360, 600});
        thread->caught_up.connect([this] { catch_ups++; });
    }
    // The number also serves as id and text, so the output of shown() can be read as a list of
    // numbers.
    ChannelMessage message(std::int64_t number, std::int64_t at_ms, const std::string& sender = "naim")
    {
        ChannelMessage message{
            .message_id = std::to_string(number), .sender_id = sender, .text = std::to_string(number)};
        message.created_at_ms = at_ms;
        message.number = number;
        return message;
    }
    /// Returns all visible messages with the days above them. Groups are in brackets.
    std::string shown()
    {
        // Lets the rows catch up with the latest change before they are read.
        tree.step(0.02);
        std::string all;
        for (const ThreadRow* row : thread->all<ThreadRow>()) {
            const auto& bubble = row->bubble();
            all += row->heads().day.empty() ? "" : row->heads().day + ": ";
            all += row->heads().is_first_unread ? "* " : "";
            all += (bubble.is_first_in_group() ? "(" : "") + bubble.message().text
                + (bubble.is_last_in_group() ? ") " : " ");
        }
        return all;
    }

    MessageThread* thread;
    int catch_ups = 0;
};

}

TEST(MessageThread, GroupsConsecutiveMessagesOfOnePlayer)
{
    Thread f;
    // The newest message comes first, as in a page of the history. Messages 2 and 3 are exactly
    // five minutes apart and stay separate. Messages 3 and 4 are one millisecond closer and form a
    // group. Message 5 has another sender and starts its own.
    f.thread->begin_with({f.message(5, NOON, "ines"), f.message(4, NOON, "naim"), f.message(3, NOON - 5 * MINUTE + 1),
        f.message(2, NOON - 10 * MINUTE + 1), f.message(1, NOON - 2 * DAY)});
    EXPECT_EQ(f.shown(), "Dimanche: (1) Aujourd'hui: (2) (3 4) (5) ");
    f.thread->receive(f.message(6, NOON + 1, "ines"), true);
    EXPECT_EQ(f.shown(), "Dimanche: (1) Aujourd'hui: (2) (3 4) (5 6) ");
    // The separator goes above the first message after the given time. Message 2 is about ten
    // minutes old and was read, message 3 is about five minutes old and was not.
    f.thread->add_unread_separator(NOON - 6 * MINUTE);
    EXPECT_EQ(f.shown(), "Dimanche: (1) Aujourd'hui: (2) * (3 4) (5 6) ");
    // There is one separator, which moves. It now stands above message 4 and splits the group of 3
    // and 4, which closes again once it is gone.
    f.thread->add_unread_separator(NOON - 1);
    EXPECT_EQ(f.shown(), "Dimanche: (1) Aujourd'hui: (2) (3) * (4) (5 6) ");
    f.thread->write(
        {{.sender_id = "me", .text = "a", .created_at_ms = NOON, .reference = "r"}, MessageBubble::PENDING}, true);
    EXPECT_EQ(f.shown(), "Dimanche: (1) Aujourd'hui: (2) (3 4) (5 6) (a) ") << "replying marks all messages as read";
    // The pending message stays at the end: message 7 goes above it and joins the group of 5 and
    // 6.
    f.thread->receive(f.message(7, NOON + 2, "ines"), true);
    EXPECT_EQ(f.shown(), "Dimanche: (1) Aujourd'hui: (2) (3 4) (5 6 7) (a) ");
    // A message without an id from the server is found by its reference.
    f.thread->remove("r");
    EXPECT_EQ(f.shown(), "Dimanche: (1) Aujourd'hui: (2) (3 4) (5 6 7) ");
    // Message 0 is one millisecond older than message 1, so it joins its group and takes over the
    // heading of the day.
    f.thread->insert_older_page({f.message(0, NOON - 2 * DAY - 1)});
    EXPECT_EQ(f.shown(), "Dimanche: (0 1) Aujourd'hui: (2) (3 4) (5 6 7) ");
    f.tree.clock().set_unix_milliseconds(NOON + DAY);
    // A day has passed, so the old "Aujourd'hui" must become "Hier" along with the new row. Sunday
    // is still named by its weekday.
    f.thread->receive(f.message(8, NOON + DAY), true);
    EXPECT_EQ(f.shown(), "Dimanche: (0 1) Hier: (2) (3 4) (5 6 7) Aujourd'hui: (8) ")
        << "the date changes while they talk";
}

TEST(MessageThread, KeepsTheScrollPosition)
{
    Thread f;
    std::vector<ChannelMessage> page;
    for (int i = 100; i > 50; i--)
        page.push_back(f.message(i, NOON + i));
    f.thread->begin_with(page);
    f.tree.step(0.02);
    EXPECT_TRUE(f.thread->is_near_bottom());
    f.thread->receive(f.message(101, NOON), true);
    // At the end of the thread, a new message counts as seen at once. The counter is reset for the
    // checks further down.
    EXPECT_EQ(std::exchange(f.catch_ups, 0), 1);
    f.tree.run_for(1);
    EXPECT_TRUE(f.thread->is_near_bottom());

    auto& view = f.thread->view();
    auto* jump = f.thread->all<Button>()[0];
    EXPECT_FALSE(jump->is_visible());
    view.set_offset({0, 60});
    f.tree.step(0.02);
    EXPECT_TRUE(jump->is_visible());
    // Finds a bubble by its text. The value for a missing one is far off the screen, so a bubble
    // that disappears can't pass for one that stayed.
    const auto place_of = [&](const std::string& text) {
        for (const auto* bubble : f.thread->all<MessageBubble>())
            if (bubble->message().text == text)
                return bubble->interface_rect().position.y;
        return -1e6f;
    };
    const float y = place_of("53");
    std::vector<ChannelMessage> older;
    for (int i = 50; i > 20; i--)
        older.push_back(f.message(i, NOON + i));
    // Returns how many messages were really added: 50 down to 21 are 30, and the same page again
    // adds none.
    EXPECT_EQ(f.thread->insert_older_page(older), 30);
    EXPECT_EQ(f.thread->insert_older_page(older), 0);
    f.thread->receive(f.message(102, NOON), true);
    f.thread->receive(f.message(102, NOON), true);
    f.tree.run_for(1);
    // Thirty rows were added above and a new message below, but the one being read must not move.
    EXPECT_NEAR(place_of("53"), y, 0.5);
    // While the player reads further up, new messages don't count as seen.
    EXPECT_EQ(f.catch_ups, 0);

    jump->press();
    f.tree.run_for(1);
    EXPECT_TRUE(f.thread->is_near_bottom());
    EXPECT_FALSE(jump->is_visible());
    EXPECT_GE(f.catch_ups, 1);

    // What is just above the keyboard stays there.
    view.set_offset(view.largest_offset() - Vec2(0, 100));
    f.tree.step(0.02);
    // Measured from the lower edge, because that is the edge that moves when the keyboard opens.
    // The height goes to 300 and back to 600, and the distance must be the same both times.
    const float from_end = f.thread->size().y - place_of("99");
    for (const float height : {300.f, 600.f}) {
        f.thread->set_size({360, height});
        f.tree.step(0.02);
        EXPECT_NEAR(height - place_of("99"), from_end, 0.5);
    }
}

TEST(Composer, EnterSendsNonEmptyTexts)
{
    Thread f;
    auto& composer = f.tree.root().add<Composer>();
    composer.set_most_lines(5);
    composer.set_most_characters(500);
    composer.set_size({300, 200});
    std::string written;
    composer.written.connect([&](const std::string& text) { written += "[" + text + "]"; });
    auto& input = *composer.find<TextArea>("MessageInput");
    auto& button = *composer.find<Button>("SendButton");
    input.grab_focus();
    // Text passes through the same input queue as real typing and reaches the field with the next
    // step.
    const auto type = [&](const std::string& text) {
        f.tree.input().push({.kind = InputEvent::Kind::TEXT, .text = text});
        f.tree.step(0.02);
    };
    const auto enter = [&](bool shift = false, bool is_repeat = false) {
        InputEvent key{.kind = InputEvent::Kind::KEY_DOWN, .key = Key::ENTER, .is_repeat = is_repeat};
        key.shift = shift;
        f.tree.input().push(key);
        f.tree.step(0.02);
    };
    enter();
    type("  ");
    enter(true);
    // Two spaces and a line break are still an empty text, so the button stays off and Enter sends
    // nothing.
    EXPECT_TRUE(button.is_disabled());
    enter();
    EXPECT_EQ(written, "");
    // The invisible character between the letters turns the direction of writing. It is missing
    // from the sent text.
    type("a\u202Eb");
    enter(true);
    type("👍🏽 ");
    EXPECT_FALSE(button.is_disabled());
    enter();
    enter(false, true);
    // Spaces and line breaks at both ends are removed, the line break inside is kept, and the
    // emoji keeps its skin tone. The repeated key adds nothing.
    EXPECT_EQ(written, "[ab\n👍🏽]");
    EXPECT_TRUE(button.is_disabled());

    // The height of the empty field, which is one line, is the measure for the growth below.
    const float height = input.size().y;
    EXPECT_GE(height, 48);
    type(std::string(600, 'x'));
    EXPECT_EQ(composer.text().size(), 500u);
    const Label* counter = nullptr;
    for (const Label* label : composer.all<Label>())
        if (label->is_shown())
            counter = label;
    ASSERT_TRUE(counter);
    EXPECT_EQ(counter->text(), "500 / 500");
    // The field grows to the five lines set above, four more than before, and no further.
    EXPECT_NEAR(input.size().y, height + 4 * input.line_height(), 4);
    composer.lock("Fini");
    // There are still 500 characters in the field, so it is the lock that prevents sending.
    enter();
    EXPECT_FALSE(input.is_shown());
    EXPECT_EQ(written, "[ab\n👍🏽]");
}
