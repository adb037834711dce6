/*
 * Registers an errand whose builder hangs a NavProbe on the tree's root.
 */
#include "tools/gallery/workshop/perf/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/control.h"
#include "tools/gallery/workshop/errands/errand.h"
#include "tools/gallery/workshop/perf/nav_probe.h"

void open_gallery_perf(Tree& tree)
{
    errand::add("scenes/tools/perf/nav_probe",
        "mode=real only=Boutique,Profil reps=3 top=12 noprefetch dump scene=PATH n=12 host=PATH out=FILE.json",
        "measures how long it takes to go from screen to screen; modes: real, lab, match, boot, micro, cachemem",
        [&tree] {
            // The errand's own screen is just an empty Control, because the probe has to survive
            // the screens that it replaces.
            tree.root().add<NavProbe>().set_name("NavProbe"); // outlives every screen
            return std::make_unique<Control>();
        });
}
