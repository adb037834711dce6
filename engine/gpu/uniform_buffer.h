#pragma once
#include <cstddef>
#include <span>

/// Values shared by many shaders or many draw calls. The buffer is filled anew in each frame, then read in parts.
class UniformBuffer {
public:
    UniformBuffer() = default;
    ~UniformBuffer();
    UniformBuffer(const UniformBuffer&) = delete;
    UniformBuffer& operator=(const UniformBuffer&) = delete;

    void set(std::span<const std::byte> bytes);
    template <class T> void set_block(const T& block) { set(std::as_bytes(std::span(&block, 1))); }
    /// Makes the shader blocks at the binding point `point` read `size` bytes from `offset`, a multiple of 256.
    void bind(unsigned point, std::size_t offset, std::size_t size) const;

private:
    unsigned _name = 0; ///< of the OpenGL buffer
    int _generation = 0; ///< the `gpu::generation` in which the buffer was created
    std::size_t _capacity = 0; ///< in bytes
};
