/*
 * Sets up drawing without a window, and steps and draws one frame at a time.
 */
#pragma once
#include "engine/gpu/device.h"
#include "engine/gpu/render_target.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/painter.h"
#include "engine/ui/interface.h"

/// An interface of 1280 × 720 pixels without a window, drawn by software.
struct OffScreen {
    // Stays first: members are initialized in this order, and the device has to be started before
    // the target.
    const bool can_draw = gpu::start_off_screen();
    Tree tree;
    Interface& interface = tree.start_service<Interface>();
    RenderTarget target{{1280, 720}};
    Painter painter;

    void frame()
    {
        tree.step(1.0 / 60);
        gpu::draw_to(&target);
        gpu::clear({0, 0, 0, 1});
        interface.draw(painter);
        // Without this wait, a measured frame could end before its drawing does.
        gpu::wait();
    }
};
