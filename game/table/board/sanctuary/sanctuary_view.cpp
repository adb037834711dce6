/*
 * Gives each place of each seat a pedestal that lies SINK_Y lower than the place itself.
 */
#include "game/table/board/sanctuary/sanctuary_view.h"
#include "engine/world/mesh_instance.h"
#include "game/table/board/table/board_meshes.h"

void SanctuaryView::enter()
{
    for (int seat = 0; seat < child_count(); seat++)
        for (Node* slot : child(seat).children()) {
            // When the view enters the tree again, the pedestals from the last time are still
            // there.
            if (slot->at("Pedestal"))
                continue;
            auto& pedestal = slot->add<MeshInstance>(board_meshes::pedestal(seat));
            pedestal.set_name("Pedestal");
            pedestal.set_position({0, -SINK_Y, 0});
            pedestal.set_casts_shadow(false);
        }
}
