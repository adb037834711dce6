#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/panel.h"
#include "game/ludo/rules/few.h"

/// The dice that a landing takes, as a small pill beside it.
class DragDieBadge : public Control {
public:
    DragDieBadge();

    /// None hide it.
    void show_values(const DieValues& values);
    void hide_badge() { show_values({}); }
    const DieValues& get_values() const { return _values; }
    /// The pill's middle, moved as far as `bounds` ask.
    void place_badge(Vec2 center, const Rect& bounds);
    Vec2 get_badge_size() const { return _panel.minimum_size(); }
    Rect get_badge_rect() const { return {_panel.position(), get_badge_size()}; }

private:
    PanelBox& _panel = add<PanelBox>();
    Row& _faces = _panel.add<Row>(4);
    DieValues _values;
    Tween _pop;
};
