#include "tools/gallery/workshop/shockwave/open.h"
#include "tools/gallery/workshop/errands/errand.h"
#include "tools/gallery/workshop/shockwave/shockwave_test.h"

void open_gallery_shockwave(Tree&)
{
    errand::add("scenes/debug/shockwave_test", "[--editor]",
        "tunes how the others hop at a capture; with --editor it can write that into the record",
        [] { return std::make_unique<ShockwaveTest>(); });
}
