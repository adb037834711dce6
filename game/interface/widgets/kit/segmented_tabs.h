#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/scroll_view.h"

class Button;
class ButtonGroup;

/// Tabs side by side, one of which is selected. If their names don't fit, all tabs show their short names. If these
/// don't fit either, the tabs can be scrolled.
class SegmentedTabs : public ScrollView {
public:
    static constexpr float SEPARATION = 4, TOUCH = 48;

    explicit SegmentedTabs(std::vector<std::string> tabs = {}, int selected = 0);
    void set_tabs(std::vector<std::string> tabs);
    /// One for each tab.
    void set_short_tabs(std::vector<std::string> short_tabs);
    /// Gives all tabs the same width, from edge to edge.
    void set_fill(bool fill);
    /// Adds a common background, for tabs over a picture.
    void set_background(bool shown);
    /// Doesn't emit `tab_selected`. -1 selects no tab.
    void set_selected(int selected);
    int selected() const { return _selected; }
    /// The tab stays visible.
    void set_tab_disabled(int index, bool disabled);
    int tab_count() const { return int(_buttons.size()); }
    Row& row() const { return _row; }

    /// Emitted when the player selects a tab.
    Signal<int> tab_selected;

protected:
    float content_width() const override { return 0; }
    float content_natural_width() const override;
    void draw(Canvas& canvas) override;
    void resize() override { _fit_labels(); }
    void theme_change() override { _fit_labels(); }
    void language_change() override { _fit_labels(); }

private:
    void _build();
    void _choose(int index);
    void _reveal_selected();
    void _fit_labels();
    void _spread();

    Row& _row;
    std::vector<std::string> _tabs, _short_tabs;
    std::vector<Button*> _buttons;
    std::shared_ptr<ButtonGroup> _group;
    int _selected = 0;
    bool _fills = false;
    bool _has_background = false;
};
