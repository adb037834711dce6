#pragma once
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/widgets/motion/motion_presets.h"

class Box;
class Button;
class Label;
class PanelBox;

/// The scroll area of a dialog: as high as its content, up to what the screen leaves it.
class ModalScroll : public ScrollView {
public:
    ModalScroll();
    void set_most_height(float height);

protected:
    float content_height(float width) const override
    {
        return std::min(highest_for(width - bar_width()), _most_height);
    }

private:
    float _most_height = 1e6f;
};

/// Base of every dialog: covers the screen, keeps its panel within it, and closes when the player taps beside the
/// panel.
///
/// A dialog opens by being shown. `lay_out` builds the usual zones; a dialog that looks otherwise gives its own the
/// same names. Every close ends in `_dismiss`, which a dialog overrides to deliver its answer.
class ModalBase : public Control {
public:
    static constexpr float SIDE_MARGIN = 16;
    static constexpr float MAX_HEIGHT_RATIO = 0.8f;
    static constexpr double OPEN_DURATION = MotionPresets::POPUP_OPEN_SECONDS;
    static constexpr double CLOSE_DURATION = MotionPresets::POPUP_CLOSE_SECONDS;

    // Zones
    static constexpr std::string_view HEADER_NODE = "ModalHeader";
    static constexpr std::string_view TITLE_NODE = "ModalTitle";
    static constexpr std::string_view CLOSE_NODE = "ModalClose";
    static constexpr std::string_view SCROLL_NODE = "ModalScroll";
    static constexpr std::string_view CONTENT_NODE = "ModalContent";
    static constexpr std::string_view ACTIONS_NODE = "ModalActions";
    static constexpr std::string_view PRIMARY_NODE = "ModalPrimary";
    static constexpr std::string_view TERTIARY_NODE = "ModalTertiary";

    ModalBase();

    /// Shows the title, and the close button when the player may close the dialog.
    void set_header(std::string header_title, bool closable = true);
    /// The title will be a name that somebody has chosen: it is never translated, and a long one finds room.
    void expect_name_in_header();
    /// Shows the primary button, which announces `primary_pressed`, and the tertiary one, which also closes the dialog.
    void set_actions(std::string primary_text, std::string tertiary_text = "", std::string_view primary_icon = "");
    Box* content_box() const;
    Button* primary_button() const;
    Button* tertiary_button() const;

    /// Closes the dialog, with its animation.
    virtual void dismiss();
    bool is_closing() const { return _is_closing; }
    /// False: neither a tap beside the panel nor back closes it.
    virtual bool can_dismiss_on_outside_click() const { return true; }

    Signal<> primary_pressed;
    Signal<> tertiary_pressed;

protected:
    /// Builds the usual zones in a panel of that width; gives the box for the content.
    Box& lay_out(float width = 400);
    PanelBox* panel() const;
    /// The last step of every close.
    virtual void _dismiss() { hide(); }
    /// Announces `tertiary_pressed`, then closes the dialog.
    virtual void _press_tertiary();
    /// Fits the panel to the screen; for dialogs whose content changes while they are shown.
    void _clamp_panel();

    void enter() override;
    void leave() override;
    bool pointer_event(const InputEvent& event) override;

private:
    void _shown_changed();
    void _dress();
    void _fit_margins(PanelBox& panel, bool is_tight);
    void _stack_actions();
    bool _may_animate() const;
    void _finish_closing();
    void _press_primary();

    std::optional<Vec2> _authored_size;
    bool _is_closing = false;
    bool _has_actions = false;
    bool _is_pressed_outside = false;
};
