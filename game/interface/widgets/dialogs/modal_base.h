#pragma once
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/widgets/motion/motion_presets.h"

class Box;
class Button;
class Label;
class PanelBox;

/// The scroll area of a dialog: as high as its content, but no higher than the screen allows.
class ModalScroll : public ScrollView {
public:
    ModalScroll();
    void set_max_height(float height);

protected:
    void arrange() override;
    float content_height(float width) const override { return std::min(highest_for(width - bar_width()), _max_height); }

private:
    float _max_height = 1e6f;
};

/// Base class of all dialogs. Covers the screen, keeps the dialog's panel inside it, and closes when the player taps
/// beside the panel.
///
/// A dialog opens when it is shown. `lay_out` builds the usual zones. A dialog with another layout gives its zones the
/// same names. Closing always ends with `_dismiss`, which a dialog overrides to deliver its answer.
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

    /// Shows the title, and the close button if the player may close the dialog.
    void set_header(std::string header_title, bool closable = true);
    /// For a title that is a name chosen by a player: it isn't translated, and is small enough for long names.
    void expect_name_in_header();
    /// Shows the primary button, which emits `primary_pressed`, and the tertiary one, which also closes the dialog.
    void set_actions(std::string primary_text, std::string tertiary_text = "", std::string_view primary_icon = "");
    Box* content_box() const;
    Button* primary_button() const;
    Button* tertiary_button() const;

    /// Closes the dialog, with its animation.
    virtual void dismiss();
    bool is_closing() const { return _is_closing; }
    /// False: neither a tap beside the panel nor "back" closes the dialog.
    virtual bool can_dismiss_on_outside_click() const { return true; }

    Signal<> primary_pressed;
    Signal<> tertiary_pressed;

protected:
    /// Builds the usual zones in a panel of that width. Returns the box for the content.
    Box& lay_out(float width = 400);
    PanelBox* panel() const;
    /// The last step of closing the dialog, whatever the reason.
    virtual void _dismiss() { hide(); }
    /// Emits `tertiary_pressed`, then closes the dialog.
    virtual void _press_tertiary();
    /// Fits the panel to the screen. Call this when the content changes while the dialog is shown.
    void _clamp_panel();

    void enter() override;
    void leave() override;
    bool pointer_event(const InputEvent& event) override;

private:
    void _shown_changed();
    void _add_juice();
    void _fit_margins(PanelBox& panel, float margin);
    void _stack_actions();
    bool _may_animate() const;
    void _finish_closing();
    void _press_primary();

    std::optional<Vec2> _authored_size; ///< the panel's minimum size before it was fitted to the screen
    bool _is_closing = false;
    bool _has_actions = false;
    bool _is_pressed_outside = false;
};
