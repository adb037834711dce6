#pragma once
#include "engine/gpu/texture.h"
#include <optional>

struct TargetOptions {
    PixelFormat format = PixelFormat::RGBA8; ///< DEPTH: no colours, a depth that shaders can compare with
    int samples = 1; ///< for each pixel, as far as the card can
    bool has_depth = false;
};

/// A picture that is drawn into: `gpu::draw_to(&target)`, draw, `target.finish()`, then use its texture.
class RenderTarget {
public:
    explicit RenderTarget(glm::ivec2 size, TargetOptions options = {});
    ~RenderTarget();
    RenderTarget(const RenderTarget&) = delete;
    RenderTarget& operator=(const RenderTarget&) = delete;

    glm::ivec2 size() const { return _size; }
    const TargetOptions& options() const { return _options; }
    /// A new size loses what was drawn; the texture is another one then.
    void resize(glm::ivec2 size);

    /// Brings what was drawn into the texture, or only a part in whole pixels.
    void finish(const std::optional<Rect>& part = {});
    const std::shared_ptr<Texture>& texture() const { return _texture; }
    /// What it shows; nothing without a card. Waits for the card.
    Image read();

    // For gpu::draw_to
    unsigned framebuffer();

private:
    void _prepare();
    void _create();
    void _free();

    glm::ivec2 _size;
    TargetOptions _options;
    std::shared_ptr<Texture> _texture;
    unsigned _framebuffer = 0; ///< with the texture
    unsigned _many_framebuffer = 0; ///< with several samples a pixel
    unsigned _depth = 0;
    unsigned _many_color = 0;
    int _generation = 0;
    bool _is_finished = false;
};
