#pragma once
#include "engine/ui/control_tween.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/part.h"
#include "game/ludo/match/turns/turn_state.h"

/// Shows new players where the dice are, with a pulsing ring whenever they can roll, until they have done so once.
class RollAffordance : public Control {
public:
    RollAffordance();
    void reset_for_tests();

protected:
    void ready() override;
    void draw(Canvas& canvas) override;

private:
    void _evaluate();
    void _on_turn_state_changed(TurnState state);
    void _on_dice_rolled();
    void _learn(bool is_learned);
    void _pulse();
    void _stand_over_dice();

    bool _is_learned = false;
    bool _is_learning = false; ///< the current roll began while the ring was visible
    float _phase = 0;
    Tween _pulsing;
    GlyphBox& _icon = add_part<GlyphBox>(*this, "Icon", "touch", 40.f);
};
