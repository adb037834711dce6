#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"

class GlyphBox;
class Label;
class Panel;
class PanelBox;

/// One of several options, with what there is to know about it and a mark that tells whether it is chosen.
class ChoiceCard : public Button {
public:
    explicit ChoiceCard(std::string title = "", std::string description = "", std::string icon_name = "",
        std::string facts = "", std::string badge = "");
    void set_title(std::string title);
    void set_description(std::string description);
    void set_icon_name(std::string icon_name);
    /// A short line of key figures.
    void set_facts(std::string facts);
    /// "Par défaut", for one.
    void set_badge(std::string badge);
    /// Only its group does that.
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

/// Options of which exactly one is chosen: all side by side where there is room, else one below the other.
class ChoiceGroup : public Grid {
public:
    static constexpr float GAP = 8;

    explicit ChoiceGroup(float min_card_width = 260) : Grid(1, Vec2(GAP)), _min_card_width(min_card_width) { }
    ChoiceCard& add_choice(std::string title, std::string description, std::string icon_name, std::string facts = "",
        std::string badge = "");
    /// Silent; -1 for none.
    void set_selected(int selected);
    int selected() const { return _selected; }
    /// Nothing outside the list.
    ChoiceCard* card(int index) const;
    int card_count() const { return int(_cards.size()); }
    void set_choice_disabled(int index, bool disabled);

    /// By the player.
    Signal<int> choice_selected;

protected:
    /// Of one column: where there is no room for more, they go.
    float content_width() const override { return widest_minimum(); }
    void resize() override { _fit_columns(); }

private:
    void _fit_columns();

    std::vector<ChoiceCard*> _cards;
    float _min_card_width;
    int _selected = -1;
};
