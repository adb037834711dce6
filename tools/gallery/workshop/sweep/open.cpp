/*
 * Registers the language sweep as an errand, whose callback adds the sweeping node to the root of
 * the tree and returns an empty control.
 */
#include "tools/gallery/workshop/sweep/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/control.h"
#include "tools/gallery/workshop/errands/errand.h"
#include "tools/gallery/workshop/sweep/i18n_sweep.h"

void open_gallery_sweep(Tree& tree)
{
    // The callback keeps a reference to the tree, which must therefore outlive it.
    errand::add("scenes/tools/i18n_sweep", "langue=en debut=0 fin=N",
        "opens the screens from number \"debut\" to the one before \"fin\", and lists texts that still look French",
        [&tree] {
            tree.root().add<I18nSweep>(); // below the root, as some screens open others immediately
            return std::make_unique<Control>();
        });
}
