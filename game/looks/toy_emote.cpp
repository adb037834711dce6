/*
 * Plays a toy as an emote, timed by its plan; without an impact, a waiting capture goes on at the
 * end.
 */
#include "game/looks/toy_emote.h"

ToyEmote::ToyEmote(const ToyPlan& plan)
    : EmoteEffect({.length = plan.length,
          .impact = plan.impact,
          .still_at = plan.still_at,
          .capture_resume_trigger = plan.impact >= 0 ? ON_IMPACT : ON_COMPLETE}),
      _plan(plan)
{
}

void ToyEmote::set_up(const Context& context)
{
    // A second call replaces the toy. Without a player, seat 0 is taken.
    free_children();
    _toy = &add<Toy>(_plan, std::max(context.player_id, 0));
}
