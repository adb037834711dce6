#pragma once
#include <cstddef>
#include <span>

/// What the classes of this folder tell each other; nobody else includes it.
namespace gpu {

enum class Kind { TEXTURE, BUFFER, VERTEX_ARRAY, FRAMEBUFFER, RENDERBUFFER, PROGRAM };

/// Desktops' OpenGL, and not the one of phones.
bool is_desktop();

/// Frees a name of the card, from any thread.
void discard(Kind kind, unsigned name, int generation);

void use_texture(int unit, unsigned target, unsigned name);
/// True when it was not in use yet.
bool use_program(unsigned name);
void use_vertex_array(unsigned name);
/// Pictures start with their upper row, the card with its lower one: textures are drawn upside down.
float y_sign();
/// Fills the buffer in use at `target`, which grows with need, in storage of its own: the card may still be reading the
/// last frame's.
void refill(unsigned target, std::span<const std::byte> bytes, std::size_t& capacity);

/// From now on this thread destroys no lock that another is still leaving. Mesa's driver that draws by software does
/// so, and its other thread then writes into memory that has become the game's.
void wait_for_locks();

/// Draws go again where `draw_to` sent them, after a framebuffer was bound for something else.
void return_to_target();

}
