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
        _capacity = 0;
        glGenBuffers(1, &_name);
    }
    gpu::counters().uploaded_bytes += bytes.size();
    glBindBuffer(GL_UNIFORM_BUFFER, _name);
    // Fresh storage each time: the card may still be reading the last frame's.
    _capacity = std::max(_capacity, bytes.size());
    glBufferData(GL_UNIFORM_BUFFER, std::ptrdiff_t(_capacity), nullptr, GL_STREAM_DRAW);
    glBufferSubData(GL_UNIFORM_BUFFER, 0, std::ptrdiff_t(bytes.size()), bytes.data());
}

void UniformBuffer::bind(unsigned point, std::size_t offset, std::size_t size) const
{
    if (gpu::is_on() && _name)
        glBindBufferRange(GL_UNIFORM_BUFFER, point, _name, std::ptrdiff_t(offset), std::ptrdiff_t(size));
}
