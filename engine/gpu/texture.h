#pragma once
#include "engine/base/geometry.h"
#include "engine/images/image.h"
#include <memory>
#include <vector>

/// How a texture stores its pixels. DEPTH can only be drawn into.
enum class PixelFormat { RGBA8, R8, DEPTH };

struct TextureOptions {
    PixelFormat format = PixelFormat::RGBA8;
    bool is_smooth = true; ///< blends neighbouring pixels when drawn larger or smaller
    bool has_mipmaps = false; ///< looks clean when drawn much smaller
    bool starts_clear = true; ///< otherwise its content is undefined at first
};

/// A picture on the GPU. Its first row is the upper one, and its colours are premultiplied by their opacity.
///
/// A texture can be created and filled on another thread, then handed over. It is uploaded when it is first drawn.
class Texture {
public:
    explicit Texture(const Image& image, TextureOptions options = {});
    /// Starts as transparent black.
    Texture(int width, int height, TextureOptions options = {});
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    int width() const { return _width; }
    int height() const { return _height; }
    Vec2 size() const { return {_width, _height}; }
    const TextureOptions& options() const { return _options; }

    /// Replaces the rectangle whose upper left corner is at (x, y). Parts outside the texture are ignored.
    void update(const Image& part, int x = 0, int y = 0);
    /// The same with rows of `width` pixels in the texture's own format: one byte per pixel for R8, four for RGBA8.
    void update(const std::uint8_t* pixels, int x, int y, int width, int height);

    /// Makes shaders read the texture at that unit. Does nothing if `unit` is -1, which stands for an unknown sampler.
    void bind(int unit) const;
    /// Returns the texture's name in OpenGL, or 0 if there is no GPU.
    unsigned handle() const;

private:
    void _create() const;
    void _send(const std::uint8_t* pixels, int x, int y, int width, int height) const;

    int _width = 0;
    int _height = 0;
    TextureOptions _options;
    std::vector<std::uint8_t> _pixels; ///< a copy of the content, because phones' GPUs lose theirs now and then
    mutable unsigned _name = 0;
    mutable int _generation = 0; ///< the `gpu::generation` in which `_name` is valid
    mutable bool _needs_mipmaps = false;
};
