#pragma once
#include "engine/gpu/texture.h"

namespace gpu {

struct UploadFormat {
    unsigned layout;
    unsigned type;
};
/// How pixels travel to the card, and how it keeps them.
UploadFormat upload_format(PixelFormat format);
unsigned sized_format(PixelFormat format);

}
