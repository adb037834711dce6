#pragma once
#include "engine/base/geometry.h"
#include <cstdint>
#include <optional>

class RenderTarget;

/// How what is drawn joins what is there. Colours are premultiplied by their opacity everywhere on the card.
enum class Blend { NONE, OVER, ADD, MULTIPLY };
enum class Cull { NONE, BACK, FRONT };

/// What stays the same for many draw calls.
struct DrawState {
    Blend blend = Blend::OVER;
    Cull cull = Cull::NONE;
    bool tests_depth = false;
    bool writes_depth = false;
    bool writes_color = true;
    std::optional<Rect> scissor; ///< in pixels from the upper left corner
    float depth_slope = 0, depth_offset = 0; ///< pushes surfaces back, for shadow maps
    bool operator==(const DrawState&) const = default;
};

/// The graphics card: one context for the whole program. Without one, everything in this folder can be made and asked,
/// and draws nothing.
namespace gpu {

/// Makes a context that needs no display, by software where there is no card. True when there is one, also from before.
bool start_off_screen();
/// Uses the context that the window has just made current on this thread.
bool adopt_current();
/// The window and its context are about to go.
void stop();
/// On any other thread than the one that draws there is no card.
bool is_on();
/// Tells contexts apart: what was drawn in one is lost to the next. 0 without a context.
int generation();

/// Uses `state` for what is drawn next.
void apply(const DrawState& state);
/// Draws go to `target`; to the window, `window_size` pixels large, without one.
void draw_to(RenderTarget* target, Vec2 window_size = Vec2(0));
/// The size in pixels of what is being drawn to.
Vec2 target_size();
/// Fills it, or a part in pixels, scissors aside; the depth too, if there is one.
void clear(Color color, const std::optional<Rect>& part = {});
/// Only the depth; of a part in pixels, to which draws are then confined and fitted, if one is given.
void clear_depth(std::optional<Rect> part = {});

/// Waits until all that was asked for has been drawn; for measuring.
void wait();

/// What has been sent to the card since the program started; callers compare two readings.
struct Counters {
    std::uint64_t draw_calls = 0;
    std::uint64_t triangles = 0;
    std::uint64_t uploaded_bytes = 0;
    std::uint64_t shaders = 0; ///< compiled
};
Counters& counters();

/// Draws go back to where they went when this began.
class Detour {
public:
    Detour();
    ~Detour();
    Detour(const Detour&) = delete;

private:
    unsigned _framebuffer;
    Vec2 _size;
    float _y_sign;
};

}
