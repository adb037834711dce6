#include "tools/gallery/workshop/sponsor/open.h"
#include "tools/gallery/workshop/errands/errand.h"
#include "tools/gallery/workshop/sponsor/morvane_sponsor_demo.h"

void open_gallery_sponsor(Tree&)
{
    errand::add("scenes/demo/morvane_sponsor_demo", "--morvane-demo=detail",
        "a sponsored tournament: the list of events (1) and its page (2)",
        [] { return std::make_unique<MorvaneSponsorDemo>(); });
}
