/*
 * Shows a row of grouped buttons in a horizontal scroll view and tracks which one is selected. New
 * tabs rebuild all buttons, after which the selection, the widths and the labels are applied
 * again. A press goes through `_choose`, which emits the signal, while `set_selected` changes the
 * selection silently.
 */
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/button.h"
#include "game/interface/theme/tokens.h"

SegmentedTabs::SegmentedTabs(std::vector<std::string> tabs, int selected)
    : ScrollView(HORIZONTAL),
      _row(add<Row>(SEPARATION)),
      _selected(selected)
{
    _row.set_name("TabRow");
    set_bar(false);
    set_minimum_size({0, TOUCH});
    // The buttons' places can change with each arrangement, so the selected one is brought into
    // view again.
    _row.arranged.connect(this, &SegmentedTabs::_reveal_selected);
    if (!tabs.empty())
        set_tabs(std::move(tabs));
}

void SegmentedTabs::set_tabs(std::vector<std::string> tabs)
{
    _tabs = std::move(tabs);
    _build();
}

void SegmentedTabs::set_short_tabs(std::vector<std::string> short_tabs)
{
    _short_tabs = std::move(short_tabs);
    _fit_labels();
}

void SegmentedTabs::_build()
{
    // `_buttons` holds plain pointers to the row's children, so both are emptied together.
    _row.free_children();
    _buttons.clear();
    _group = std::make_shared<ButtonGroup>();
    for (int i = 0; const std::string& tab : _tabs) {
        auto& button = _row.add<Button>(tab, "SegmentedTab");
        button.set_name(fmt::format("Tab{}", i));
        button.set_group(_group);
        button.set_minimum_size(Vec2(TOUCH));
        button.set_vertical(Align::CENTER);
        button.pressed.connect(this, [this, i] { _choose(i); });
        _buttons.push_back(&button);
        i++;
    }
    // Keeps the selection within the new tabs: index 3 becomes 1 if there are two tabs. Without
    // tabs it becomes -1 and stays so until another tab is selected.
    set_selected(std::min(_selected, tab_count() - 1));
    _spread();
    _fit_labels();
}

void SegmentedTabs::_choose(int index)
{
    // Pressing the selected tab again emits nothing.
    if (std::exchange(_selected, index) == index)
        return;
    _reveal_selected();
    tab_selected.emit(index);
}

void SegmentedTabs::set_selected(int selected)
{
    _selected = selected;
    for (int i = 0; i < tab_count(); i++)
        _buttons[std::size_t(i)]->set_on(i == selected);
    _reveal_selected();
}

void SegmentedTabs::_reveal_selected()
{
    // `set_selected` stores its argument unchecked, so -1 or an index past the last tab is ignored
    // here.
    if (_selected >= 0 && _selected < tab_count())
        reveal(*_buttons[std::size_t(_selected)], TOUCH);
}

void SegmentedTabs::set_tab_disabled(int index, bool disabled)
{
    if (index >= 0 && index < tab_count())
        _buttons[std::size_t(index)]->set_disabled(disabled);
}

void SegmentedTabs::set_fill(bool fill)
{
    _fills = fill;
    _spread();
}

void SegmentedTabs::set_background(bool shown)
{
    _has_background = shown;
    queue_redraw();
}

void SegmentedTabs::draw(Canvas& canvas)
{
    constexpr float PILL = 44;
    if (_has_background)
        canvas.rounded({{0, (size().y - PILL) / 2}, {size().x, PILL}}, PILL / 2, Tokens::color("surface_1"));
}

void SegmentedTabs::_spread()
{
    for (Button* button : _buttons)
        button->set_horizontal(Align::FILL, _fills ? 1.f : 0.f);
}

float SegmentedTabs::content_natural_width() const
{
    return _row.natural_width();
}

/// Shortens either all names or none, since a mixture is hard to read.
void SegmentedTabs::_fit_labels()
{
    // Short names count only if there is one for each tab. Otherwise the labels stay as they are.
    if (_tabs.empty() || _short_tabs.size() != _tabs.size())
        return;
    const auto set_names = [this](const std::vector<std::string>& names) {
        for (std::size_t i = 0; i < names.size(); i++)
            _buttons[i]->set_text(names[i]);
    };
    // The full names must be in place before measuring, since the row would seem to fit with the
    // short ones.
    set_names(_tabs);
    // The width is 0 before the first layout, and the full names stay until `resize` calls this
    // again. Later, a row that needs 320 in a width of 300 gets the short names.
    if (size().x > 0 && _row.minimum_width() > size().x)
        set_names(_short_tabs);
}
