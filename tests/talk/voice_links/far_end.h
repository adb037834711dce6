/*
 * Steps a scene tree by the measured time until a condition holds or the time is up, so that tests
 * can wait for work on other threads.
 */
#pragma once
#include "engine/scene/mailbox.h"
#include "engine/scene/tree.h"
#include "game/talk/voice_links/direct_connection.h"
#include <chrono>
#include <thread>

/// A tree that runs in real time, for events on other threads.
struct RealTime {
    template <class Condition> bool wait_for(Condition condition, double seconds = 10)
    {
        const auto begin = std::chrono::steady_clock::now();
        auto last = begin;
        // The condition comes first: if it already holds, the tree isn't stepped at all.
        while (!condition()) {
            const auto now = std::chrono::steady_clock::now();
            if (now - begin > std::chrono::duration<double>(seconds))
                return false;
            tree.step(std::chrono::duration<double>(now - last).count());
            last = now;
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        return true;
    }
    void wait(double seconds)
    {
        // Never true, so the full time passes while the tree keeps stepping.
        wait_for([] { return false; }, seconds);
    }
    Tree tree;
    Mailbox& mail = tree.start_service<Mailbox>();
};
