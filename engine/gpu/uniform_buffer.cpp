/*
 * Owns an OpenGL buffer that `set` refills and `bind` shows to shader blocks in parts. No copy is
 * kept in memory, so in a new generation `set` has to run before `bind`.
 */
#include "engine/gpu/uniform_buffer.h"
#include "engine/gpu/device.h"
#include "engine/gpu/internal.h"
#include <epoxy/gl.h>

UniformBuffer::~UniformBuffer()
{
    gpu::discard(gpu::Kind::BUFFER, _name, _generation);
}

void UniformBuffer::set(std::span<const std::byte> bytes)
{
    if (!gpu::is_on())
        return;
    if (_generation != gpu::generation()) {
        _generation = gpu::generation();
        // The new buffer has no storage yet, so `refill` must not reuse the old size.
        _capacity = 0;
        glGenBuffers(1, &_name);
    }
    glBindBuffer(GL_UNIFORM_BUFFER, _name);
    gpu::refill(GL_UNIFORM_BUFFER, bytes, _capacity);
}

void UniformBuffer::bind(unsigned point, std::size_t offset, std::size_t size) const
{
    if (gpu::is_on() && _name)
        glBindBufferRange(GL_UNIFORM_BUFFER, point, _name, std::ptrdiff_t(offset), std::ptrdiff_t(size));
}
