#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/panel.h"
#include "game/ludo/rules/few.h"

/// Shows the dice that a landing uses, in a small pill beside it.
class DragDieBadge : public Control {
public:
    DragDieBadge();

    /// Hides the badge if there are no values.
    void show_values(const DieValues& values);
    void hide_badge() { show_values({}); }
    const DieValues& get_values() const { return _values; }
    /// Centres the pill at `center`, or as near to it as `bounds` allow.
    void place_badge(Vec2 center, const Rect& bounds);
    Vec2 get_badge_size() const { return _panel.minimum_size(); }
    Rect get_badge_rect() const { return {_panel.position(), get_badge_size()}; }

private:
    PanelBox& _panel = add<PanelBox>();
    Row& _faces = _panel.add<Row>(4);
    DieValues _values;
    Tween _pop;
};
