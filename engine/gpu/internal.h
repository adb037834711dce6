#pragma once
#include <cstddef>
#include <span>

/// Shared by the classes of this module. Don't include it anywhere else.
namespace gpu {

enum class Kind { TEXTURE, BUFFER, VERTEX_ARRAY, FRAMEBUFFER, RENDERBUFFER, PROGRAM };

/// True for OpenGL, false for OpenGL ES.
bool is_desktop();

/// Deletes an OpenGL object. Can be called from any thread.
void discard(Kind kind, unsigned name, int generation);

void use_texture(int unit, unsigned target, unsigned name);
/// Returns true if another program was in use.
bool use_program(unsigned name);
void use_vertex_array(unsigned name);
/// The sign that the y axis needs: 1 for the window, -1 for textures. These are drawn upside down, because pictures
/// start with their upper row, but OpenGL starts with the lower one.
float y_sign();
/// Fills the buffer that is bound to `target`, and enlarges it if necessary. The buffer gets new storage each time, as
/// the GPU may still be reading the last frame's.
void refill(unsigned target, std::span<const std::byte> bytes, std::size_t& capacity);

/// From now on, `pthread_mutex_destroy` waits on this thread until nobody holds the mutex any more. Mesa's software
/// driver destroys mutexes that its other threads are still unlocking; these then write into freed memory.
void wait_for_locks();

/// Restores the target of `draw_to` after another framebuffer was bound.
void return_to_target();

}
