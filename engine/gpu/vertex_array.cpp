/*
 * Draws indexed triangles from three buffers: vertices, values per instance, and indices. `_fill`
 * keeps a copy of the bytes and passes them to `_send` if the OpenGL objects exist. `_prepare`
 * creates these objects once per generation and uploads the copies, so data that was set without a
 * GPU arrives at the latest with the first draw call.
 */
#include "engine/gpu/vertex_array.h"
#include "engine/gpu/device.h"
#include "engine/gpu/internal.h"
#include <epoxy/gl.h>

// These are places in `_buffers`, but `_prepare` also passes the first two on as divisors: 0
// advances per vertex, 1 per instance. They can't be renumbered freely.
static constexpr int VERTICES = 0;
static constexpr int INSTANCES = 1;
static constexpr int INDICES = 2;

VertexArray::VertexArray(VertexLayout layout, bool streams) : _streams(streams)
{
    _buffers[VERTICES].layout = std::move(layout);
}

VertexArray::VertexArray(VertexLayout layout, VertexLayout per_instance, bool streams)
    : VertexArray(std::move(layout), streams)
{
    _buffers[INSTANCES].layout = std::move(per_instance);
}

VertexArray::~VertexArray()
{
    gpu::discard(gpu::Kind::VERTEX_ARRAY, _name, _generation);
    for (const auto& buffer : _buffers)
        gpu::discard(gpu::Kind::BUFFER, buffer.name, _generation);
}

void VertexArray::set_indices(std::span<const std::uint16_t> indices)
{
    _has_wide_indices = false;
    _fill(INDICES, std::as_bytes(indices));
}

void VertexArray::set_indices(std::span<const std::uint32_t> indices)
{
    _has_wide_indices = true;
    _fill(INDICES, std::as_bytes(indices));
}

void VertexArray::_describe(const Buffer& buffer, unsigned divisor) const
{
    if (buffer.layout.inputs.empty())
        return;
    struct Format {
        unsigned type;
        bool is_normalized;
    };
    // Indexed by `NumberFormat`, so the order has to match its values. Normalized integers reach
    // the shader as fractions: a byte of 255 becomes 1.0.
    constexpr Format FORMATS[] = {{GL_FLOAT, false}, {GL_UNSIGNED_BYTE, true}, {GL_UNSIGNED_SHORT, true},
        {GL_SHORT, true}, {GL_INT_2_10_10_10_REV, true}};
    glBindBuffer(GL_ARRAY_BUFFER, buffer.name);
    for (const auto& input : buffer.layout.inputs) {
        const auto [type, is_normalized] = FORMATS[int(input.format)];
        const auto location = unsigned(input.location);
        glEnableVertexAttribArray(location);
        // The packed type holds four components in one number, so `count` doesn't apply to it. The
        // call also records the buffer bound above as the source of this input.
        glVertexAttribPointer(location, input.format == NumberFormat::PACKED_1_1 ? 4 : input.count, type, is_normalized,
            buffer.layout.stride, reinterpret_cast<const void*>(std::intptr_t(input.offset)));
        glVertexAttribDivisor(location, divisor);
    }
}

bool VertexArray::_prepare()
{
    if (!gpu::is_on())
        return false;
    if (_generation == gpu::generation())
        return true;
    _generation = gpu::generation();
    glGenVertexArrays(1, &_name);
    gpu::use_vertex_array(_name);
    for (int i = 0; i < 3; i++) {
        Buffer& buffer = _buffers[i];
        glGenBuffers(1, &buffer.name);
        buffer.capacity = 0;
        // The vertex array remembers this binding, which is why it has to be in use already.
        if (i == INDICES)
            glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffer.name);
        else
            _describe(buffer, unsigned(i));
        if (!buffer.bytes.empty())
            _send(i, buffer.bytes);
    }
    return true;
}

void VertexArray::_fill(int buffer, std::span<const std::byte> bytes)
{
    _buffers[buffer].bytes.assign(bytes.begin(), bytes.end());
    // Asked before `_prepare`, which uploads the new copy itself when it creates the buffers.
    // Asking afterwards would send the bytes twice.
    const bool is_on_gpu = gpu::is_on() && _generation == gpu::generation();
    if (_prepare() && is_on_gpu)
        _send(buffer, bytes);
}

void VertexArray::_send(int index, std::span<const std::byte> bytes)
{
    Buffer& buffer = _buffers[index];
    const unsigned target = index == INDICES ? GL_ELEMENT_ARRAY_BUFFER : GL_ARRAY_BUFFER;
    // Binding an index buffer changes the vertex array in use, so without this line another object
    // could lose its indices.
    gpu::use_vertex_array(_name);
    glBindBuffer(target, buffer.name);
    if (_streams)
        return gpu::refill(target, bytes, buffer.capacity);
    glBufferData(target, std::ptrdiff_t(bytes.size()), bytes.data(), GL_STATIC_DRAW);
    gpu::counters().uploaded_bytes += bytes.size();
}

void VertexArray::draw(int first, int count)
{
    draw_instances(first, count, 1);
}

void VertexArray::draw_instances(int first, int count, int instances)
{
    if (count <= 0 || instances <= 0 || !_prepare())
        return;
    gpu::use_vertex_array(_name);
    const unsigned type = _has_wide_indices ? GL_UNSIGNED_INT : GL_UNSIGNED_SHORT;
    // OpenGL wants an offset in bytes: `first` = 6 gives 12 with 16-bit indices and 24 with 32-bit
    // ones.
    const void* start = reinterpret_cast<const void*>(std::intptr_t(first) * (_has_wide_indices ? 4 : 2));
    if (instances == 1)
        glDrawElements(GL_TRIANGLES, count, type, start);
    else
        glDrawElementsInstanced(GL_TRIANGLES, count, type, start, instances);
    gpu::counters().draw_calls++;
    // One or two indices left over draw nothing, so 7 indices count as 2 triangles per instance.
    gpu::counters().triangles += std::uint64_t(count / 3) * std::uint64_t(instances);
}
