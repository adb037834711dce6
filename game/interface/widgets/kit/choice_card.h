#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"

class GlyphBox;
class Label;
class Panel;
class PanelBox;

/// One of several options: a title, a description, key figures, and a mark that shows whether it is selected.
class ChoiceCard : public Button {
public:
    explicit ChoiceCard(std::string title = "", std::string description = "", std::string icon_name = "",
        std::string facts = "", std::string badge = "");
    void set_title(std::string title);
    void set_description(std::string description);
    void set_icon_name(std::string icon_name);
    /// A short line of key figures.
    void set_facts(std::string facts);
    /// A short label beside the title, such as "Par défaut".
    void set_badge(std::string badge);
    /// Only called by the ChoiceGroup.
    void set_selected(bool selected);
    bool is_selected() const { return _is_selected; }

    Signal<> chosen;

protected:
    void disabled_change() override;

private:
    void _restyle();

    Margin& _content;
    PanelBox& _icon_tile;
    GlyphBox& _icon;
    Label& _title;
    PanelBox& _badge;
    Label& _description;
    Label& _facts;
    PanelBox& _radio;
    GlyphBox& _check;
    bool _is_selected = false;
};

/// Options of which exactly one is selected. They stand side by side if there is space, else one below the other.
class ChoiceGroup : public Grid {
public:
    static constexpr float GAP = 8;

    explicit ChoiceGroup(float min_card_width = 260) : Grid(1, Vec2(GAP)), _min_card_width(min_card_width) { }
    ChoiceCard& add_choice(std::string title, std::string description, std::string icon_name, std::string facts = "",
        std::string badge = "");
    /// Emits no signal. -1: none is selected.
    void set_selected(int selected);
    int selected() const { return _selected; }
    /// Returns null if there is no card with that index.
    ChoiceCard* card(int index) const;
    int card_count() const { return int(_cards.size()); }
    void set_choice_disabled(int index, bool disabled);

    /// Emitted when the player selects an option.
    Signal<int> choice_selected;

protected:
    /// The width of one column, since the group can always fall back to that.
    float content_width() const override { return widest_minimum(); }
    void resize() override { _fit_columns(); }

private:
    void _fit_columns();

    std::vector<ChoiceCard*> _cards;
    float _min_card_width;
    int _selected = -1;
};
