#include "tools/gallery/workshop/sweep/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/control.h"
#include "tools/gallery/workshop/errands/errand.h"
#include "tools/gallery/workshop/sweep/i18n_sweep.h"

void open_gallery_sweep(Tree& tree)
{
    errand::add("scenes/tools/i18n_sweep", "langue=en debut=0 fin=N",
        "opens every screen from the first to before the last, and lists what still reads like French", [&tree] {
            tree.root().add<I18nSweep>(); // below the root, as some screens open others immediately
            return std::make_unique<Control>();
        });
}
