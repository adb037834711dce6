/*
 * Checks how input events reach their listeners and how actions match them. Listeners made by
 * write() add their name to a shared log, so the text shows both the order of the calls and where
 * an event was consumed. dispatch() delivers at once, while push() stores an event until
 * dispatch_waiting().
 */
#include "engine/scene/input.h"
#include <gtest/gtest.h>

namespace {

class InputTest : public testing::Test {
protected:
    Input input;
    std::string log;
    Object owner;

    Input::Handler write(const char* name, bool uses = false)
    {
        return [this, name, uses](const InputEvent&) {
            log += name;
            return uses;
        };
    }
};

}

TEST_F(InputTest, EventsPassThreeStagesByPriorityUntilConsumed)
{
    Object other;
    input.listen(owner, Input::REST, write("boost "), -5);
    // This listener consumes the event, so "boost" with its lower priority isn't reached.
    input.listen(owner, Input::REST, write("roll ", true));
    input.listen(other, Input::REST, write("camera "), 5);
    input.listen(owner, Input::WIDGETS, write("widgets "));
    input.listen(owner, Input::FIRST, write("old "));
    // With equal priority, the listener added last is asked first.
    input.listen(owner, Input::FIRST, write("new "));
    EXPECT_TRUE(input.dispatch({}));
    EXPECT_EQ(log, "new old widgets camera roll ");
    log.clear();
    // This removes the owner's listeners of one stage; those in the others stay.
    input.stop_listening(owner, Input::FIRST);
    EXPECT_TRUE(input.dispatch({}));
    EXPECT_EQ(log, "widgets camera roll ");
}

TEST_F(InputTest, SkipsReceiversDestroyedDuringAnEvent)
{
    auto other = std::make_unique<Object>();
    input.listen(*other, Input::REST, write("gone "));
    input.listen(owner, Input::FIRST, [&](const InputEvent&) {
        // The other object dies in the first stage, before its own listener's turn comes.
        other.reset();
        input.push({.position = {3, 4}});
        return false;
    });
    input.push({});
    input.dispatch_waiting();
    EXPECT_EQ(log, "");
    EXPECT_TRUE(input.has_waiting()) << "events that are pushed during a frame are handled in the next one";
}

TEST_F(InputTest, ActionsMapToKeys)
{
    input.bind("roll_dice", Key::SPACE);
    // A further binding is added to the earlier ones and doesn't replace them.
    input.bind("roll_dice", PointerButton::LEFT);
    input.bind_pad("roll_dice", 0);
    using Kind = InputEvent::Kind;
    EXPECT_TRUE(input.starts("roll_dice", {.kind = Kind::KEY_DOWN, .key = Key::SPACE}));
    EXPECT_FALSE(input.starts("roll_dice", {.kind = Kind::KEY_DOWN, .key = Key::SPACE, .is_repeat = true}));
    EXPECT_FALSE(input.starts("roll_dice", {.kind = Kind::KEY_UP, .key = Key::SPACE}));
    EXPECT_TRUE(input.starts("roll_dice", {.kind = Kind::PRESS, .button = PointerButton::LEFT}));
    // The first finger counts as the left button, a second one doesn't.
    EXPECT_TRUE(input.starts("roll_dice", {.kind = Kind::PRESS, .finger = 0}));
    EXPECT_FALSE(input.starts("roll_dice", {.kind = Kind::PRESS, .finger = 1}));
    EXPECT_TRUE(input.starts("roll_dice", {.kind = Kind::PAD_DOWN, .pad_button = 0}));
    EXPECT_FALSE(input.starts("other", {.kind = Kind::PAD_DOWN, .pad_button = 0}));
}
