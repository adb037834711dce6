/*
 * Spaces redraws so that objects move 1.4 pixels between them, within 1/60 to 0.25 seconds: at 14
 * pixels a second, one every 0.1 seconds.
 */
#include "game/table/board/camera/slow_motion.h"
#include "engine/ui/interface.h"
#include "engine/world/world_view.h"

double next_picture_after(const WorldView& view, float units_a_second)
{
    constexpr float STEP = 1.4f;
    constexpr double SHORTEST = 1.0 / 60, LONGEST = 0.25;
    const auto* interface = Interface::around(view);
    const float speed = units_a_second * (interface ? interface->pixels_per_unit() : 1) * view.quality().scale;
    return std::clamp(double(STEP / std::max(speed, 0.01f)), SHORTEST, LONGEST);
}
