#pragma once
#include "engine/scene/node.h"
#include "engine/ui/draw/style_box.h"

class Button;
class Control;

/// Keeps at most one of a screen's side panels open, and highlights the button that opens it.
///
/// An Openable panel tells whether it is open; all others are open while they are visible. Closable panels are closed,
/// all others are hidden. The group checks its panels when it enters the tree, so the screen may open or close them
/// while it is being built.
class ExclusivePanelGroup : public Node {
public:
    void add_panel(Control& panel, Button* toggle = nullptr);

    Control* active_panel() const;
    int open_count() const;
    void close_all(const Control* except = nullptr);
    Signal<Control&> panel_opened;

    /// Highlights the button of an open panel, or restores the button's own look.
    void paint_toggle(Button* button, bool active);
    bool is_toggle_active(const Button& button) const;

protected:
    void enter() override { _keep_first_open(); }

private:
    struct Entry {
        Weak<Control> panel;
        Weak<Button> toggle;
    };
    void _keep_first_open();
    void _panel_changed(Control& panel);
    void _repaint();

    std::vector<Entry> _entries;
};
