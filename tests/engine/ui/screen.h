/*
 * Gives tests a running interface without a window or a real clock: they send input events to the
 * tree and advance time by stepping it. The device is provided to the tree before the interface
 * starts, and input takes the same route through the tree's dispatcher for touches, keys and text.
 * Changes to the layout generally need a frame() before their result is checked.
 */
#pragma once
#include "engine/platform/scripted_device.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/interface.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include <glm/gtc/constants.hpp>
#include <gtest/gtest.h>

/// A running interface of 800 × 600 units, with simulated touches.
struct Screen : testing::Test {
    // The order matters: the initialiser of interface uses the device and the tree, which must
    // exist by then. They are destroyed in reverse, the tree before the device it refers to.
    ScriptedDevice device;
    Tree tree;
    Interface& interface = _start();

    void frame() { tree.step(1.0 / 60); }

    bool touch(InputEvent::Kind kind, Vec2 at)
    {
        return tree.input().dispatch({.kind = kind, .position = at, .finger = 0, .is_held = true});
    }
    bool tap(Vec2 at)
    {
        // Only the press decides the result. The release is sent in any case, so no finger stays
        // down.
        const bool is_used = touch(InputEvent::Kind::PRESS, at);
        touch(InputEvent::Kind::RELEASE, at);
        return is_used;
    }
    /// Drags a finger in ten steps over ten frames.
    void drag(Vec2 from, Vec2 to, bool lets_go = true)
    {
        touch(InputEvent::Kind::PRESS, from);
        for (int i = 1; i <= 10; i++) {
            // Time has to pass between the moves, otherwise the finger would have no speed and
            // could not start a glide. The tenth move ends exactly at the target.
            frame();
            touch(InputEvent::Kind::MOVE, from + (to - from) * (float(i) / 10));
        }
        if (lets_go)
            touch(InputEvent::Kind::RELEASE, to);
    }
    bool key(Key key, bool shift = false, bool control = false)
    {
        return tree.input().dispatch(
            {.kind = InputEvent::Kind::KEY_DOWN, .key = key, .shift = shift, .control = control});
    }
    void type(std::string text) { tree.input().dispatch({.kind = InputEvent::Kind::TEXT, .text = std::move(text)}); }

private:
    Interface& _start()
    {
        tree.provide_service<Device>(device);
        auto& started = tree.start_service<Interface>();
        started.set_size({800, 600});
        return started;
    }
};
