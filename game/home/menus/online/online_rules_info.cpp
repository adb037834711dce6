/*
 * Builds a card with a crown icon beside a caption, the names of the rules as its title, and a
 * smaller note on where other rules can be played.
 */
#include "game/home/menus/online/online_rules_info.h"
#include "engine/base/translation.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/part.h"

OnlineRulesInfo::OnlineRulesInfo() : PanelBox("Surface1")
{
    set_name("OnlineRulesInfo");
    auto& row = add<Margin>(12.f).add<Row>(12);
    row.add<GlyphBox>("emoji_crown", 28);
    auto& column = row.add<Column>(2);
    column.set_horizontal(Align::FILL, 1);
    column.add<Label>("RÈGLES EN LIGNE", "Caption");
    auto& title = add_part<Label>(column, "Title", summary_text(), "TitleS");
    // summary_text() has already translated both parts, so the label must not translate the joined
    // text again.
    title.set_translated(false);
    title.set_wrap(true);
    auto& note = add_part<Label>(column, "Note",
        "Toutes les tables en ligne jouent ces règles. Classique, Personnalisé et Classement complet : en local ou "
        "contre l'ordinateur.",
        "BodyS");
    note.set_wrap(true);
    note.set_opacity(0.7f);
}

std::string OnlineRulesInfo::summary_text()
{
    // Each label is translated by itself, so the separator belongs to neither key.
    return tr(RULES_LABEL) + " · " + tr(WIN_LABEL);
}
