/*
 * Adds real drawing to the simulated screen and turns pixels into short strings that tests can
 * compare. Tests place areas with fill() and then call colors(), which runs a frame so that
 * pending changes are in the picture. Without OpenGL the tests are skipped rather than failed.
 */
#pragma once
#include "engine/gpu/device.h"
#include "engine/ui/widgets/panel.h"
#include "tests/engine/ui/screen.h"

/// An interface that is drawn off-screen, so that tests can check its pixels.
struct Seen : Screen {
    void SetUp() override
    {
        if (!gpu::start_off_screen())
            GTEST_SKIP() << "there is no OpenGL, not even in software";
    }
    ColorFill& fill(Node& parent, Color color, const Rect& place)
    {
        auto& area = parent.add<ColorFill>(color);
        area.set_position(place.position);
        area.set_size(place.size);
        return area;
    }
    std::string colors(std::initializer_list<Vec2> places)
    {
        frame();
        const Image picture = interface.take_picture();
        std::string found;
        for (const Vec2 place : places) {
            const std::uint8_t* pixel = picture.at(int(place.x), int(place.y));
            const auto* strongest = std::max_element(pixel, pixel + 3);
            // The strongest of red, green and blue names the pixel, so {0, 255, 0} gives "g". If
            // none exceeds 100, nothing was drawn there as far as tests care, and it is a dot.
            // Equal channels give the first of them.
            found += *strongest > 100 ? "rgb"[strongest - pixel] : '.';
        }
        return found;
    }
};
