/*
 * Checks what a signal promises while its handlers change the things it depends on: they connect,
 * disconnect, emit again, or destroy the signal or the source of its arguments. Handlers and
 * waiting coroutines are served inside emit(), so a test can check its log on the next line. Most
 * tests record calls in a string or counter that outlives the signal.
 */
#include "engine/base/signal.h"
#include <gtest/gtest.h>

namespace {

struct Listener : Object {
    std::vector<int> heard;
    void hear(int value) { heard.push_back(value); }
};

}

TEST(Signal, CallsHandlersInOrderWithTheArgumentsTheyAccept)
{
    Signal<int, std::string> signal;
    std::string log;
    signal.connect([&] { log += "a"; });
    signal.connect([&](int n) { log += std::to_string(n); });
    signal.connect([&](int, const std::string& text) { log += text; });
    signal.emit(7, "z");
    EXPECT_EQ(log, "a7z");
}

TEST(Signal, AConnectionEndsWithItsReceiver)
{
    Signal<int> signal;
    auto listener = std::make_unique<Listener>();
    signal.connect(listener.get(), &Listener::hear);
    // Connecting the same method of the same receiver again adds nothing: the value 1 is heard
    // once.
    signal.connect(listener.get(), &Listener::hear);
    signal.emit(1);
    EXPECT_EQ(listener->heard, std::vector<int>{1});
    listener.reset();
    signal.emit(2);
    EXPECT_FALSE(signal.has_listeners());
}

TEST(Signal, CanBeDestroyedByAHandler)
{
    auto signal = std::make_unique<Signal<>>();
    int calls = 0;
    signal->connect([&] {
        calls++;
        // The signal is destroyed in the middle of its own emission. The emission has to stop
        // there, so the second handler isn't called and the count stays at 1.
        signal.reset();
    });
    signal->connect([&] { calls++; });
    signal->emit();
    EXPECT_EQ(calls, 1);
}

static Task<> collect(Signal<int>& signal, std::vector<int>* heard, int count)
{
    // After being resumed, the coroutine waits on the same signal while the emission is still
    // running. It must not receive that value again, so 1 is recorded once and the second round
    // waits for 2.
    for (int i = 0; i < count; i++)
        heard->push_back(co_await signal);
}

TEST(Signal, ResumesWaitersInsideTheEmissionAndOnlyOncePerEmission)
{
    Signal<int> signal;
    std::vector<int> heard;
    Task<> task = collect(signal, &heard, 2);
    signal.emit(1);
    EXPECT_EQ(heard, std::vector<int>{1});
    signal.emit(2);
    EXPECT_EQ(heard, (std::vector<int>{1, 2}));
    EXPECT_TRUE(task.is_done());
}

TEST(Signal, LetsHandlersConnectDisconnectAndEmitAgain)
{
    Signal<int> signal;
    std::string log;
    Connection second;
    signal.connect([&](int n) {
        log += "a" + std::to_string(n);
        if (n == 1) {
            signal.connect([&](int n) { log += "new" + std::to_string(n); });
            // The inner emission finishes first: a2, b2, c2 and new2. Then the second handler is
            // disconnected and never gets the outer 1, which goes on to c. The new handler was
            // connected during the outer emission and doesn't get that value either.
            signal.emit(2);
            second.disconnect();
        }
    });
    second = signal.connect([&](int n) { log += "b" + std::to_string(n); });
    signal.connect([&](int n) { log += "c" + std::to_string(n); });
    signal.emit(1);
    EXPECT_EQ(log, "a1a2b2c2new2c1")
        << "the other handlers get the inner value first; a new handler doesn't get the outer one";
}

TEST(Signal, ArgumentsSurviveChangesOfTheirSource)
{
    struct Field {
        Signal<std::string> changed;
        // The length keeps the characters outside the string object, so destroying the field also
        // frees them. The handlers below still read the old text after it has been changed and
        // after its owner is gone.
        std::string text = "a text too long to stand in the string itself";
    };
    auto field = std::make_unique<Field>();
    std::string heard;
    field->changed.connect([&](const std::string& text) {
        field->text = "other";
        heard += text.substr(0, 6);
    });
    field->changed.connect([&](const std::string& text) {
        field.reset();
        heard += text.substr(0, 6);
    });
    field->changed.emit(field->text);
    EXPECT_EQ(heard, "a texta text");
}

TEST(Signal, OneShotConnectionsAreCalledOnce)
{
    struct Counter : Object {
        int count = 0;
    } counter;
    Signal<> signal;
    // The connection has to end before its handler runs. The emission inside the handler would
    // otherwise call it again without end.
    signal.connect_once(&counter, [&] {
        counter.count++;
        signal.emit();
    });
    EXPECT_TRUE(signal.is_awaited());
    signal.emit();
    signal.emit();
    EXPECT_EQ(counter.count, 1);
}

static Task<> retest(Signal<int>& signal, int* rounds)
{
    // Values above zero continue the loop and anything else ends it. Both tasks wait again inside
    // the emission that resumed them, yet two emissions count as exactly two rounds for each.
    while (co_await signal > 0)
        ++*rounds;
}

TEST(Signal, AWaiterThatWaitsAgainIsNotResumedTwice)
{
    Signal<int> signal;
    int first = 0, second = 0;
    // The returned handle is dropped, and the task goes on waiting for the signal.
    retest(signal, &first);
    retest(signal, &second);
    signal.emit(1);
    signal.emit(1);
    EXPECT_EQ(first, 2);
    EXPECT_EQ(second, 2);
}
