/*
 * Drives a toy by the clock of an emote and registers such emotes as scenes. set_up gives the toy
 * a copy of the pawn and hands its ground to the board; on leaving, the pawn is shown again and
 * the ground deleted.
 */
#include "game/belongings/looks/toy_emote.h"
#include "engine/scene/scenes.h"
#include "game/shared/goods/looks.h"

ToyEmote::ToyEmote(const ToyPlan& plan)
    : EmoteEffect({.length = plan.length,
          .impact = plan.impact,
          .still_at = plan.still_at,
          .capture_resume_trigger = plan.impact >= 0 ? ON_IMPACT : ON_COMPLETE}),
      _plan(plan)
{
}

/// A part named "pawn" carries the pawn itself.
void ToyEmote::set_up(const Context& context)
{
    _toy = &add<Toy>(_plan, context.player_id);
    if (auto* carrier = _toy->find<Node3D>("pawn"); carrier && context.pawn) {
        auto& carried = static_cast<Node3D&>(carrier->add_child(context.pawn->duplicate()));
        // The carrier's transform would otherwise displace the copy; this puts it exactly where
        // the pawn stands.
        carried.set_global_transform(context.pawn->global_transform());
        context.pawn->hide();
        leaving.connect(context.pawn, [pawn = context.pawn] { pawn->show(); });
    }
    if (context.board) {
        Node3D& ground = _toy->ground();
        const Mat4 place = ground.global_transform();
        // The board may have another transform, so the place is saved before the move and restored
        // after it.
        ground.move_to(*context.board);
        ground.set_global_transform(place);
        // The ground is no longer below the toy and wouldn't be deleted with it.
        leaving.connect(&ground, [&ground] { ground.queue_free(); });
    }
}

void add_toy_emotes()
{
    for (const EmoteDefinition& emote : EmoteCatalog::shared().all())
        if (const ToyPlan* plan = Toy::plan_of(emote.id))
            scenes::add(std::string(EmoteEffect::SCENES) + emote.id,
                [plan] { return std::make_unique<ToyEmote>(*plan); }, {.is_part = true});
}
