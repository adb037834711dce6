/*
 * Checks how chat texts are cleaned and how a bubble sizes itself, shows its delivery and reacts
 * to the pointer. Bubbles places each bubble in a column of fixed width and runs a step, so sizes
 * are valid when say() returns. Taps and long presses are written into one string in the order
 * they occur.
 */
#include "engine/ui/containers.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/theme/game_theme.h"
#include "game/talk/messages/message_bubble.h"
#include "game/talk/messages/plain_text.h"
#include "game/talk/messages/speech.h"
#include "tests/connections/online/online_game.h"

namespace {

struct Bubbles : OnlineGame {
    Bubbles()
    {
        tree.start_service<Interface>().set_theme(game_theme());
        tree.start_service<PlayerIdentity>();
        // One hour ahead of UTC: 34'500'000 milliseconds are 9:35, so the bubble must show 10:35.
        tree.clock().set_zone_minutes(60);
        column = &tree.root().add<Column>(0);
        column->set_size({360, 800});
    }
    MessageBubble& say(std::string text, bool is_own = false)
    {
        auto& bubble = column->add<MessageBubble>();
        bubble.setup({.sender_id = "naim", .username = "Naïm", .text = std::move(text), .created_at_ms = 34'500'000},
            is_own, false);
        bubble.configure_thread(false);
        bubble.tapped.connect([this] { heard += "tap "; });
        bubble.long_pressed.connect([this] { heard += "long "; });
        tree.step(0.02);
        return bubble;
    }
    void pointer(InputEvent::Kind kind, Vec2 place, PointerButton button = PointerButton::LEFT)
    {
        tree.input().push({.kind = kind, .position = place, .button = button, .is_held = true});
        tree.step(0.02);
    }

    Column* column;
    std::string heard;
};

}

TEST(PlainText, RemovesMarkupAndControlCharacters)
{
    // A tab becomes a space and a Windows line end a single break. Only the escape character is
    // removed, so the rest of its sequence stays as text.
    EXPECT_EQ(plain_text("a\tb\r\nc\x1B[31m"), "a b\nc[31m");
    // Marks that change the writing direction are dropped, since they could reorder the text
    // around them. The two unusual line separators become normal breaks.
    EXPECT_EQ(plain_text("Cl\u202Eoé \u2067x\u2069\u0085y\u2028z\x7F"), "Cloé x\ny\nz");
    // Brackets, tags and percent signs are kept as typed. The joiner must survive too, because it
    // holds the astronaut together as one emoji.
    EXPECT_EQ(plain_text("[b]👩\u200D🚀[/b] <i> %s"), "[b]👩\u200D🚀[/b] <i> %s");
}

TEST(PlainText, RecognisesTextsOfEmojiOnly)
{
    // Up to three emoji are accepted, with spaces ignored. A family, a flag or an emoji with a
    // skin tone counts as one, however many code points it has.
    for (const char* text : {"😂", " 😂 😂😂", "👍🏽", "👩‍👩‍👧‍👦👩‍👩‍👧‍👦", "🇸🇳🇫🇷🇧🇪",
             "❤️", "🏴󠁧󠁢󠁳󠁣󠁴󠁿"})
        EXPECT_TRUE(is_emoji_only(text)) << text;
    for (const char* text : {"", "  ", "😂😂😂😂", "😂!", "1️⃣", "ok 👍"})
        EXPECT_FALSE(is_emoji_only(text)) << text;
    // Two emoji would be few enough, but the long run of spaces makes the text too long to count.
    EXPECT_FALSE(is_emoji_only("😂" + std::string(31, ' ') + "😂"));
}

TEST(MessageBubble, FitsItsTextAndPlacesTheTime)
{
    Bubbles game;
    const auto size = [&](const std::string& text) { return game.say(text).bubble_panel().size(); };
    const Vec2 one = size("Dans ma propre maison.");
    const Vec2 two = size("Dans ma propre maison, deux fois !");
    EXPECT_GT(two.x, one.x);
    EXPECT_GT(two.y, one.y) << "the time no longer fits beside the text";
    EXPECT_LT(two.y, 2 * one.y);
    // A typed line break and an automatic one must give the same height.
    EXPECT_EQ(size("Dans ma\npropre").y, size("Dans ma propre maison, et encore une fois").y);
    // Texts that offer no good place to break must still stay within 85 percent of the column,
    // which is 306 of 360. Own bubbles end at the right edge.
    for (const std::string& text :
        {std::string(500, 'a'), std::string(500, ' ') + "x", std::string("Bon ") + std::string(60, '!')}) {
        const auto& bubble = game.say(text, true);
        EXPECT_LE(bubble.bubble_panel().size().x, 0.85f * 360);
        EXPECT_EQ(bubble.bubble_panel().rect().end().x, 360);
    }
}

TEST(MessageBubble, ShowsItsDeliveryState)
{
    Bubbles game;
    auto& bubble = game.say("Coucou", true);
    const auto& speech = dynamic_cast<Speech&>(bubble.bubble_panel());
    EXPECT_EQ(speech.words().time, "10:35") << "in the player's time zone";
    const float height = bubble.size().y;
    bubble.set_delivery_state(MessageBubble::PENDING);
    EXPECT_EQ(speech.words().time, "Envoi…");
    EXPECT_LT(speech.opacity(), 1);
    // The caption is not created until a message fails.
    EXPECT_EQ(bubble.failure_caption(), nullptr);
    bubble.set_delivery_state(MessageBubble::FAILED);
    game.tree.step(0.02);
    EXPECT_TRUE(bubble.failure_caption()->is_shown());
    EXPECT_GT(bubble.size().y, height);
    bubble.update_message({.text = "Coucou", .created_at_ms = 34'560'000});
    bubble.set_delivery_state(MessageBubble::SENT);
    game.tree.step(0.02);
    EXPECT_EQ(speech.words().time, "10:36");
    // The height returns to its first value, so the caption leaves no gap after a successful
    // retry.
    EXPECT_EQ(bubble.size().y, height);
}

TEST(MessageBubble, TapsAndLongPressesMustHitTheBubble)
{
    using Kind = InputEvent::Kind;
    Bubbles game;
    auto& bubble = game.say("Coucou");
    const Vec2 on = bubble.bubble_panel().center();
    game.pointer(Kind::PRESS, on);
    // A finger may slip a little: 9 is still a tap, while 11 below is not.
    game.pointer(Kind::RELEASE, on + Vec2(9, 0));
    EXPECT_EQ(game.heard, "tap ");
    game.pointer(Kind::PRESS, on);
    game.pointer(Kind::MOVE, on + Vec2(11, 0));
    // Coming back does not revive the press, neither as a tap nor as a long press.
    game.pointer(Kind::MOVE, on);
    game.tree.run_for(1);
    game.pointer(Kind::RELEASE, on);
    EXPECT_EQ(game.heard, "tap ") << "the finger moved too far";
    game.pointer(Kind::PRESS, on);
    game.tree.run_for(MessageBubble::LONG_PRESS_SECONDS + 0.02);
    // The long press was already reported while the finger was down, so letting go must not add a
    // tap.
    game.pointer(Kind::RELEASE, on);
    game.pointer(Kind::PRESS, on, PointerButton::RIGHT);
    game.pointer(Kind::RELEASE, on, PointerButton::RIGHT);
    // This place is level with the bubble but to the right of its short text, so it must not
    // react.
    game.pointer(Kind::PRESS, {350, on.y});
    game.pointer(Kind::RELEASE, {350, on.y});
    EXPECT_EQ(game.heard, "tap long long ");
}

TEST(MessageBubble, AnAuthorAlwaysHasTheSameColor)
{
    EXPECT_EQ(MessageBubble::seat_for_author(""), -1);
    std::set<int> seats;
    // Forty different ids are enough to reach each of the four seats. The copied string shows that
    // the color depends on the text and not on the object.
    for (int i = 0; i < 40; i++) {
        const std::string id = std::to_string(i);
        seats.insert(MessageBubble::seat_for_author(id));
        EXPECT_EQ(MessageBubble::seat_for_author(id), MessageBubble::seat_for_author(std::string(id)));
    }
    EXPECT_EQ(seats, (std::set{0, 1, 2, 3}));
}
