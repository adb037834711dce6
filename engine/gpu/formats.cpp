/*
 * Maps a pixel format to the OpenGL constants and pixel size that storage and uploads share; other
 * values count as RGBA8.
 */
#include "engine/gpu/formats.h"
#include <epoxy/gl.h>

const gpu::GlFormat& gpu::gl_format(PixelFormat format)
{
    static constexpr GlFormat RGBA8{GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4};
    static constexpr GlFormat R8{GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1};
    static constexpr GlFormat DEPTH{GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, 2};
    return format == PixelFormat::R8 ? R8 : format == PixelFormat::DEPTH ? DEPTH : RGBA8;
}
