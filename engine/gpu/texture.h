#pragma once
#include "engine/base/geometry.h"
#include "engine/images/image.h"
#include <memory>
#include <vector>

/// How a texture keeps its pixels. DEPTH is only drawn into.
enum class PixelFormat { RGBA8, R8, DEPTH };

struct TextureOptions {
    PixelFormat format = PixelFormat::RGBA8;
    bool is_smooth = true; ///< blends neighbouring pixels when drawn larger or smaller
    bool has_mipmaps = false; ///< stays clean when drawn much smaller
    bool starts_clear = true; ///< else with whatever the card's memory held
};

/// A picture on the graphics card. Its first row is the upper one, its colours are premultiplied by their opacity.
///
/// It can be made and filled on another thread, and handed over; it goes to the card when it is first drawn.
class Texture {
public:
    explicit Texture(const Image& image, TextureOptions options = {});
    /// Transparent black.
    Texture(int width, int height, TextureOptions options = {});
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    int width() const { return _width; }
    int height() const { return _height; }
    Vec2 size() const { return {_width, _height}; }
    const TextureOptions& options() const { return _options; }

    /// Replaces the rectangle whose upper left corner is at (x, y); what lies outside is left out.
    void update(const Image& part, int x = 0, int y = 0);
    /// The same with rows of `width` pixels in the texture's own format: one byte each for R8, four for RGBA8.
    void update(const std::uint8_t* pixels, int x, int y, int width, int height);

    /// For shaders: makes it readable at that unit; nothing for -1, which is that of an unknown sampler.
    void bind(int unit) const;
    /// The card's own name for it; 0 without a card.
    unsigned handle() const;

private:
    void _create() const;
    void _send(const std::uint8_t* pixels, int x, int y, int width, int height) const;

    int _width = 0;
    int _height = 0;
    TextureOptions _options;
    std::vector<std::uint8_t> _pixels; ///< what was put into it, as phones' cards forget everything now and then
    mutable unsigned _name = 0;
    mutable int _generation = 0;
    mutable bool _needs_mipmaps = false;
};
