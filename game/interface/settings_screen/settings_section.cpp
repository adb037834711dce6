/*
 * Builds a settings section: a caption above a tray that holds one padded row per entry. Values
 * travel both ways. A signal from a control writes its setting at once, and a function stored in
 * _refreshes copies the setting back into the control. Both hold references to the setting, so a
 * setting passed in must outlive the section. refresh() runs the stored functions again, such as
 * after a change of language.
 */
#include "game/interface/settings_screen/settings_section.h"
#include "engine/base/translation.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/slider.h"
#include "engine/ui/widgets/switch.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/sounds.h"

static constexpr float SIDE = 16;

namespace {

/// A press anywhere on the row flips its switch.
class SwitchRow : public Row {
public:
    SwitchRow() : Row(12) { set_pointer_shape(PointerShape::HAND); }
    Switch* control = nullptr;

private:
    bool pointer_event(const InputEvent& event) override
    {
        // Only a release over the row counts. A finger that slides off it, or a cancelled tap,
        // leaves the switch as it is.
        if (event.is_tap_up() && !event.is_cancelled && has_point(event.position))
            control->press();
        return event.is_tap_down() || event.is_tap_up();
    }
};

}

// Members are initialised in the order of their declaration in the class, so the caption is added
// before the tray and stands above it.
SettingsSection::SettingsSection(std::string icon, std::string title)
    : Column(8),
      _caption(add<IconLabel>(std::move(icon), std::move(title), "Section")),
      _tray(add<Tray>(SIDE))
{
    _caption.set_color(_caption.label().theme_color("text"));
}

// Returns the row inside its margin, not the margin, so that callers can add their controls
// straight to it.
template <class T> T& SettingsSection::_add_row()
{
    auto& row = _tray.add<Margin>(Sides::both(SIDE, 10)).template add<T>();
    row.set_gap(12);
    return row;
}

static Label& _add_text(Node& parent, std::string text, std::string variation)
{
    auto& label = parent.add<Label>("", std::move(variation));
    label.set_wrap(true);
    set_optional_text(label, std::move(text));
    return label;
}

static void _add_texts(Row& row, std::string title, std::string hint)
{
    auto& texts = row.add<Column>(2);
    // The texts take all the width that is left, which pushes a control added after them to the
    // far edge.
    texts.set_horizontal(Align::FILL, 1);
    texts.set_vertical(Align::CENTER);
    _add_text(texts, std::move(title), "BodyM");
    _add_text(texts, std::move(hint), "BodyS");
}

// Runs the work once right away, so that a new control starts with the current value, and keeps it
// for refresh(). It must not refer to local objects of the caller, since it runs again long after
// that has returned.
void SettingsSection::_add_refresh(std::function<void()> work)
{
    work();
    _refreshes.push_back(std::move(work));
}

void SettingsSection::refresh()
{
    for (const auto& work : _refreshes)
        work();
}

Switch& SettingsSection::add_switch(std::string name, std::string title, std::string hint, Setting<bool>& setting)
{
    auto& row = _add_row<SwitchRow>();
    _add_texts(row, std::move(title), std::move(hint));
    auto& control = add_part<Switch>(row, std::move(name));
    // pointer_event presses the switch through this pointer, so it has to be set before the row
    // gets its first tap.
    row.control = &control;
    control.set_vertical(Align::CENTER);
    control.toggled.connect(&control, [&setting](bool is_on) {
        setting = is_on;
        Sounds::play_ui_toggle(is_on);
    });
    _add_refresh([&] { control.set_on(setting); });
    return control;
}

Slider& SettingsSection::add_slider(
    std::string name, std::string title, Setting<double>& setting, std::unique_ptr<Control> lead)
{
    auto& row = _add_row();
    if (lead)
        static_cast<Control&>(row.add_child(std::move(lead))).set_vertical(Align::CENTER);
    auto& column = row.add<Column>(4);
    column.set_horizontal(Align::FILL, 1);
    auto& texts = column.add<Row>(8);
    _add_text(texts, std::move(title), "BodyM").set_horizontal(Align::FILL, 1);
    auto& figure = texts.add<Label>("", "BodyS");
    auto& slider = add_part<Slider>(column, std::move(name), 0, 1, 0.05);
    // A value of 0.35 is shown as "35 %". The format is translated, so the text has to be written
    // again when the language changes.
    const auto show = [&](double value) { figure.set_text(tr("%.0f %%", 100 * value)); };
    slider.changed.connect(&slider, [&setting, show](double value) {
        setting = value;
        show(value);
    });
    // show is a local object and must be copied. The slider, the setting and the figure are
    // references, so capturing them by reference reaches the objects themselves.
    _add_refresh([&, show] {
        slider.set_value(setting);
        show(setting);
    });
    return slider;
}

/// The items need space, so the explanation stands below them. If they would squeeze the title, they move below it.
DropDown& SettingsSection::add_choice(
    std::string name, std::string title, std::string hint, std::vector<MenuItem> items)
{
    auto& block = _add_row<Column>();
    block.set_gap(4);
    auto& row = block.add<Row>(12);
    _add_texts(row, std::move(title), "");
    auto& choice = add_part<DropDown>(row, std::move(name));
    choice.set_vertical(Align::CENTER);
    choice.set_items(std::move(items));
    const auto fit = [&row, &choice] {
        constexpr float LEAST_ROOM = 125; // longer titles take two lines
        // Child 0 is the column with the title, so the texts have to be added before the choice.
        const float title_width = static_cast<const Control&>(row.child(0)).natural_width();
        const float room = row.size().x - choice.minimum_width() - row.gap();
        // In a row 260 wide, a choice of 150 and a gap of 12 leave 98. A title of 80 still fits
        // beside it, but one of 200 needs at least 125, so the choice moves below.
        row.set_direction(room < std::min(title_width, LEAST_ROOM) ? Box::COLUMN : Box::ROW);
    };
    row.resized.connect(&row, fit);
    choice.minimum_size_changed.connect(&row, fit); // such as in another language
    _add_text(block, std::move(hint), "BodyS");
    return choice;
}

Button& SettingsSection::add_action(std::string name, std::string title, std::string hint, std::string action)
{
    // Nothing is connected or kept for refresh() here. The caller gives the returned button its
    // action.
    auto& row = _add_row();
    _add_texts(row, std::move(title), std::move(hint));
    auto& button = add_part<Button>(row, std::move(name), std::move(action), "CtaSecondary");
    button.set_vertical(Align::CENTER);
    return button;
}
