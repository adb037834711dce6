#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/scroll_view.h"

class Button;
class ButtonGroup;

/// Tabs side by side, one of which is chosen. Where their names do not fit, all show their short ones; where these do
/// not fit either, the strip scrolls.
class SegmentedTabs : public ScrollView {
public:
    static constexpr float SEPARATION = 4, TOUCH = 48;

    explicit SegmentedTabs(std::vector<std::string> tabs = {}, int selected = 0);
    void set_tabs(std::vector<std::string> tabs);
    /// As many as there are tabs.
    void set_short_tabs(std::vector<std::string> short_tabs);
    /// All of the same width, from edge to edge.
    void set_fill(bool fill);
    /// A ground for all of them together, where they lie over a picture.
    void set_ground(bool shown);
    /// Silent; -1 when there are no tabs.
    void set_selected(int selected);
    int selected() const { return _selected; }
    /// Stays visible.
    void set_tab_disabled(int index, bool disabled);
    int tab_count() const { return int(_buttons.size()); }
    Row& row() const { return _row; }

    /// By the player.
    Signal<int> tab_selected;

protected:
    float content_width() const override { return 0; }
    float content_natural_width() const override;
    void draw(Canvas& canvas) override;
    void resize() override { _fold_labels(); }
    void theme_change() override { _fold_labels(); }
    void language_change() override { _fold_labels(); }

private:
    void _build();
    void _choose(int index);
    void _reveal_selected();
    void _fold_labels();
    void _spread();

    Row& _row;
    std::vector<std::string> _tabs, _short_tabs;
    std::vector<Button*> _buttons;
    std::shared_ptr<ButtonGroup> _group;
    int _selected = 0;
    bool _fills = false;
    bool _has_ground = false;
};
