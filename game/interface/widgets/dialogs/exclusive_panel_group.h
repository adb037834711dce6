#pragma once
#include "engine/scene/node.h"
#include "engine/ui/draw/style_box.h"

class Button;
class Control;

/// Keeps at most one of a screen's side panels open, and paints the button that opens it.
///
/// A panel is open when it says so (Openable), else when it is visible; it is closed likewise. The group looks at its
/// panels when it comes into the tree: what a screen shows or hides while it is built counts as the player left it.
class ExclusivePanelGroup : public Node {
public:
    void add_panel(Control& panel, Button* toggle = nullptr);

    Control* active_panel() const;
    int open_count() const;
    void close_all(const Control* except = nullptr);
    Signal<Control&> panel_opened;

    /// Gives a button the look of an open panel's, or its own look back.
    void paint_toggle(Button* button, bool active);
    bool is_toggle_active(const Button& button) const;

protected:
    void enter() override { _settle(); }

private:
    struct Entry {
        Weak<Control> panel;
        Weak<Button> toggle;
    };
    void _settle();
    void _panel_changed(Control& panel);
    void _repaint();

    std::vector<Entry> _entries;
};
