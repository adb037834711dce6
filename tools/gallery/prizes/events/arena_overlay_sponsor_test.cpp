/*
 * Gives the arena an empty plan, static because it is passed by reference.
 */
#include "tools/gallery/prizes/events/arena_overlay_sponsor_test.h"

static const ToyPlan& _nothing()
{
    static const ToyPlan plan{std::vector<std::string>()};
    return plan;
}

ArenaOverlaySponsorTest::ArenaOverlaySponsorTest() : ArenaToy(_nothing()) { }
