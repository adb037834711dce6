#pragma once
#include "engine/world/world_picture.h"
#include "game/belongings/looks/cosmetic_preview_stage.h"

/// Shows a look from all sides, as one widget among others. It makes no picture while nothing moves, and none while it
/// shows nothing.
class CosmeticPreview : public WorldPicture {
public:
    static constexpr double SPIN_DEGREES_PER_SECOND = 26;

    CosmeticPreview();
    /// `spin`: how fast it turns, where things may move.
    void show_look(const CosmeticPreviewPayload& payload, int camp_seat = 0, double spin = SPIN_DEGREES_PER_SECOND);
    void clear();
    /// For whatever else: what stands there afterwards is seen whole.
    CosmeticPreviewStage& stage() const { return _stage; }
    void frame();

private:
    void resize() override;

    CosmeticPreviewStage& _stage;
};
