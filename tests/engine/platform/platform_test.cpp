/*
 * Checks the layer between the system and the game without a real window. SDL events are built by
 * hand and passed through SdlEvents, which remembers fingers and buttons from one event to the
 * next, so the order of the calls matters. The main loop runs with a device that records how long
 * it was asked to rest, and ends when a timer, an event or a drawn frame calls quit().
 */
#include "engine/base/log.h"
#include "engine/platform/main_loop.h"
#include "engine/platform/scripted_device.h"
#include "engine/platform/sdl_events.h"
#include "engine/scene/tween.h"
#include <chrono>
#include <gtest/gtest.h>
#include <thread>

using Kind = InputEvent::Kind;

TEST(Device, OpensOnlyWebAddresses)
{
    const LogCapture quiet([](LogLevel, const std::string&) { });
    ScriptedDevice device;
    EXPECT_TRUE(device.open_address("https://example.org/a?b=c"));
    EXPECT_TRUE(device.open_address("HTTP://example.org"));
    // A space or a line break is refused even after a valid beginning.
    for (const char* address : {"", "file:///etc/passwd", "javascript:x", "https:/x", "http://a b", "http://a\n-x"})
        EXPECT_FALSE(device.open_address(address)) << address;
    EXPECT_EQ(device.opened.size(), 2u);
}

TEST(DeviceDeathTest, RestartsTheProgramWithOtherArguments)
{
    // The check runs in a child process. The new program just lists its tests and exits with 0, so
    // it doesn't run this test again.
    EXPECT_EXIT(start_program_anew({"--gtest_list_tests"}), testing::ExitedWithCode(0), "");
}

// SDL gives the position of a finger as fractions of the window, from 0 to 1.
static SDL_Event touch(std::uint32_t type, SDL_FingerID finger, float x, float y, std::uint32_t time = 0)
{
    SDL_Event event{};
    event.tfinger = {type, time, 0, finger, x, y, 0, 0, 1, 0};
    return event;
}

TEST(SdlEvents, ConvertsTouches)
{
    SdlEvents events;
    const SdlEvents::Scale scale{{400, 800}, 0.5f};
    auto first = events.translate(touch(SDL_FINGERDOWN, 77, 0.5f, 0.25f, 1000), scale);
    ASSERT_TRUE(first);
    EXPECT_TRUE(first->is_tap_down());
    // 0.5 * 400 and 0.25 * 800. The factor 0.5 of the scale plays no part for touches, unlike for
    // the mouse.
    EXPECT_EQ(first->position, Vec2(200, 200));
    auto second = events.translate(touch(SDL_FINGERDOWN, 5, 0, 0), scale);
    // SDL's own numbers, 77 and 5, are replaced by small ones in the order in which the fingers
    // came down. A second finger is no tap.
    EXPECT_EQ(second->finger, 1);
    EXPECT_FALSE(second->is_tap_down());
    auto moved = events.translate(touch(SDL_FINGERMOTION, 77, 0.75f, 0.25f), scale);
    EXPECT_EQ(moved->finger, 0);
    // (0.75 - 0.5) * 400 = 100.
    EXPECT_EQ(moved->relative, Vec2(100, 0));
    EXPECT_TRUE(moved->is_held);
    EXPECT_TRUE(events.translate(touch(SDL_FINGERUP, 77, 0.75f, 0.25f), scale)->is_tap_up());
    EXPECT_FALSE(events.translate(touch(SDL_FINGERUP, 77, 0.75f, 0.25f), scale))
        << "this finger has already been lifted";
    // It comes down 200 ms after the first touch and at the same place, so it counts as a double
    // tap although SDL gives it a new number.
    EXPECT_EQ(events.translate(touch(SDL_FINGERDOWN, 78, 0.5f, 0.25f, 1200), scale)->is_double, true);

    Input input;
    std::vector<InputEvent> cancelled;
    Object owner;
    input.listen(owner, Input::FIRST, [&](const InputEvent& event) { return cancelled.push_back(event), true; });
    events.cancel_presses(input);
    input.dispatch_waiting();
    // Fingers 5 and 78 are still down, while 77 was lifted before.
    ASSERT_EQ(cancelled.size(), 2u);
    EXPECT_TRUE(cancelled[0].is_cancelled && cancelled[0].kind == Kind::RELEASE);
}

TEST(SdlEvents, ConvertsMouseAndKeys)
{
    SdlEvents events;
    const SdlEvents::Scale scale{{400, 800}, 0.5f};
    SDL_Event event{};
    event.button = {SDL_MOUSEBUTTONDOWN, 0, 0, 0, SDL_BUTTON_RIGHT, SDL_PRESSED, 2, 0, 100, 60};
    auto result = events.translate(event, scale);
    EXPECT_EQ(result->button, PointerButton::RIGHT);
    // Mouse positions are multiplied by the factor: 100 * 0.5 and 60 * 0.5.
    EXPECT_EQ(result->position, Vec2(50, 30));
    EXPECT_TRUE(result->is_double);

    Input input;
    std::vector<InputEvent> cancelled;
    Object owner;
    input.listen(owner, Input::FIRST, [&](const InputEvent& given) { return cancelled.push_back(given), true; });
    events.cancel_presses(input);
    // The first call has already forgotten the button, so this one adds no second release.
    events.cancel_presses(input);
    input.dispatch_waiting();
    ASSERT_EQ(cancelled.size(), 1u) << "another window may get the release";
    EXPECT_TRUE(cancelled[0].is_cancelled && cancelled[0].kind == Kind::RELEASE);
    EXPECT_EQ(cancelled[0].button, PointerButton::RIGHT);
    EXPECT_EQ(cancelled[0].position, Vec2(50, 30));
    event = {};
    event.wheel.type = SDL_MOUSEWHEEL;
    for (const SDL_Keymod held : {KMOD_LSHIFT, KMOD_NONE}) {
        // A wheel event carries no modifier keys, so they come from SDL's global state. KMOD_NONE
        // is last and leaves that state clean for other tests.
        SDL_SetModState(held);
        EXPECT_EQ(events.translate(event, scale)->shift, held == KMOD_LSHIFT);
    }
    event = {};
    event.key.type = SDL_KEYDOWN;
    event.key.repeat = 1;
    for (const auto& [code, key] : {std::pair{SDLK_a, Key::A}, {SDLK_z, Key::Z}, {SDLK_9, Key::DIGIT_9},
             {SDLK_F12, Key::F12}, {SDLK_KP_ENTER, Key::ENTER}, {SDLK_CAPSLOCK, Key::NONE}}) {
        event.key.keysym = {SDL_SCANCODE_UNKNOWN, code, KMOD_LCTRL, 0};
        result = events.translate(event, scale);
        EXPECT_EQ(result->key, key);
        EXPECT_TRUE(result->is_repeat && result->control && !result->shift);
    }
    // On a French keyboard the keys of the digit row type other characters without Shift, so the
    // position decides. The third key types a colon, and a slash with Shift.
    const SDL_Keysym french[] = {{SDL_SCANCODE_6, SDLK_MINUS, 0, 0}, {SDL_SCANCODE_0, 0xe0, 0, 0},
        {SDL_SCANCODE_PERIOD, SDLK_COLON, KMOD_LSHIFT, 0}};
    for (int i = 0; const Key key : {Key::DIGIT_6, Key::DIGIT_0, Key::SLASH}) {
        event.key.keysym = french[i++];
        EXPECT_EQ(events.translate(event, scale)->key, key);
    }
}

namespace {

/// Really sleeps, and records the requested durations.
struct SleepyDevice : ScriptedDevice {
    std::vector<double> rests;
    std::function<void(Input&)> on_events;
    void rest(double seconds) override
    {
        rests.push_back(seconds);
        // A long rest is cut to 0.2 s, so a timer of a minute doesn't hold up the test.
        std::this_thread::sleep_for(std::chrono::duration<double>(std::min(seconds, 0.2)));
    }
    void collect_events(Input& input) override
    {
        if (on_events)
            on_events(input);
    }
};

}

TEST(MainLoop, SleepsWhileNothingMovesAndPresentsOnlyNewFrames)
{
    Tree tree;
    SleepyDevice device;
    Timer timer;
    timer.start(0.05);
    timer.timeout.connect([&] { device.quit(); });
    run(tree, device);
    EXPECT_EQ(device.frames_shown, 1);
    // The loop rests once, and no longer than until the timer is due.
    ASSERT_EQ(device.rests.size(), 1u);
    EXPECT_LE(device.rests[0], 0.05);
}

TEST(MainLoop, TheTimeSleptIsNotAddedToNewTweens)
{
    Tree tree;
    tree.step(0);
    SleepyDevice device;
    Timer far;
    far.start(60);
    double value = -1;
    device.on_events = [&](Input&) {
        // quit() below is called while events are collected, but the frame is still finished, so
        // the new tween gets its first step. The condition keeps a later call from starting
        // another one.
        if (!device.wants_quit())
            tween(&tree.root()).value(0, 1, [&](double now) { value = now; }).over(10);
        device.quit();
    };
    run(tree, device);
    ASSERT_FALSE(device.rests.empty());
    EXPECT_GE(value, 0);
    // If the 0.2 s of sleep were added, an even tween over 10 s would already be at about 0.02.
    EXPECT_LT(value, 0.01);
    // 60 s less the 0.2 s that were really slept.
    EXPECT_NEAR(far.time_left(), 59.8, 0.1) << "the clock continued during the frame";
}

TEST(MainLoop, DrawsNothingWhileTheWindowIsHidden)
{
    Tree tree;
    SleepyDevice device;
    device.script().is_hidden = true;
    int frames = 0;
    tree.drawn.connect([&] {
        // Asks for the next frame from within this one, so that a second one follows.
        tree.request_draw();
        if (++frames == 2)
            device.quit();
    });
    run(tree, device);
    EXPECT_EQ(frames, 2) << "a task that waits for a frame resumes";
    EXPECT_EQ(device.frames_shown, 0);
}
