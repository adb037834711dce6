#pragma once
#include "game/belongings/looks/arena_skin_manager.h"

/// An arena of which nothing is seen. It keeps what it is given, so that the way of an event's sponsors to the board
/// can be looked at.
class ArenaOverlaySponsorTest : public ArenaToy {
public:
    static constexpr std::string_view SCENE = "scenes/board/arena_overlays/arena_overlay_sponsor_test";

    ArenaOverlaySponsorTest();
    void apply_sponsors(const std::vector<std::shared_ptr<Texture>>& pictures) override { last_sponsors = pictures; }

    std::vector<std::shared_ptr<Texture>> last_sponsors;
};
