#pragma once
#include "engine/gpu/texture.h"
#include "engine/scene/node.h"
#include "game/belongings/looks/wound_toy.h"

class MatchScene;

/// What an event lays around the boards of its matches. Provided by the room for events; without it no match has
/// anything around it.
class EventArenas {
public:
    virtual std::string arena_skin_id(const std::string& event_id) const = 0;
    /// The pictures of those who pay for it.
    virtual std::vector<std::shared_ptr<Texture>> sponsors(const std::string& event_id) const { return {}; }

protected:
    ~EventArenas() = default;
};

/// What stands around the board: moves when a match begins and whenever somebody is captured.
class ArenaToy : public WoundToy {
public:
    explicit ArenaToy(const ToyPlan& plan) : WoundToy(plan) { }
    /// In turn on all places that are there for them.
    virtual void apply_sponsors(const std::vector<std::shared_ptr<Texture>>& pictures);

private:
    void ready() override;
};

/// Dresses the board for the matches of an event.
class ArenaSkinManager : public Node {
public:
    /// Where authors may add arenas that have no record.
    static constexpr std::string_view OVERLAY_SCENES = "scenes/board/arena_overlays/";

    /// Nothing when there is no such arena.
    static std::unique_ptr<ArenaToy> get_overlay_for_id(std::string_view arena_skin_id);
    std::unique_ptr<ArenaToy> get_overlay_for_event(const std::string& event_id) const;

private:
    void ready() override;
    void _dress(MatchScene& match);
};
