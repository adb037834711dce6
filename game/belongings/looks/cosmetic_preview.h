#pragma once
#include "engine/world/world_picture.h"
#include "game/belongings/looks/cosmetic_preview_stage.h"

/// A widget that shows a look from all sides. It is only redrawn while the look moves.
class CosmeticPreview : public WorldPicture {
public:
    static constexpr double SPIN_DEGREES_PER_SECOND = 26;

    CosmeticPreview();
    /// `spin` is the speed of rotation. It is ignored if the player has reduced motion.
    void show_look(const CosmeticPreviewPayload& payload, int camp_seat = 0, double spin = SPIN_DEGREES_PER_SECOND);
    void clear();
    /// To show another object, add it to the stage and call frame(), which makes all of it visible.
    CosmeticPreviewStage& stage() const { return _stage; }
    void frame();

private:
    void resize() override;

    CosmeticPreviewStage& _stage;
};
