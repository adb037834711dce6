#pragma once
#include "engine/gpu/texture.h"
#include "engine/scene/node.h"
#include "game/belongings/looks/wound_toy.h"

class MatchScene;

/// The scenery around the board in matches of an event. The events module provides it as a service, if present.
class EventArenas {
public:
    virtual std::string arena_skin_id(const std::string& event_id) const = 0;
    /// Returns the pictures of the event's sponsors.
    virtual std::vector<std::shared_ptr<Texture>> sponsors(const std::string& event_id) const { return {}; }

protected:
    ~EventArenas() = default;
};

/// The scenery around the board. It moves when a match begins and when a pawn is captured.
class ArenaToy : public WoundToy {
public:
    explicit ArenaToy(const ToyPlan& plan) : WoundToy(plan) { }
    /// Shows the pictures in turn on all places that are meant for sponsors.
    virtual void apply_sponsors(const std::vector<std::shared_ptr<Texture>>& pictures);

private:
    void ready() override;
};

/// Adds the scenery to the board in matches of an event.
class ArenaSkinManager : public Node {
public:
    /// The path for arenas that have no record.
    static constexpr std::string_view OVERLAY_SCENES = "scenes/board/arena_overlays/";

    /// Returns null if there is no such arena.
    static std::unique_ptr<ArenaToy> get_overlay_for_id(std::string_view arena_skin_id);
    std::unique_ptr<ArenaToy> get_overlay_for_event(const std::string& event_id) const;

private:
    void ready() override;
    void _add_scenery(MatchScene& match);
};
