#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"

class GlyphBox;
class Label;

/// A short notice that slides in, stays for a moment and disappears by itself.
class GameToast : public PanelBox {
public:
    enum Variant { INFO, SUCCES, ALERTE, ERREUR };
    static constexpr float MAX_WIDTH = 320, SIDE_GUTTER = 32, MIN_HEIGHT = 56;
    static constexpr double LIFETIME_SEC = 3, LIFETIME_COMPACT_SEC = 2.2;

    GameToast();
    /// Empty `icon`: no icon.
    void setup(std::string text, std::string_view icon, Variant variant = INFO, bool compact = false);
    void dismiss();
    bool is_dismissed() const { return _is_dismissed; }

    Signal<> dismissed; ///< emitted when it begins to disappear

protected:
    void ready() override;

private:
    void _slide(float from, float to, float opacity, double length, Curve curve);

    GlyphBox& _icon;
    Label& _label;
    Timer _lifetime;
    Tween _sliding;
    bool _is_dismissed = false;
};

/// The notices on the screen, with the newest at the bottom. At most three: the oldest one makes space for a new one.
class ToastColumn : public Column {
public:
    static constexpr int MAX_VISIBLE = 3;

    ToastColumn();
    GameToast& push(
        std::string text, std::string_view icon, GameToast::Variant variant = GameToast::INFO, bool compact = true);
};
