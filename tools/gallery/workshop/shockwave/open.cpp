/*
 * Registers the shockwave test bench as an errand; the lambda builds the scene when the errand
 * runs, not when it registers.
 */
#include "tools/gallery/workshop/shockwave/open.h"
#include "tools/gallery/workshop/errands/errand.h"
#include "tools/gallery/workshop/shockwave/shockwave_test.h"

void open_gallery_shockwave(Tree&)
{
    errand::add("scenes/debug/shockwave_test", "[--editor]",
        "sliders for how the other pawns hop at a capture; with --editor, they can be saved to the record",
        [] { return std::make_unique<ShockwaveTest>(); });
}
