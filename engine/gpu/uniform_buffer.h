#pragma once
#include <cstddef>
#include <span>

/// Values that many shaders read at once, or that many draw calls share: filled anew each frame, then read in pieces.
class UniformBuffer {
public:
    UniformBuffer() = default;
    ~UniformBuffer();
    UniformBuffer(const UniformBuffer&) = delete;
    UniformBuffer& operator=(const UniformBuffer&) = delete;

    void set(std::span<const std::byte> bytes);
    template <class T> void set_block(const T& block) { set(std::as_bytes(std::span(&block, 1))); }
    /// Shaders whose block reads from `point` see `size` bytes from `offset`, which is a multiple of 256.
    void bind(unsigned point, std::size_t offset, std::size_t size) const;

private:
    unsigned _name = 0;
    int _generation = 0;
    std::size_t _capacity = 0;
};
