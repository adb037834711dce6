/*
 * Closes the other panels of a group when one opens, and paints the toggle that belongs to the
 * open one. Each panel's shown_changed leads to _panel_changed, which closes the rest, tells
 * listeners and repaints the toggles from the panels' real state. Painting keeps a button's former
 * boxes in a mark on the button itself, and that mark also tells that it is painted.
 */
#include "game/widgets/dialogs/exclusive_panel_group.h"
#include "engine/ui/button.h"
#include "game/widgets/nav/abilities.h"

static constexpr std::string_view PAINTED = "painted_toggle";
static constexpr std::string_view STYLE_NAMES[] = {"normal", "hover", "pressed", "focus"};

static bool _is_open(const Control* panel)
{
    // What an Openable says of itself counts more than its visibility. A null panel counts as
    // closed.
    const auto* openable = dynamic_cast<const Openable*>(panel);
    return panel && (openable ? openable->is_open() : panel->is_visible());
}

void ExclusivePanelGroup::add_panel(Control& panel, Button* toggle)
{
    _entries.push_back({panel, toggle});
    panel.shown_changed.connect(this, [this, &panel] { _panel_changed(panel); });
    // The first open entry wins, so a panel that is added open while an earlier one is open gets
    // closed.
    if (const Control* active = active_panel())
        close_all(active);
    _repaint();
}

Control* ExclusivePanelGroup::active_panel() const
{
    for (const Entry& entry : _entries)
        if (_is_open(entry.panel.get()))
            return entry.panel.get();
    return nullptr;
}

int ExclusivePanelGroup::open_count() const
{
    return int(std::ranges::count_if(_entries, [](const Entry& entry) { return _is_open(entry.panel.get()); }));
}

void ExclusivePanelGroup::close_all(const Control* except)
{
    // Walks over a copy: closing a panel sets off signals, and a listener that adds a panel would
    // upset a loop over _entries itself.
    for (const Entry& entry : std::vector(_entries)) {
        Control* panel = entry.panel.get();
        if (panel == except || !_is_open(panel))
            continue;
        if (auto* closable = dynamic_cast<Closable*>(panel))
            closable->close();
        else
            panel->hide();
    }
    _repaint();
}

void ExclusivePanelGroup::_panel_changed(Control& panel)
{
    // A panel that has closed needs only the repaint. This also ends the recursion, since
    // close_all makes the other panels call back here.
    if (_is_open(&panel)) {
        close_all(&panel);
        panel_opened.emit(panel);
    }
    _repaint();
}

void ExclusivePanelGroup::_repaint()
{
    for (const Entry& entry : _entries)
        paint_toggle(entry.toggle.get(), _is_open(entry.panel.get()));
}

// ---------------------------------------------------------------------------------------------------------------------

/// The boxes that a button had of its own before it was painted.
using OwnBoxes = std::map<std::string_view, StyleBox>;

bool ExclusivePanelGroup::is_toggle_active(const Button& button) const
{
    return button.has_mark(PAINTED);
}

void ExclusivePanelGroup::paint_toggle(Button* button, bool active)
{
    // Painting twice would store the painted boxes as the button's own and lose the real ones.
    if (!button || active == is_toggle_active(*button))
        return;
    if (!active) {
        // Copied, because the mark that holds the map is cleared next.
        const OwnBoxes own = *button->mark<OwnBoxes>(PAINTED);
        button->clear_mark(PAINTED);
        // A state missing from the map had no box of its own, so its override goes and the theme
        // shows through again.
        for (std::string_view name : STYLE_NAMES)
            if (own.contains(name))
                button->override_theme(name, own.at(name));
            else
                button->clear_override<StyleBox>(name);
        return;
    }
    OwnBoxes own;
    // Only overrides are stored, not boxes that come from the theme.
    for (std::string_view name : STYLE_NAMES)
        if (const auto* box = button->theme_override<StyleBox>(name))
            own[name] = *box;
    button->set_mark(PAINTED, own);

    const Color* accent = button->find_theme<Color>("accent_primary", "Tokens");
    const Color* dark = button->find_theme<Color>("accent_primary_dark", "Tokens");
    // The normal box gives whatever isn't replaced here; its paint and gradient go, so that the
    // plain fill shows.
    StyleBox box = button->theme_box("normal");
    box.paint = nullptr;
    box.has_gradient = false;
    box.fill = accent ? *accent : Color::hex("#FFD21F");
    box.border = Sides::all(2);
    box.border_color = dark ? *dark : Color::hex("#E88A00");
    for (std::string_view name : STYLE_NAMES)
        button->override_theme(name, box);
}
