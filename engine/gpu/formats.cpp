#include "engine/gpu/formats.h"
#include <epoxy/gl.h>

gpu::UploadFormat gpu::upload_format(PixelFormat format)
{
    switch (format) {
    case PixelFormat::R8:
        return {GL_RED, GL_UNSIGNED_BYTE};
    case PixelFormat::RGBA16F:
        return {GL_RGBA, GL_HALF_FLOAT};
    case PixelFormat::RG11B10F:
        return {GL_RGB, GL_HALF_FLOAT};
    case PixelFormat::R16F:
        return {GL_RED, GL_HALF_FLOAT};
    case PixelFormat::DEPTH:
        return {GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT};
    case PixelFormat::RGBA8:
        break;
    }
    return {GL_RGBA, GL_UNSIGNED_BYTE};
}

unsigned gpu::sized_format(PixelFormat format)
{
    switch (format) {
    case PixelFormat::R8:
        return GL_R8;
    case PixelFormat::RGBA16F:
        return GL_RGBA16F;
    case PixelFormat::RG11B10F:
        return GL_R11F_G11F_B10F;
    case PixelFormat::R16F:
        return GL_R16F;
    case PixelFormat::DEPTH:
        return GL_DEPTH_COMPONENT16;
    case PixelFormat::RGBA8:
        break;
    }
    return GL_RGBA8;
}
