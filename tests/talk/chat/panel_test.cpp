/*
 * Opens the chat panel over a match scene and checks its layout, its gestures and its reaction to
 * messages. Talk sets the window size, puts obstacles in the panel's way, drags its handle and
 * sends messages as the server would. Most checks follow a few frames after the action, because
 * the panel slides and the layout settles over time.
 */
#include "engine/ui/widgets/popup_menu.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/match_people.h"
#include "game/ludo/rules/player_palette.h"
#include "game/talk/chat/game_chat_panel.h"
#include "game/talk/chat/open.h"
#include "game/talk/messages/message_bubble.h"
#include "tests/home/menus/desk.h"

namespace {

/// The chat of a match on a phone, with nothing else on the screen.
struct Talk : Desk {
    Talk()
    {
        // With a keyboard on the screen the panel does not focus its field when it opens, so the
        // tests start without one covering it.
        device.script().has_screen_keyboard = true;
        tree.start_service<KeyboardAvoider>();
        open_chat(tree);
        chat = &service<GameChatManager>();
        hold({390, 844});
        open("a");
        panel = &tree.current_scene()->add<GameChatPanel>();
        step(2);
    }
    void hear(const std::string& id, const std::string& text, std::int64_t at_ms = 1'000, const char* sender = "naim")
    {
        service<GameEvents>().net_game_chat_message.emit({{"messageId", id}, {"senderId", sender},
            {"displayName", "Naïm"}, {"seat", 1}, {"kind", "text"}, {"text", text}, {"createdAtMs", at_ms}});
        step(2);
    }
    void show()
    {
        panel->open();
        step(30);
    }
    /// Adds a control of the match's display at that place.
    void stand(const Sides& place)
    {
        auto& control = tree.current_scene()->add<Control>();
        control.place(anchors::TOP_LEFT, place);
        // Membership in this group is what makes the panel keep clear of the control.
        control.join_group(MatchChat::AVOID_GROUP);
        step();
    }
    template <class T = Control> T& piece(std::string_view name) const { return *panel->find<T>(name); }
    Rect sheet() const { return piece("Sheet").interface_rect(); }
    // Pulls the handle by that distance in one move, downwards if positive. A cancelled release
    // stands for a touch that the system took away.
    void drag(float distance, bool is_cancelled = false)
    {
        const Vec2 from = piece("HandleRow").center(), to = from + Vec2(0, distance);
        Stage::press(from);
        tree.input().push({.kind = InputEvent::Kind::MOVE,
            .position = to,
            .finger = 0,
            .button = PointerButton::LEFT,
            .is_held = true});
        tree.input().push(
            {.kind = InputEvent::Kind::RELEASE, .position = to, .finger = 0, .is_cancelled = is_cancelled});
        step(30);
    }

    GameChatManager* chat;
    GameChatPanel* panel;
};
using ChatPanel = Talk;

}

TEST_F(ChatPanel, FillsTheSpaceThatTheMatchLeaves)
{
    show();
    EXPECT_EQ(panel->layout(), GameChatPanel::SHEET);
    EXPECT_EQ(sheet().end(), Vec2(390, 844));
    // As a sheet the panel takes at most half the height, so that the board stays visible.
    EXPECT_LE(sheet().size.y, 844 / 2);
    hold({600, 600});
    EXPECT_EQ(panel->layout(), GameChatPanel::SHEET);
    // A width of 600 is the last that gives a sheet. From 601 on the panel stands at the side.
    hold({601, 600});
    EXPECT_EQ(panel->layout(), GameChatPanel::SIDE);
    EXPECT_EQ(round(sheet().position), Vec2(16, 8));

    hold({1000, 700});
    // The height is 700 less a margin of 8 at the top and at the bottom.
    EXPECT_EQ(round(sheet().size), Vec2(340, 684));
    stand({0, 0, 1000, 60});
    stand({0, 300, 72, 400});
    panel->close();
    show();
    // The panel keeps 8 away from both obstacles: 72 + 8 to the right of the rail and 60 + 8 below
    // the bar.
    EXPECT_EQ(round(sheet().position), Vec2(80, 68));

    // As the height shrinks, the panel gives up its parts in a fixed order: first the tray is
    // merged, then the header goes, and at last the tray.
    for (const auto& [height, is_merged, has_header, has_tray] : {std::tuple(400.f, false, true, true),
             {330.f, true, true, true}, {260.f, true, false, true}, {200.f, true, false, false}}) {
        hold({800, height});
        EXPECT_EQ(panel->tray_merged(), is_merged) << height;
        EXPECT_EQ(piece("HeaderRow").is_visible(), has_header) << height;
        EXPECT_EQ(piece("ReactionTray").is_visible(), has_tray) << height;
    }
}

TEST_F(ChatPanel, AvoidsTheRailAfterTheWindowWasResized)
{
    /// Moves its buttons after the panel.
    struct Rail : Control {
        // The rail was added after the panel, and its buttons move only when it is resized itself.
        // The panel may therefore have measured their old place and must look again.
        void resize() override { _buttons.place(anchors::TOP_LEFT, {0, 300, size().x / 10, 400}); }
        Control& _buttons = add<Control>();
    };
    auto& rail = tree.current_scene()->add<Rail>();
    rail.place(anchors::FULL);
    rail._buttons.join_group(MatchChat::AVOID_GROUP);
    show();
    for (const float width : {1000.f, 800.f, 1200.f}) {
        hold({width, 700});
        step(2);
        // At a width of 1000 the buttons end at 100, so the panel starts at 108.
        EXPECT_EQ(sheet().position.x, width / 10 + 8);
    }
}

TEST_F(ChatPanel, DoesNotCoverTheDiceAndTheClockOfARace)
{
    // The sides are left, top, right and bottom, so this control fills the lower edge of the phone
    // from 740 to 834.
    stand({10, 740, 380, 834});
    show();
    EXPECT_LE(sheet().end().y, 740);
    EXPECT_GE(sheet().position.y, 844 / 2) << "the board stays visible above";
}

TEST_F(ChatPanel, StaysAboveTheKeyboard)
{
    show();
    auto& input = piece<TextField>("MessageInput");
    input.grab_focus();
    device.show_keyboard(300);
    step(4);
    EXPECT_FALSE(piece("ReactionTray").is_visible());
    // The keyboard takes the lower 300, so the field must end at 544 or higher.
    EXPECT_LE(input.interface_rect().end().y, 844 - 300);
    // The sheet has to shrink if there is too little room, rather than slide out at the top.
    EXPECT_GE(sheet().position.y, 0);
    panel->close();
    device.show_keyboard(0);
    step(4);
    show();
    // The room made for the keyboard must not remain when the panel is opened again without it.
    EXPECT_EQ(sheet().end().y, 844);
}

TEST_F(ChatPanel, FocusesItsFieldUnlessAnOnScreenKeyboardWouldOpen)
{
    for (const bool would_come_up : {true, false}) {
        device.script().has_screen_keyboard = would_come_up;
        show();
        EXPECT_EQ(piece("MessageInput").has_focus(), !would_come_up);
        panel->close();
        step();
    }
}

TEST_F(ChatPanel, ClosesWhenPulledDown)
{
    // A pull of up to 64 springs back and 65 closes. Pulling upwards does nothing.
    for (const auto& [distance, stays_open] : {std::pair(-50.f, true), {64.f, true}, {65.f, false}}) {
        show();
        drag(distance);
        EXPECT_EQ(panel->is_open(), stays_open) << distance;
        EXPECT_EQ(panel->is_visible(), stays_open) << distance;
        // The offset must be cleared on closing too, or the next opening would start from a
        // displaced sheet.
        EXPECT_EQ(piece("Sheet").visual_offset(), Vec2(0)) << distance;
    }
    show();
    // The distance is far beyond the limit, so only the cancellation keeps the panel open.
    drag(200, true);
    EXPECT_TRUE(panel->is_open()) << "a telephone call ended the drag";
    EXPECT_EQ(piece("Sheet").visual_offset(), Vec2(0));
}

TEST_F(ChatPanel, MessagesOfTheLobbyGetTheColorsOfTheMatch)
{
    // Seats the local player at 2, which is the only link between the message and a color.
    struct People : MatchPeople {
        std::string display_name(int) const override { return ""; }
        std::string user_id(int seat) const override { return seat == 2 ? me : ""; }
        std::string name_of_user(const std::string&) const override { return "?"; }
        void open_card(int) override { }
        std::string me;
    } people;
    // The user id is known only once the connection is ready, hence the frames before it is read.
    service<NetworkManager>().ensure_online_ready_async();
    step(60);
    people.me = service<NetworkManager>().get_user_id();
    ASSERT_FALSE(people.me.empty());
    tree.provide_service<MatchPeople>(people);
    // The message carries no seat, as in a lobby. Its color must come from looking up the sender
    // among the people of the match.
    service<GameEvents>().net_game_chat_message.emit(
        {{"messageId", "0"}, {"senderId", people.me}, {"kind", "text"}, {"text", "Coucou"}});
    show();
    EXPECT_EQ(
        panel->all<MessageBubble>().front()->bubble_panel().theme_box("panel").fill, PlayerPalette::shared().dark(2));
}

TEST_F(ChatPanel, ShowsNewMessages)
{
    hear("0", "while it is closed");
    show();
    EXPECT_FALSE(piece("EmptyLabel").is_visible());
    // The gaps between the three messages are 299'999 and 300'000 milliseconds, just below and
    // exactly at five minutes. Each message must have its own bubble either way.
    hear("1", "soon after", 300'999);
    hear("2", "much later", 600'999);
    const auto bubbles = panel->all<MessageBubble>();
    ASSERT_EQ(bubbles.size(), 3u);
    EXPECT_FALSE(piece("StatusLabel").is_visible());
    // This brings the total to 70, of which 60 are kept. The newest is then at index 59, and the
    // list must have followed it.
    for (int i = 3; i < 70; i++)
        hear(std::to_string(i), std::to_string(i));
    EXPECT_EQ(piece<LongList>("MessageList").count(), int(GameChatManager::HISTORY_MAX));
    EXPECT_TRUE(piece<LongList>("MessageList").is_in_sight(59));

    // A player is muted with the menu on one of their messages.
    const Vec2 last = panel->all<MessageBubble>().back()->bubble_panel().center();
    Stage::press(last);
    // Holding the finger for 40 frames is long enough to open the menu.
    step(40);
    ASSERT_EQ(tree.root().all<PopupMenu>().size(), 1u);
    tree.root().all<PopupMenu>()[0]->close();
    Stage::release(last);
    step(2);
    tree.input().push({.kind = InputEvent::Kind::PRESS, .position = last, .is_double = true});
    step(40); // the second tap of a double tap is held
    const auto menus = tree.root().all<PopupMenu>();
    ASSERT_EQ(menus.size(), 1u);
    // The pressed bubble is low on the screen, so the menu must be placed such that its first
    // entry can still be reached.
    EXPECT_TRUE((Rect{{0, 0}, {390, 844}}.contains(menus[0]->all<Button>().at(0)->center())));
    menus[0]->chosen.emit(0);
    step(2);
    EXPECT_TRUE(chat->is_muted("naim"));
    EXPECT_EQ(piece<Label>("StatusLabel").text(), "Naïm est muet pour cette partie.");
    // The messages all came from the muted player, so the list is empty now.
    EXPECT_TRUE(piece("EmptyLabel").is_visible());
    // Two seconds after the rejection are five after the muting, when the first text would have
    // expired. The new text must therefore have its own full time, and is gone five seconds after
    // it appeared.
    step(3 * 60);
    service<GameEvents>().net_game_chat_rejected.emit("chat_rate_limited");
    step(2 * 60);
    EXPECT_EQ(piece<Label>("StatusLabel").text(), GameChatManager::map_error("chat_rate_limited"));
    step(3 * 60);
    EXPECT_FALSE(piece("StatusLabel").is_visible());

    // After the match the chat can only be read, so the means of writing disappear and the
    // subtitle takes over.
    service<GameEvents>().net_game_over.emit(Seats{});
    step(2);
    EXPECT_FALSE(piece("ComposerRow").is_visible());
    EXPECT_FALSE(piece("ReactionTray").is_visible());
    EXPECT_TRUE(piece("SubtitleLabel").is_visible());
}
