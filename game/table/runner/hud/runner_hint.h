#pragma once
#include "engine/scene/timer.h"
#include "engine/scene/tween.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"

/// A single message near the console: what the player can do, or for a moment what has just happened.
class RunnerHint : public PanelBox {
public:
    static constexpr double TOAST_SECONDS = 1.8;

    RunnerHint();
    /// Sets the size of the letters and the largest width.
    void set_form(float letters, float room);
    /// Shows a text until the next one. An empty text hides the hint.
    void tell(std::string text);
    /// Shows a text for a moment, then the one of `tell` again.
    void toast(std::string text, Color fill);
    /// Like `toast`, but ignored while the player is reading about a loss.
    void mention(std::string text, Color fill);
    /// Like `toast`, for something that the player has lost or is about to lose.
    void toast_loss(std::string text, Color fill);
    bool is_telling_loss() const { return _is_loss && _toast_timer.is_running(); }
    void end_toast();
    const std::string& text() const { return _label.text(); }

private:
    float content_natural_width() const override;
    void _show(const std::string& text, Color fill);

    Label& _label;
    std::string _lasting_text;
    float _room = 0;
    bool _is_loss = false;
    Timer _toast_timer;
    Tween _popping;
};
