/*
 * Chooses the scenery for a match and puts it around the board. Once a match is prepared, the
 * manager turns the event's id into that of an arena skin, builds a toy from its plan or else from
 * a scene, and adds the sponsors' pictures. The toy itself listens for the game events that wind
 * it up.
 */
#include "game/belongings/looks/arena_skin_manager.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/world/sprite3d.h"
#include "game/ludo/match/game_events.h"
#include "game/shared/goods/looks.h"
#include "game/table/board/board_manager.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"

void ArenaToy::ready()
{
    auto& events = service<GameEvents>();
    events.game_started.connect(this, &ArenaToy::wind_up);
    events.capture_impact.connect(this, &ArenaToy::wind_up);
}

void ArenaToy::apply_sponsors(const std::vector<std::shared_ptr<Texture>>& pictures)
{
    constexpr float WIDTH = 0.34f;
    std::size_t next = 0;
    for (Node3D* place : all<Node3D>())
        if (place->name() == "sponsor" && !pictures.empty()) {
            // The index wraps around: two pictures on five places appear as 0, 1, 0, 1, 0.
            const auto& picture = pictures[next++ % pictures.size()];
            auto& board = place->add<Sprite3D>();
            // Dividing by the picture's width makes all pictures equally wide, whatever their
            // resolution.
            board.set_picture({.texture = picture, .pixel_size = WIDTH / float(picture->width())});
            board.set_rotation({0, 3.1415927f, 0}); // towards the board
        }
}

void ArenaSkinManager::ready()
{
    service<MatchOpening>().prepared.connect(this, &ArenaSkinManager::_add_scenery);
}

std::unique_ptr<ArenaToy> ArenaSkinManager::get_overlay_for_id(std::string_view arena_skin_id)
{
    const ToyPlan* plan = ArenaSkinCatalog::shared().find(arena_skin_id) ? Toy::plan_of(arena_skin_id) : nullptr;
    if (plan)
        return std::make_unique<ArenaToy>(*plan);
    auto scene = arena_skin_id.empty() ? nullptr : scenes::build(fmt::format("{}{}", OVERLAY_SCENES, arena_skin_id));
    auto* arena = dynamic_cast<ArenaToy*>(scene.get());
    // Ownership moves from `scene` to the result, so release() must come first. A scene of another
    // type stays in `scene` and is destroyed with it.
    return arena ? (scene.release(), std::unique_ptr<ArenaToy>(arena)) : nullptr;
}

std::unique_ptr<ArenaToy> ArenaSkinManager::get_overlay_for_event(const std::string& event_id) const
{
    const auto* events = find_service<EventArenas>();
    return event_id.empty() || !events ? nullptr : get_overlay_for_id(events->arena_skin_id(event_id));
}

void ArenaSkinManager::_add_scenery(MatchScene& match)
{
    const auto& setup = service<GameSetup>();
    const std::string event_id = setup.mode == GameSetup::ONLINE ? setup.active_event_id : "";
    auto arena = get_overlay_for_event(event_id);
    // An arena exists only if EventArenas was found, so the service can be requested here without
    // another check.
    if (arena)
        arena->apply_sponsors(service<EventArenas>().sponsors(event_id));
    match.board_manager().set_arena_overlay(std::move(arena));
}
