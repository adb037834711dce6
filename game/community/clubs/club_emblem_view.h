#pragma once
#include "engine/ui/control.h"
#include "game/shared/identity/club_emblem.h"

/// Draws a club's emblem at the size of the control.
class ClubEmblemView : public Control {
public:
    static constexpr float OUTLINE_RATIO = 0.045f, SYMBOL_RATIO = 0.56f; ///< relative to the side of the emblem

    /// 0 sets no minimum size.
    explicit ClubEmblemView(float size_dp = 48, const ClubEmblem& emblem = {});
    void set_size_dp(float size_dp) { set_minimum_size(Vec2(size_dp)); }
    const ClubEmblem& emblem() const { return _emblem; }
    void set_emblem(const ClubEmblem& emblem);

protected:
    void draw(Canvas& canvas) override;

private:
    ClubEmblem _emblem;
};
