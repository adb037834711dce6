#pragma once
#include "engine/scene/timer.h"
#include "engine/scene/tween.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"

/// One voice by the console: what the player can do, or for a moment what has just happened.
class RunnerHint : public PanelBox {
public:
    static constexpr double TOAST_SECONDS = 1.8;

    RunnerHint();
    /// In letters of that size, no wider than `room`.
    void set_form(float letters, float room);
    /// Until something else is told; empty hides it.
    void tell(std::string text);
    /// For a moment, in place of what is told.
    void toast(std::string text, Color fill);
    /// The same, unless the player is still reading of something that he lost.
    void mention(std::string text, Color fill);
    /// What the player has lost, or is about to.
    void toast_loss(std::string text, Color fill);
    bool is_telling_loss() const { return _is_loss && _patience.is_running(); }
    void end_toast();
    const std::string& text() const { return _label.text(); }

private:
    float content_natural_width() const override;
    void _show(const std::string& text, Color fill);

    Label& _label;
    std::string _told;
    float _room = 0;
    bool _is_loss = false;
    Timer _patience;
    Tween _popping;
};
