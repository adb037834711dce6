#pragma once
#include "engine/base/geometry.h"
#include <cstdint>
#include <optional>

class RenderTarget;

/// How drawn colours are combined with those in the target. On the GPU, all colours are premultiplied by their opacity.
enum class Blend { NONE, OVER };
enum class Cull { NONE, BACK, FRONT };

/// Settings that stay the same for many draw calls.
struct DrawState {
    Blend blend = Blend::OVER;
    Cull cull = Cull::NONE;
    bool tests_depth = false;
    bool writes_depth = false;
    bool writes_color = true;
    std::optional<Rect> scissor; ///< in pixels from the upper left corner
    float depth_slope = 0, depth_offset = 0; ///< as in glPolygonOffset: pushes surfaces back, for shadow maps
    bool operator==(const DrawState&) const = default;
};

/// The GPU, with one OpenGL context for the whole program. Without a context, everything in this module can still be
/// created and called, but nothing is drawn.
namespace gpu {

/// Creates a context that needs no display, and draws by software if there is no GPU. Returns true if there is a
/// context, even if it was there before.
bool start_off_screen();
/// Uses the context that the window has just made current on this thread. Returns false if its OpenGL is too old.
bool adopt_current();
/// Call it before the window and its context are destroyed.
void stop();
/// True if there is a context. Only the thread that draws has one.
bool is_on();
/// A number that is different for each context: what was drawn in one is lost in the next. 0 without a context.
int generation();

/// Uses `state` for the following draw calls.
void apply(const DrawState& state);
/// Directs the following draw calls to `target`. If it is null, they go to the window, which has `window_size` pixels.
void draw_to(RenderTarget* target, Vec2 window_size = Vec2(0));
/// The size in pixels of the current target.
Vec2 target_size();
/// Fills the target, or a part of it in pixels, regardless of the scissor. Also clears the depth, if there is one.
void clear(Color color, const std::optional<Rect>& part = {});
/// Only clears the depth. If a part is given, in pixels, the following draw calls are scaled and restricted to it.
void clear_depth(std::optional<Rect> part = {});

/// Waits until the GPU has finished drawing; for measurements.
void wait();

/// What has been sent to the GPU since the program started. Take the difference between two readings.
struct Counters {
    std::uint64_t draw_calls = 0;
    std::uint64_t triangles = 0;
    std::uint64_t uploaded_bytes = 0;
    std::uint64_t shaders = 0; ///< compiled
};
Counters& counters();

/// When destroyed, directs draw calls to the target that was current when this object was created.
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
