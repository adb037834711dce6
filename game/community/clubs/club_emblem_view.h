#pragma once
#include "engine/ui/control.h"
#include "game/shared/identity/club_emblem.h"

/// A club's emblem, as large as it is given room.
class ClubEmblemView : public Control {
public:
    static constexpr float OUTLINE_RATIO = 0.045f, SYMBOL_RATIO = 0.56f; ///< of its side

    /// With 0 it has no least size.
    explicit ClubEmblemView(float size_dp = 48, const ClubEmblem& emblem = {});
    void set_size_dp(float size_dp) { set_minimum_size(Vec2(size_dp)); }
    const ClubEmblem& emblem() const { return _emblem; }
    void set_emblem(const ClubEmblem& emblem);

protected:
    void draw(Canvas& canvas) override;

private:
    ClubEmblem _emblem;
};
