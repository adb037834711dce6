/*
 * Watches the registered panels and closes the others when one opens. A panel's shown_changed
 * leads to _panel_changed(), which calls close_all() and then announces the panel; _repaint()
 * brings the buttons in line with the state of their panels. The highlight works through theme
 * overrides: paint_toggle() stores the button's own look in a mark, and the presence of that mark
 * is also the record that the button is highlighted.
 */
#include "game/interface/widgets/dialogs/exclusive_panel_group.h"
#include "engine/ui/widgets/button.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/dialogs/abilities.h"

static constexpr std::string_view PAINTED = "painted_toggle";
static constexpr std::string_view STYLE_NAMES[] = {"normal", "hover", "pressed"};

static bool _is_open(const Control* panel)
{
    const auto* openable = dynamic_cast<const Openable*>(panel);
    return panel && (openable ? openable->is_open() : panel->is_visible());
}

void ExclusivePanelGroup::add_panel(Control& panel, Button* toggle)
{
    _entries.push_back({panel, toggle});
    panel.shown_changed.connect(this, [this, &panel] { _panel_changed(panel); });
    // Before the group is in the tree, this check is left to enter().
    if (is_in_tree())
        _keep_first_open();
}

/// If several panels are open, only the first one stays open.
void ExclusivePanelGroup::_keep_first_open()
{
    if (const Control* active = active_panel())
        close_all(active);
    // Needed when no panel is open, as close_all() and its repaint are skipped then.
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
    // Iterates over a copy, because closing a panel can run listeners of its signals, and those
    // may add panels and move the original entries.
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
    // Panels closed from here report back through this method too, but as closed ones, so the
    // calls don't go round in circles.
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

static constexpr std::string_view COLOR_NAMES[] = {"text", "text_hover", "text_pressed"};

namespace {

/// The overrides that a button had before it was painted.
struct OwnLook {
    // The keys are views of the constant names above, which live as long as the program.
    std::map<std::string_view, StyleBox> boxes;
    std::map<std::string_view, Color> colors;
};

}

/// Restores the button's former overrides and clears those that it didn't have.
template <class Item>
static void _restore_overrides(
    Button& button, std::span<const std::string_view> names, const std::map<std::string_view, Item>& own)
{
    for (std::string_view name : names)
        if (const auto found = own.find(name); found != own.end())
            button.override_theme(name, found->second);
        else
            button.clear_override<Item>(name);
}

template <class Item>
static std::map<std::string_view, Item> _overrides(const Button& button, std::span<const std::string_view> names)
{
    std::map<std::string_view, Item> own;
    for (std::string_view name : names)
        if (const auto* item = button.theme_override<Item>(name))
            own[name] = *item;
    return own;
}

bool ExclusivePanelGroup::is_toggle_active(const Button& button) const
{
    return button.has_mark(PAINTED);
}

void ExclusivePanelGroup::paint_toggle(Button* button, bool active)
{
    // Painting a highlighted button again would save the highlight as its own look, and the
    // original would be lost.
    if (!button || active == is_toggle_active(*button))
        return;
    if (!active) {
        // Copied, since the stored look goes with the mark.
        const OwnLook own = *button->mark<OwnLook>(PAINTED);
        button->clear_mark(PAINTED);
        _restore_overrides(*button, STYLE_NAMES, own.boxes);
        _restore_overrides(*button, COLOR_NAMES, own.colors);
        return;
    }
    button->set_mark(
        PAINTED, OwnLook{_overrides<StyleBox>(*button, STYLE_NAMES), _overrides<Color>(*button, COLOR_NAMES)});

    // Starts from the button's normal box to keep its other properties, such as margins and radii.
    // A custom paint or gradient is dropped so that the plain fill shows.
    StyleBox box = button->theme_box("normal");
    box.paint = nullptr;
    box.has_gradient = false;
    box.fill = Tokens::color("accent_primary");
    box.border = Sides::all(2);
    box.border_color = Tokens::color("accent_primary_dark");
    for (std::string_view name : STYLE_NAMES)
        button->override_theme(name, box);
    for (std::string_view name : COLOR_NAMES)
        button->override_theme(name, Tokens::color("text_on_accent"));
}
