/*
 * Builds one group of toggle buttons for each of the emblem's four parts, and keeps them in step
 * with _emblem. A press writes the button's index into its part, refreshes all buttons and emits
 * changed. An emblem set from outside takes the same refresh but emits nothing, so listeners hear
 * only of the player's choices.
 */
#include "game/community/clubs/emblem_picker.h"
#include "engine/ui/widgets/button.h"
#include "game/community/clubs/club_emblem_view.h"
#include "game/community/clubs/club_page.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/ingredients.h"

static constexpr float TOUCH = 48;

EmblemPicker::EmblemPicker() : Column(8)
{
    constexpr float SYMBOL = 28, MARGIN = 6;
    const StyleBox plain = StyleBox::flat(ink::SURFACES[2], 14);
    const StyleBox chosen = bordered(ink::SURFACES[2], ink::GOLD, 14, 3);
    // Hovering looks like the normal state, so that only the chosen button stands out.
    const auto dress = [](Button& button, const StyleBox& normal, const StyleBox& on, const StyleBox& disabled) {
        button.override_theme("normal", normal);
        button.override_theme("hover", normal);
        button.override_theme("pressed", on);
        button.override_theme("disabled", disabled);
    };
    // Needed for safety of the references: _add_choice returns a reference into this vector, and
    // growing it would move the earlier choices. A fifth choice needs a larger number here.
    _choices.reserve(4);
    const Choice& shapes = _add_choice("Forme", &ClubEmblem::shape, ClubEmblem::SHAPE_COUNT);
    for (int i = 0; i < ClubEmblem::SHAPE_COUNT; i++) {
        Button& button = *shapes.buttons[std::size_t(i)];
        dress(button, plain, chosen, plain);
        button.set_tooltip(ClubEmblem::shape_name(i));
        // The view gets its emblem in _refresh, as it also depends on the chosen symbol and
        // colours.
        _shapes.push_back(&button.add<Margin>(MARGIN).add<ClubEmblemView>(0.f));
    }
    const Choice& symbols = _add_choice("Symbole", &ClubEmblem::symbol, ClubEmblem::SYMBOL_COUNT);
    for (int i = 0; i < ClubEmblem::SYMBOL_COUNT; i++) {
        Button& button = *symbols.buttons[std::size_t(i)];
        dress(button, plain, chosen, plain);
        IconCatalog::decorate_button(button, "", ClubEmblem::SYMBOLS[std::size_t(i)], SYMBOL);
        button.set_tooltip(std::string(ClubEmblem::SYMBOLS[std::size_t(i)]));
    }
    for (const auto& [caption, part] :
        {std::pair("Couleur du fond", &ClubEmblem::c1), std::pair("Couleur du symbole", &ClubEmblem::c2)}) {
        const Choice& colors = _add_choice(caption, part, ClubEmblem::COLOR_COUNT);
        for (int i = 0; i < ClubEmblem::COLOR_COUNT; i++) {
            const Color color = ClubEmblem::color_of(i), edge = Color{0, 0, 0, 0.45f};
            Button& button = *colors.buttons[std::size_t(i)];
            // The radius of 24 is half the button's minimum size of 48, which makes the swatch
            // round. A locked swatch is darkened, whereas shapes and symbols keep their plain
            // look.
            dress(button, bordered(color, edge, TOUCH / 2, 1), bordered(color, ink::WHITE, TOUCH / 2, 4),
                bordered(color.darkened(0.5f), edge, TOUCH / 2, 1));
            button.set_tooltip(ClubEmblem::color_name(i));
        }
    }
    _refresh();
}

// The pointer to a member says which part the buttons change, so one function serves all four.
EmblemPicker::Choice& EmblemPicker::_add_choice(std::string caption, int ClubEmblem::* part, int count)
{
    club_page::add_text(*this, std::move(caption));
    auto& row = add<Flow>();
    Choice& choice = _choices.emplace_back(part);
    for (int i = 0; i < count; i++) {
        auto& button = row.add<Button>();
        button.set_minimum_size(Vec2(TOUCH));
        button.set_toggle(true);
        // Pressing the chosen button would switch it off as a toggle. The refresh switches it on
        // again, so a part can't be left without a choice; changed is emitted then, too.
        button.pressed.connect(this, [this, part, i] {
            _emblem.*part = i;
            _refresh();
            changed.emit();
        });
        choice.buttons.push_back(&button);
    }
    return choice;
}

void EmblemPicker::set_emblem(const ClubEmblem& emblem)
{
    _emblem = emblem;
    _refresh();
}

/// Shows all shapes with the current symbol and colours.
void EmblemPicker::_refresh()
{
    for (const Choice& choice : _choices)
        for (std::size_t i = 0; i < choice.buttons.size(); i++)
            choice.buttons[i]->set_on(_emblem.*choice.part == int(i));
    for (std::size_t i = 0; i < _shapes.size(); i++) {
        // Changes only a copy. If the emblem has shape 2 and symbol 5, the first button shows
        // shape 0 with symbol 5.
        ClubEmblem emblem = _emblem;
        emblem.shape = int(i);
        _shapes[i]->set_emblem(emblem);
    }
}

// Only stops the buttons. set_emblem still works afterwards, so a locked picker can display any
// emblem.
void EmblemPicker::lock()
{
    for (const Choice& choice : _choices)
        for (Button* button : choice.buttons)
            button->set_disabled(true);
}
