/*
 * Keeps a picture's pixels in memory and uploads them when the GPU needs them. `update` converts
 * and crops a rectangle, writes it to `_pixels`, and lets `_send` upload it if the GPU is on.
 * `handle` creates the OpenGL texture once per generation and fills it from `_pixels`; `bind`
 * relies on it and renews the mipmaps before shaders read them. Without any `update`, `_pixels`
 * stays empty, so that a texture that is just drawn into has no copy.
 */
#include "engine/gpu/texture.h"
#include "engine/gpu/device.h"
#include "engine/gpu/formats.h"
#include "engine/gpu/internal.h"
#include <epoxy/gl.h>

/// The unit for creating and filling textures. No shader reads from it, so that this never replaces a texture in use.
static constexpr int UPLOAD_UNIT = 15;

// Adding 127 rounds the division: a colour of 200 at opacity 128 becomes (25600 + 127) / 255 =
// 100. Opaque pixels stay as they are.
static std::vector<std::uint8_t> _premultiplied(const Image& image)
{
    std::vector<std::uint8_t> pixels = image.pixels;
    for (std::size_t i = 0; i + 3 < pixels.size(); i += 4)
        if (const unsigned opacity = pixels[i + 3]; opacity < 255)
            for (std::size_t c = i; c < i + 3; c++)
                pixels[c] = std::uint8_t((pixels[c] * opacity + 127) / 255);
    return pixels;
}

Texture::Texture(const Image& image, TextureOptions options) : Texture(image.width, image.height, options)
{
    update(image);
}

Texture::Texture(int width, int height, TextureOptions options)
    : _width(std::max(width, 1)),
      _height(std::max(height, 1)),
      _options(options)
{
}

Texture::~Texture()
{
    gpu::discard(gpu::Kind::TEXTURE, _name, _generation);
}

/// Returns the pixels as the texture stores them: all four bytes, or only the opacity.
static std::vector<std::uint8_t> _in_format(const Image& image, PixelFormat format)
{
    if (format != PixelFormat::R8)
        return _premultiplied(image);
    std::vector<std::uint8_t> pixels(image.pixels.size() / 4);
    for (std::size_t i = 0; i < pixels.size(); i++)
        pixels[i] = image.pixels[i * 4 + 3];
    return pixels;
}

void Texture::update(const Image& part, int x, int y)
{
    if (!part.is_empty())
        update(_in_format(part, _options.format).data(), x, y, part.width, part.height);
}

void Texture::update(const std::uint8_t* pixels, int x, int y, int width, int height)
{
    if (_options.format == PixelFormat::DEPTH)
        return;
    const std::size_t depth = gpu::gl_format(_options.format).bytes;
    // These bounds count within the given pixels, not the texture. With x = -10, a width of 50 and
    // a texture 100 wide, columns 10 to 49 remain and land at column 0.
    const int left = std::max(0, -x);
    const int top = std::max(0, -y);
    const int right = std::min(width, _width - x);
    const int bottom = std::min(height, _height - y);
    if (left >= right || top >= bottom)
        return;
    std::vector<std::uint8_t> cropped;
    // Columns that are cut off leave gaps between the rows, so the rest is packed together. Either
    // way, `pixels` then starts at the first kept row, with `right - left` pixels per row.
    if (left > 0 || right < width) {
        for (int row = top; row < bottom; row++) {
            const std::uint8_t* start = pixels + std::size_t(row) * width * depth;
            cropped.insert(cropped.end(), start + left * depth, start + right * depth);
        }
        pixels = cropped.data();
    } else
        pixels += std::size_t(top) * width * depth;
    // Has to come before `_pixels` changes. A texture created here receives the old content, then
    // the new rectangle below; otherwise that rectangle would be uploaded twice.
    const bool is_on_gpu = handle();
    _pixels.resize(std::size_t(_width) * _height * depth);
    for (int row = 0; row < bottom - top; row++)
        std::copy_n(pixels + std::size_t(row) * (right - left) * depth, (right - left) * depth,
            &_pixels[(std::size_t(y + top + row) * _width + x + left) * depth]);
    if (is_on_gpu)
        _send(pixels, x + left, y + top, right - left, bottom - top);
}

void Texture::_send(const std::uint8_t* pixels, int x, int y, int width, int height) const
{
    const auto& format = gpu::gl_format(_options.format);
    gpu::use_texture(UPLOAD_UNIT, GL_TEXTURE_2D, _name);
    // The upload goes to the active unit, whichever texture was bound last, so the unit is chosen
    // explicitly.
    glActiveTexture(GL_TEXTURE0 + UPLOAD_UNIT);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, format.layout, format.type, pixels);
    gpu::counters().uploaded_bytes += std::uint64_t(width) * height * format.bytes;
    // `bind` does the work later, so several updates in a row cost one renewal.
    _needs_mipmaps = _options.has_mipmaps;
}

void Texture::_create() const
{
    _generation = gpu::generation();
    glGenTextures(1, &_name);
    gpu::use_texture(UPLOAD_UNIT, GL_TEXTURE_2D, _name);
    glActiveTexture(GL_TEXTURE0 + UPLOAD_UNIT);
    // Enough levels to halve the longer side down to 1: 256 × 64 gives 8 + 1 = 9.
    const int levels = _options.has_mipmaps ? int(std::log2(std::max(_width, _height))) + 1 : 1;
    const auto set = [](unsigned parameter, unsigned value) { glTexParameteri(GL_TEXTURE_2D, parameter, int(value)); };
    const unsigned filter = _options.is_smooth ? GL_LINEAR : GL_NEAREST;
    set(GL_TEXTURE_MAG_FILTER, filter);
    set(GL_TEXTURE_MIN_FILTER, _options.has_mipmaps ? GL_LINEAR_MIPMAP_LINEAR : filter);
    set(GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    set(GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    set(GL_TEXTURE_MAX_LEVEL, unsigned(levels - 1));
    const auto& format = gpu::gl_format(_options.format);
    // Reserves storage without content. The shorter side stops at 1, so level 7 of 256 × 64 is 2 ×
    // 1.
    for (int level = 0; level < levels; level++)
        glTexImage2D(GL_TEXTURE_2D, level, int(format.stored), std::max(1, _width >> level),
            std::max(1, _height >> level), 0, format.layout, format.type, nullptr);
    // A shadow sampler then compares: 1 where the given depth is at most the stored one, otherwise
    // 0.
    if (_options.format == PixelFormat::DEPTH) {
        set(GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        set(GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    }
}

unsigned Texture::handle() const
{
    if (!gpu::is_on())
        return 0;
    if (_generation == gpu::generation())
        return _name;
    _create();
    if (!_pixels.empty())
        _send(_pixels.data(), 0, 0, _width, _height);
    else if (_options.format != PixelFormat::DEPTH && _options.starts_clear) {
        // New storage has undefined content, so zeros are sent once, without keeping them in
        // `_pixels`.
        const std::vector<std::uint8_t> nothing(std::size_t(_width) * _height * gpu::gl_format(_options.format).bytes);
        _send(nothing.data(), 0, 0, _width, _height);
    }
    return _name;
}

void Texture::bind(int unit) const
{
    const unsigned name = handle();
    if (!name || unit < 0)
        return;
    if (_needs_mipmaps) {
        // Works on the upload unit, so that the textures bound for the coming draw call stay in
        // place.
        gpu::use_texture(UPLOAD_UNIT, GL_TEXTURE_2D, name);
        glActiveTexture(GL_TEXTURE0 + UPLOAD_UNIT);
        glGenerateMipmap(GL_TEXTURE_2D);
        _needs_mipmaps = false;
    }
    gpu::use_texture(unit, GL_TEXTURE_2D, name);
}
