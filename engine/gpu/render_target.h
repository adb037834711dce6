#pragma once
#include "engine/gpu/texture.h"
#include <optional>

struct TargetOptions {
    PixelFormat format = PixelFormat::RGBA8; ///< DEPTH: no colours, but a depth that shaders can compare with
    int samples = 1; ///< per pixel, limited by the GPU
    bool has_depth = false;
};

/// A texture to draw into: `gpu::draw_to(&target)`, draw, `target.finish()`, then use its texture.
class RenderTarget {
public:
    explicit RenderTarget(glm::ivec2 size, TargetOptions options = {});
    ~RenderTarget();
    RenderTarget(const RenderTarget&) = delete;
    RenderTarget& operator=(const RenderTarget&) = delete;

    glm::ivec2 size() const { return _size; }
    const TargetOptions& options() const { return _options; }
    /// With a new size, the content is lost and `texture` returns another one.
    void resize(glm::ivec2 size);

    /// Copies what was drawn to the texture, or only a part of it in whole pixels.
    void finish(const std::optional<Rect>& part = {});
    const std::shared_ptr<Texture>& texture() const { return _texture; }
    /// Returns the content, or an empty picture if there is no GPU or the format is DEPTH. Waits until everything has
    /// been drawn.
    Image read();

    // Used by gpu::draw_to
    unsigned framebuffer();

private:
    void _prepare();
    void _create();
    void _free();

    glm::ivec2 _size;
    TargetOptions _options;
    std::shared_ptr<Texture> _texture;
    unsigned _framebuffer = 0; ///< draws into the texture
    unsigned _multisample_framebuffer = 0; ///< with several samples per pixel
    unsigned _depth = 0;
    unsigned _multisample_color = 0;
    int _generation = 0; ///< the `gpu::generation` in which these OpenGL objects were created
    bool _is_finished = false;
};
