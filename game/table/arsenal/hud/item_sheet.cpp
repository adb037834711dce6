/*
 * Fills a panel with the texts of one item and offers a button to use it. The constructor sets
 * what stays the same, while each `show_item` call sets all that depends on the item, so that
 * nothing remains from the previous one. The button only emits `use_pressed` and doesn't close the
 * sheet.
 */
#include "game/table/arsenal/hud/item_sheet.h"
#include "engine/base/translation.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/ink.h"
#include "game/table/arsenal/hud/item_words.h"

static constexpr Color NOTE_YELLOW = ink::GOLD, NOTE_RED{1, 0.72f, 0.75f};

ItemSheet::ItemSheet() : ItemPanel("ItemSheet")
{
    // Replaces the wide margin of the base class, so that the coloured head reaches the border.
    set_frame(ink::DARK, 2, Sides::all(2));
    _names.set_horizontal(Align::FILL, 1);
    _names.set_vertical(Align::CENTER);
    _close.set_vertical(Align::CENTER);
    _subtitle.override_theme("text", ink::WHITE);
    _description.override_theme("text", ink::WHITE);
    for (Label* text : {&_title, &_subtitle, &_description, &_fine_print, &_note})
        text->set_wrap(true);
    _close.pressed.connect(this, &ItemSheet::close);
    _use.pressed.connect(this, [this] { use_pressed.emit(); });
    join_group(NavStack::SHEET_GROUP);
    hide();
}

void ItemSheet::show_item(const Content& content)
{
    const ItemDefinition& item = content.item;
    // Light accents are darkened much more, as the white subtitle must stay readable on them.
    StyleBox head = StyleBox::flat(item.accent.darkened(item.accent.luminance() < 0.6f ? 0.08f : 0.38f));
    // The frame's radius of 18 less its border of 2.
    head.radii = {16, 16, 0, 0};
    head.margin = {10, 8, 4, 8};
    _head.override_theme("panel", head);
    _glyph.set_item(item.id);
    _title.set_text(item.display_name);
    _subtitle.set_text(
        content.owner.empty() ? std::string(subtitle_of(item)) : tr("Objet de %s · visible de tous", content.owner));
    _description.set_text(item.description);
    set_optional_text(_fine_print, std::string(words_for(item.id).fine_print));
    set_optional_text(_note, content.note);
    _note.override_theme("text", content.is_refusal ? NOTE_RED : NOTE_YELLOW);
    _use.set_visible(content.has_button);
    // A refused item keeps its button, but disabled, while the red note says why.
    _use.set_disabled(content.is_refusal);
    show();
}
