#pragma once
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

/// How the numbers of a vertex are stored. The normalized formats arrive in the shader as 0 to 1 or -1 to 1.
enum class NumberFormat { FLOAT, BYTE_0_1, SHORT_0_1, SHORT_1_1, PACKED_1_1 };

/// An input of the vertex stage: `layout(location = …) in`.
struct VertexInput {
    int location;
    int count; ///< of numbers, 1 to 4; PACKED_1_1 always has four in 32 bits: 10, 10, 10 and 2
    NumberFormat format;
    int offset; ///< in bytes from the start of the vertex
};

struct VertexLayout {
    int stride;
    std::vector<VertexInput> inputs;
};

/// Vertices with their layout, and triangles between them. There can also be a row of values for each instance.
class VertexArray {
public:
    /// If it `streams`, the data is replaced in each frame.
    explicit VertexArray(VertexLayout layout, bool streams = false);
    VertexArray(VertexLayout layout, VertexLayout per_instance, bool streams = false);
    ~VertexArray();
    VertexArray(const VertexArray&) = delete;
    VertexArray& operator=(const VertexArray&) = delete;

    template <class Vertex> void set_vertices(std::span<const Vertex> vertices) { _fill(0, std::as_bytes(vertices)); }
    template <class Row> void set_instances(std::span<const Row> rows) { _fill(1, std::as_bytes(rows)); }
    void set_indices(std::span<const std::uint16_t> indices);
    void set_indices(std::span<const std::uint32_t> indices);

    /// Draws the triangles of `count` indices, beginning with index `first`.
    void draw(int first, int count);
    void draw_instances(int first, int count, int instances);

private:
    struct Buffer {
        VertexLayout layout;
        unsigned name = 0;
        std::vector<std::byte> bytes; ///< a copy of the content, because phones' GPUs lose theirs now and then
        std::size_t capacity = 0;
    };

    bool _prepare();
    void _fill(int buffer, std::span<const std::byte> bytes);
    void _send(int buffer, std::span<const std::byte> bytes);
    void _describe(const Buffer& buffer, unsigned divisor) const;

    Buffer _buffers[3]; ///< vertices, instances, indices
    bool _streams;
    bool _has_wide_indices = false;
    unsigned _name = 0;
    int _generation = 0;
};
