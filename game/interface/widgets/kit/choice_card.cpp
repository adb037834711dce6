/*
 * Builds a selectable option card and the group that keeps the selection of its cards in step. A
 * press travels from the button's `pressed` to the card's `chosen` and on to the group's handler,
 * which marks the cards and then emits `choice_selected`. The card doesn't select itself when
 * pressed: it waits for set_selected, which goes through _restyle. The look that depends on the
 * selection is set there, apart from the short pop of the radio mark.
 */
#include "game/interface/widgets/kit/choice_card.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/theme/ingredients.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion.h"

static constexpr float TOUCH = 48, ICON_TILE = 40, ICON = 22, RADIO = 22;

static PanelBox& _add_square(Row& row, std::string name, float side, Align vertical)
{
    auto& square = add_part<PanelBox>(row, std::move(name));
    square.set_pointer_mode(PointerMode::IGNORE);
    square.set_minimum_size(Vec2(side));
    square.set_vertical(vertical);
    return square;
}

static GlyphBox& _add_glyph(PanelBox& square, std::string glyph, float side)
{
    auto& box = square.add<GlyphBox>(std::move(glyph), side);
    box.set_horizontal(Align::CENTER);
    box.set_vertical(Align::CENTER);
    return box;
}

static Column& _add_texts(Row& row)
{
    auto& column = row.add<Column>(2);
    column.set_horizontal(Align::FILL, 1);
    // The titles of neighbouring cards are aligned. A title without a description is centred on its icon.
    column.set_vertical(Align::START);
    column.set_packing(Align::CENTER);
    column.set_minimum_size({0, ICON_TILE});
    return column;
}

static Label& _add_text(Node& column, std::string name, std::string variation)
{
    auto& label = add_part<Label>(column, std::move(name), "", std::move(variation));
    label.set_wrap(true);
    return label;
}

static PanelBox& _add_badge(Node& titles)
{
    auto& badge = add_part<PanelBox>(titles, "Badge", "TagPanel");
    badge.set_pointer_mode(PointerMode::IGNORE);
    badge.set_vertical(Align::CENTER);
    // set_badge reaches this label as child 0, so it must stay the first child of the badge.
    badge.add<Label>("", "Caption");
    return badge;
}

// The initialisers run in the order in which the header declares the members, and most of them
// hang their part on an earlier one. The row gets the icon tile, the column of texts and the radio
// mark, in that order; inside the column, a flow with title and badge comes before description and
// facts. Reordering the members would change the layout or use a reference that isn't set yet.
ChoiceCard::ChoiceCard(
    std::string title, std::string description, std::string icon_name, std::string facts, std::string badge)
    : Button("", "CardButton"),
      _content(add_part<Margin>(*this, "Content", Sides::both(14, 12))),
      _icon_tile(_add_square(_content.add<Row>(12), "IconTile", ICON_TILE, Align::START)),
      _icon(_add_glyph(_icon_tile, "", ICON)),
      _title(add_part<Label>(
          _add_texts(static_cast<Row&>(_content.child(0))).add<Flow>(Vec2(8, 2)), "Title", "", "TitleS")),
      _badge(_add_badge(*_title.parent())),
      _description(_add_text(*_title.parent()->parent(), "Description", "BodyS")),
      _facts(_add_text(*_title.parent()->parent(), "Facts", "Caption")),
      _radio(_add_square(static_cast<Row&>(_content.child(0)), "Radio", RADIO, Align::CENTER)),
      _check(_add_glyph(_radio, "check", RADIO - 8))
{
    set_minimum_size({0, TOUCH});
    set_horizontal(Align::FILL, 1);
    set_mark("no_juice");
    _title.set_wrap(true);
    _facts.override_theme("text", Tokens::color("text_muted"));
    pressed.connect(this, [this] { chosen.emit(); });
    set_title(std::move(title));
    set_description(std::move(description));
    set_icon_name(std::move(icon_name));
    set_facts(std::move(facts));
    set_badge(std::move(badge));
    // set_selected returns early while the state stays the same, so the unselected look has to be
    // set here once.
    _restyle();
}

void ChoiceCard::set_title(std::string title)
{
    // Must come before the next line, which moves the string away.
    set_tooltip(title);
    _title.set_text(std::move(title));
}

void ChoiceCard::set_description(std::string description)
{
    set_optional_text(_description, std::move(description));
}

void ChoiceCard::set_facts(std::string facts)
{
    set_optional_text(_facts, std::move(facts));
}

void ChoiceCard::set_badge(std::string badge)
{
    _badge.set_visible(!badge.empty());
    static_cast<Label&>(_badge.child(0)).set_text(std::move(badge));
}

void ChoiceCard::set_icon_name(std::string icon_name)
{
    _icon.set_glyph(std::move(icon_name));
    // Asked after the glyph has been set, so the tile gives up its space if there is no icon to
    // show.
    _icon_tile.set_visible(_icon.shows_icon());
}

void ChoiceCard::disabled_change()
{
    // Fades the content alone. The card's own box has a separate "disabled" style from _restyle.
    _content.set_opacity(is_disabled() ? 0.45f : 1);
}

void ChoiceCard::set_selected(bool selected)
{
    // The group calls this on all its cards at each change and each time a card is added. Cards
    // whose state stays the same leave here, so they aren't restyled and their mark doesn't pop
    // again.
    if (std::exchange(_is_selected, selected) == selected)
        return;
    _restyle();
    // Without the animation, the mark simply appears at full size, since _restyle has already made
    // it visible.
    if (selected && is_in_tree() && !Motion::reduced()) {
        _radio.set_scale(0.6f);
        tween(_radio).scale(1).over(0.22).curve(BACK_OUT);
    }
}

// ---------------------------------------------------------------------------------------------------------------------

void ChoiceCard::_restyle()
{
    const Color white, accent = Tokens::color("accent_primary"), on_accent = Tokens::color("text_on_accent");
    const Color base = _is_selected ? Tokens::color("surface_2").mixed(accent, 0.1f) : Tokens::color("surface_1");
    // Makes the box for one state of the button. `light` brightens the base colour, and a selected
    // card gets a larger and darker shadow: size 8 at 25% opacity instead of 4 at 15%.
    const auto card = [&](float light, Color border, float width) {
        StyleBox box = bordered(base.lightened(light), border, 16, width);
        box.shadow_offset = {0, 2};
        box.shadow_size = _is_selected ? 8 : 4;
        box.shadow_color = {0, 0, 0, _is_selected ? 0.25f : 0.15f};
        return box;
    };
    const float width = _is_selected ? 2 : 1;
    override_theme("normal", card(0, _is_selected ? accent : white.with_alpha(0.1f), width));
    override_theme("hover", card(0.04f, _is_selected ? accent : white.with_alpha(0.22f), width));
    // A press shows the accent border at width 2 even on an unselected card, which hints at the
    // selected look.
    override_theme("pressed", card(0.08f, accent, 2));
    // Doesn't use `base`, so a selected card loses its tint and accent border while disabled. Its
    // radio mark still shows the selection.
    override_theme("disabled", bordered(Tokens::color("surface_1"), white.with_alpha(0.06f), 16, 1));

    _icon_tile.override_theme("panel", StyleBox::flat(_is_selected ? accent : white.with_alpha(0.08f), 12));
    _icon.set_tint(_is_selected ? on_accent : Tokens::color("text_secondary"));
    _radio.override_theme(
        "panel", _is_selected ? StyleBox::flat(accent, 999) : bordered(ink::NONE, white.with_alpha(0.35f), 999, 2));
    _check.set_tint(on_accent);
    _check.set_visible(_is_selected);
    _title.override_theme("text", _is_selected ? accent : white);
}

// ---------------------------------------------------------------------------------------------------------------------

ChoiceCard& ChoiceGroup::add_choice(
    std::string title, std::string description, std::string icon_name, std::string facts, std::string badge)
{
    const int index = card_count();
    auto& card = add_part<ChoiceCard>(*this, fmt::format("Choice{}", index), std::move(title), std::move(description),
        std::move(icon_name), std::move(facts), std::move(badge));
    // The handler keeps the index the card had when it was added, so the cards must keep their
    // places in `_cards`.
    card.chosen.connect(this, [this, index] {
        // Pressing the selected card again neither deselects it nor emits a signal.
        if (index == _selected)
            return;
        // Done before the signal, so that listeners who ask for selected() get the new index.
        set_selected(index);
        choice_selected.emit(index);
    });
    _cards.push_back(&card);
    // Applies a selection that was made before its card existed: after set_selected(2) on an empty
    // group, the third card added becomes the selected one.
    set_selected(_selected);
    _fit_columns();
    return card;
}

void ChoiceGroup::set_selected(int selected)
{
    _selected = selected;
    for (int i = 0; i < card_count(); i++)
        _cards[std::size_t(i)]->set_selected(i == selected);
}

ChoiceCard* ChoiceGroup::card(int index) const
{
    return index >= 0 && index < card_count() ? _cards[std::size_t(index)] : nullptr;
}

void ChoiceGroup::set_choice_disabled(int index, bool disabled)
{
    if (ChoiceCard* found = card(index))
        found->set_disabled(disabled);
}

void ChoiceGroup::_fit_columns()
{
    const int count = std::max(card_count(), 1);
    // It is all cards side by side or a single column, with nothing in between. Three cards of at
    // least 260 need 3 * 260 + 2 * 8 = 796; at 795 they are stacked. While the group has no width
    // yet, the columns stay as they are, and resize decides later.
    if (size().x > 0)
        set_columns(size().x >= float(count) * _min_card_width + float(count - 1) * GAP ? count : 1);
}
