/*
 * Registers the sweep through the screens as an errand, with sample arguments and a description;
 * its node is created when the errand starts.
 */
#include "tools/gallery/sweep/open.h"
#include "tools/gallery/errands/errand.h"
#include "tools/gallery/sweep/i18n_sweep.h"

void open_gallery_sweep(Tree&)
{
    errand::add("scenes/tools/i18n_sweep", "langue=en debut=0 fin=N",
        "opens every screen from the first to before the last, and lists what still reads like French",
        [] { return std::make_unique<I18nSweep>(); });
}
