#include "engine/base/signal.h"
#include <gtest/gtest.h>

struct Listener : Object {
    std::vector<int> heard;
    void hear(int value) { heard.push_back(value); }
};

TEST(Signal, ReachesListenersInOrderWithAsManyArgumentsAsTheyTake)
{
    Signal<int, std::string> signal;
    std::string log;
    signal.connect([&] { log += "a"; });
    signal.connect([&](int n) { log += std::to_string(n); });
    signal.connect([&](int, const std::string& text) { log += text; });
    signal.emit(7, "z");
    EXPECT_EQ(log, "a7z");
}

TEST(Signal, EndsWithItsReceiver)
{
    Signal<int> signal;
    auto listener = std::make_unique<Listener>();
    signal.connect(listener.get(), &Listener::hear);
    signal.connect(listener.get(), &Listener::hear);
    signal.emit(1);
    EXPECT_EQ(listener->heard, std::vector<int>{1});
    listener.reset();
    signal.emit(2);
    EXPECT_FALSE(signal.has_listeners());
}

TEST(Signal, SurvivesAHandlerThatFreesIt)
{
    auto signal = std::make_unique<Signal<>>();
    int calls = 0;
    signal->connect([&] {
        calls++;
        signal.reset();
    });
    signal->connect([&] { calls++; });
    signal->emit();
    EXPECT_EQ(calls, 1);
}

static Task<> collect(Signal<int>& signal, std::vector<int>& heard, int count)
{
    for (int i = 0; i < count; i++)
        heard.push_back(co_await signal);
}

TEST(Signal, ResumesWaitersInsideTheEmissionAndOnlyOncePerEmission)
{
    Signal<int> signal;
    std::vector<int> heard;
    Task<> task = collect(signal, heard, 2);
    signal.emit(1);
    EXPECT_EQ(heard, std::vector<int>{1});
    signal.emit(2);
    EXPECT_EQ(heard, (std::vector<int>{1, 2}));
    EXPECT_TRUE(task.is_done());
}
