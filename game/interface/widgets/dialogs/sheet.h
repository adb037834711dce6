#pragma once
#include "engine/ui/control_tween.h"
#include "game/interface/widgets/dialogs/abilities.h"

class Box;
class Button;
class Label;
class PanelBox;
class Scrim;

/// A panel that slides up from the lower edge over the darkened screen. Closed by a tap above it, its close button or
/// "back".
class Sheet : public Control, public Closable, public Openable {
public:
    /// The group of all panels that "back" closes: sheets and other side panels.
    static constexpr std::string_view GROUP = "nav_sheet";
    static constexpr float MAX_VIEWPORT_SHARE = 0.6f;
    static constexpr double OPEN_DURATION = 0.22;
    static constexpr double CLOSE_DURATION = 0.16;

    /// The panel is lower than `height` if the screen doesn't leave it enough space.
    explicit Sheet(float height = 360);

    void set_title(std::string title);
    /// The large button below the content. Empty: no button.
    void set_cta_text(std::string cta_text);
    Box& content_slot() const { return _content; }

    void open();
    void close() override;
    bool is_open() const override { return _is_open; }

    Signal<> cta_pressed;
    Signal<> opened; ///< starts to slide up
    Signal<> closed; ///< has been hidden

protected:
    void enter() override;
    bool pointer_event(const InputEvent& event) override;

private:
    Box& _lay_out();
    void _fit();
    void _slide(float offset, float shade, double length, Curve curve, Curve shading);

    const float _authored_height; ///< before it is fitted to the screen
    Scrim& _scrim;
    PanelBox& _panel;
    Box& _content;
    Tween _animation;
    bool _is_open = false;
};
