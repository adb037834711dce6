#pragma once
#include "game/belongings/looks/arena_skin_manager.h"

/// An invisible arena. It stores the sponsors that it receives, so that one can check how an event's sponsors reach the
/// board.
class ArenaOverlaySponsorTest : public ArenaToy {
public:
    static constexpr std::string_view SCENE = "scenes/board/arena_overlays/arena_overlay_sponsor_test";

    ArenaOverlaySponsorTest();
    void apply_sponsors(const std::vector<std::shared_ptr<Texture>>& pictures) override { last_sponsors = pictures; }

    std::vector<std::shared_ptr<Texture>> last_sponsors;
};
