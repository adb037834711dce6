/*
 * Draws into a texture through OpenGL framebuffers that are created late. `resize` replaces the
 * texture and drops the old objects; `_prepare` creates new ones when `framebuffer` or `finish`
 * finds that the generation differs. With several samples, drawing goes into a multisample
 * renderbuffer, and `finish` copies its colours into the texture, so it has to run before the
 * texture is used. `read` finishes first, then fetches the pixels.
 */
#include "engine/gpu/render_target.h"
#include "engine/base/log.h"
#include "engine/gpu/device.h"
#include "engine/gpu/formats.h"
#include "engine/gpu/internal.h"
#include <epoxy/gl.h>

RenderTarget::RenderTarget(glm::ivec2 size, TargetOptions options) : _size(0), _options(options)
{
    // `_size` is still 0, which no clamped size equals, so this call can't return early and a
    // texture exists from the start.
    resize(size);
}

RenderTarget::~RenderTarget()
{
    _free();
}

void RenderTarget::_free()
{
    gpu::discard(gpu::Kind::FRAMEBUFFER, _framebuffer, _generation);
    gpu::discard(gpu::Kind::FRAMEBUFFER, _multisample_framebuffer, _generation);
    gpu::discard(gpu::Kind::RENDERBUFFER, _depth, _generation);
    gpu::discard(gpu::Kind::RENDERBUFFER, _multisample_color, _generation);
    _framebuffer = _multisample_framebuffer = _depth = _multisample_color = 0;
    // The next `_prepare` then finds another generation and calls `_create`. This relies on 0 not
    // being a current generation.
    _generation = 0;
}

void RenderTarget::resize(glm::ivec2 size)
{
    size = glm::max(size, glm::ivec2(1));
    if (size == _size)
        return;
    _free();
    _size = size;
    _texture =
        std::make_shared<Texture>(size.x, size.y, TextureOptions{.format = _options.format, .starts_clear = false});
}

static unsigned _make_renderbuffer(unsigned format, int samples, glm::ivec2 size)
{
    unsigned name = 0;
    glGenRenderbuffers(1, &name);
    glBindRenderbuffer(GL_RENDERBUFFER, name);
    // 0 asks for ordinary storage. Colour and depth need the same count, or the framebuffer would
    // be incomplete.
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples > 1 ? samples : 0, format, size.x, size.y);
    return name;
}

void RenderTarget::_create()
{
    _generation = gpu::generation();
    _is_finished = false;
    int most = 1;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    const int samples = std::min(_options.samples, most);
    const bool is_depth = _options.format == PixelFormat::DEPTH;

    glGenFramebuffers(1, &_framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
    glFramebufferTexture2D(
        GL_FRAMEBUFFER, is_depth ? GL_DEPTH_ATTACHMENT : GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _texture->handle(), 0);
    if (is_depth) {
        constexpr unsigned NOTHING = GL_NONE;
        glDrawBuffers(1, &NOTHING);
        glReadBuffer(GL_NONE);
    } else
        gpu::clear({0, 0, 0, 0});
    if (samples > 1 && !is_depth) {
        glGenFramebuffers(1, &_multisample_framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, _multisample_framebuffer);
        _multisample_color = _make_renderbuffer(gpu::gl_format(_options.format).stored, samples, _size);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, _multisample_color);
    }
    // This attaches to the framebuffer bound last: the multisample one if it was created,
    // otherwise the texture's own. The check below looks at that one too.
    if (_options.has_depth && !is_depth) {
        _depth = _make_renderbuffer(GL_DEPTH_COMPONENT24, samples, _size);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _depth);
    }
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        log_warning("RenderTarget : le GPU refuse une image de {} × {}", _size.x, _size.y);
    gpu::return_to_target();
}

void RenderTarget::_prepare()
{
    if (gpu::is_on() && _generation != gpu::generation())
        _create();
}

unsigned RenderTarget::framebuffer()
{
    _prepare();
    // New drawing may follow, so the next `finish` has to copy again.
    _is_finished = false;
    return _multisample_framebuffer ? _multisample_framebuffer : _framebuffer;
}

void RenderTarget::finish(const std::optional<Rect>& part)
{
    _prepare();
    if (!gpu::is_on() || std::exchange(_is_finished, true))
        return;
    if (_options.has_depth && !gpu::is_desktop()) {
        // GPUs that draw in tiles then don't write the depth to memory.
        constexpr unsigned DEPTH = GL_DEPTH_ATTACHMENT;
        glBindFramebuffer(GL_FRAMEBUFFER, _multisample_framebuffer ? _multisample_framebuffer : _framebuffer);
        glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &DEPTH);
        gpu::return_to_target();
    }
    if (_multisample_framebuffer) {
        gpu::apply({}); // no scissor
        glBindFramebuffer(GL_READ_FRAMEBUFFER, _multisample_framebuffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _framebuffer);
        const glm::ivec2 from = part ? part->position : Vec2(0);
        const glm::ivec2 to = part ? part->end() : Vec2(_size);
        // Both rectangles are the same, as OpenGL ES demands when it merges samples.
        glBlitFramebuffer(from.x, from.y, to.x, to.y, from.x, from.y, to.x, to.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        gpu::return_to_target();
    }
}

Image RenderTarget::read()
{
    if (!gpu::is_on() || _options.format == PixelFormat::DEPTH)
        return {};
    finish();
    Image image(_size.x, _size.y);
    glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
    // OpenGL returns the lowest row first. As textures are drawn upside down, that is the
    // picture's upper row, and nothing has to be flipped.
    glReadPixels(0, 0, _size.x, _size.y, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
    gpu::return_to_target();
    // Divides the colours by the opacity, rounded: 64 at opacity 128 becomes (64 * 255 + 64) / 128
    // = 128. Opacity 0 would divide by zero, 255 changes nothing, and the limit of 255 catches
    // colours above their opacity.
    for (std::size_t i = 0; i < image.pixels.size(); i += 4)
        if (const unsigned opacity = image.pixels[i + 3]; opacity > 0 && opacity < 255)
            for (std::size_t c = i; c < i + 3; c++)
                image.pixels[c] = std::uint8_t(std::min(255u, (image.pixels[c] * 255 + opacity / 2) / opacity));
    return image;
}
