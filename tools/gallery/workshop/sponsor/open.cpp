/*
 * Registers the sponsored tournament as an errand, with an option that opens its detail page
 * first; the lambda builds the demo.
 */
#include "tools/gallery/workshop/sponsor/open.h"
#include "tools/gallery/workshop/errands/errand.h"
#include "tools/gallery/workshop/sponsor/morvane_sponsor_demo.h"

void open_gallery_sponsor(Tree&)
{
    errand::add("scenes/demo/morvane_sponsor_demo", "--morvane-demo=detail",
        "a sponsored tournament: key 1 shows the list of events, key 2 the tournament's page",
        [] { return std::make_unique<MorvaneSponsorDemo>(); });
}
