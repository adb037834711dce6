/*
 * Shows what screens can compose from the theme's colours and named variations: rarity frames, a
 * chat and the parts around a match. Each section function builds its own subtree below the page
 * and keeps no state, so the sections do not depend on each other. The chat is split in two tiles,
 * one with the messages and one with what surrounds them. A bubble's variation name does more than
 * choose a style there: it also decides the side and the text colours.
 */
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/notification_badge.h"
#include "tools/gallery/interface/widgets/preview/specimens.h"

static void _add_rarities(Column& page)
{
    auto& grid = add_section(page, "Raretés — 6").add<CardGrid>(148.f, 16.f);
    // The border grows with the rarity but stops at 3, so the six frames get 1, 2, 3, 3, 3 and 3.
    // The order of the tokens therefore matters.
    int width = 1;
    for (const char* token :
        {"rarity_common", "rarity_rare", "rarity_super_rare", "rarity_epic", "rarity_legendary", "rarity_mythic"}) {
        const Color color = Tokens::color(token);
        auto& frame = grid.add<PanelBox>();
        // Fill and border share one colour, and the fill is at a tenth of its opacity so that the
        // glyph and the caption in that colour stay legible.
        StyleBox box = StyleBox::flat(color.with_alpha(0.1f), 14);
        box.border = Sides::all(float(std::min(width++, 3)));
        box.border_color = color;
        box.margin = Sides::all(12);
        frame.override_theme("panel", box);
        auto& column = frame.add<Column>(4);
        column.add<GlyphBox>("gift", 40.f).set_tint(color);
        // The token serves twice, as the visible caption and as the name of the text's colour.
        add_text(column, token, "Caption", token).set_text_align(HorizontalAlign::CENTER);
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// A conversation, built like the game's own screens

static void _add_pill(Node& thread, std::string panel, std::string text, std::string variation)
{
    // The space of 12 above and 2 below must lie outside the pill's background, so a margin wraps
    // the panel.
    auto& pill = thread.add<Margin>(Sides{0, 12, 0, 2}).add<PanelBox>(std::move(panel));
    pill.set_horizontal(Align::CENTER);
    pill.add<Label>(std::move(text), std::move(variation));
}

static Label& _add_bubble(
    Node& thread, std::string panel, std::string author, std::string text, std::string time, float gap = 0)
{
    // This has to be read before the string is moved into the panel. The prefix also matches
    // "ChatBubbleOutStack", while "ChatBubbleBare" counts as a message from someone else and
    // stands on the left.
    const bool is_own = panel.starts_with("ChatBubbleOut");
    auto& bubble = thread.add<Margin>(Sides{0, gap, 0, 0}).add<PanelBox>(std::move(panel));
    bubble.set_horizontal(is_own ? Align::END : Align::START);
    auto& column = bubble.add<Margin>(Sides::both(12, 7)).add<Column>(0);
    // An empty author adds no label, so a follow-up bubble has no blank line at its top.
    if (!author.empty())
        column.add<Label>(std::move(author), "ChatAuthor").set_translated(false);
    auto& row = column.add<Row>(8);
    auto& message = row.add<Label>(std::move(text), "BodyM");
    auto& when = row.add<Label>(std::move(time), "ChatMeta");
    // The time keeps to the bottom of the row, also when the message beside it is taller.
    when.set_vertical(Align::END);
    // Only own bubbles need the accent's text colours. The time uses the same colour at 62
    // percent, so it stays weaker than the message.
    if (!is_own)
        return message;
    message.override_theme("text", Tokens::color("text_on_accent"));
    when.override_theme("text", Tokens::color("text_on_accent").with_alpha(0.62f));
    return message;
}

static void _add_thread(CardGrid& grid)
{
    auto& thread = grid.add<PanelBox>("Surface0").add<Margin>(16.f).add<Column>(2);
    _add_pill(thread, "ChatDayPill", "Aujourd'hui", "ChatDayLabel");
    // A gap of 10 marks a change of writer. With the column's spacing of 2 it makes 12, against 2
    // between bubbles of the same writer. The "Stack" variations are for a bubble that another one
    // of the same writer follows.
    _add_bubble(thread, "ChatBubbleInStack", "Éléonore", "On se fait une partie ?", "18:40", 10);
    _add_bubble(thread, "ChatBubbleIn", "", "Je prends les bleus !", "18:40");
    _add_bubble(thread, "ChatBubbleOutStack", "", "Avec plaisir", "18:41", 10);
    _add_bubble(thread, "ChatBubbleOut", "", "Prépare tes pions", "18:42");
    _add_pill(thread, "ChatUnreadPill", "Nouveaux messages", "ChatUnreadLabel");
    // The returned message label lets this one case enlarge its emoji without a parameter for the
    // text size.
    _add_bubble(thread, "ChatBubbleBare", "", "🎲🔥", "18:43").override_theme("text_size", 40.f);
}

static void _add_around_thread(CardGrid& grid)
{
    auto& column = grid.add<PanelBox>("Surface0").add<Margin>(16.f).add<Column>(16);
    auto& banner = column.add<PanelBox>("ChatBanner").add<Row>(8);
    // The chain above ends at the row, but the panel around it is what has to be centred. The
    // parent is that panel, hence the cast to a control.
    static_cast<Control*>(banner.parent())->set_horizontal(Align::CENTER);
    banner.add<GlyphBox>("dot", 12.f, "accent_warning").set_vertical(Align::CENTER);
    banner.add<Label>("Connexion perdue — reconnexion…", "BodyS");
    // Different widths and sides make the blocks resemble a conversation that is still loading.
    for (const auto& [side, width] :
        {std::pair(Align::START, 190.f), std::pair(Align::START, 120.f), std::pair(Align::END, 160.f)}) {
        auto& block = column.add<Panel>("ChatSkeletonBubble");
        block.set_minimum_size({width, 38});
        block.set_horizontal(side);
    }
    // The button has no text; the icon comes from the catalogue, and the badge is attached as its
    // child.
    auto& jump = column.add<Button>("", "ChatJumpButton");
    IconCatalog::decorate_button(jump, "", "chevron_down", 24);
    jump.set_horizontal(Align::END);
    jump.add<NotificationBadge>().set_count(3);
}

static void _add_chat(Column& page)
{
    auto& grid = add_section(page, "Conversation").add<CardGrid>(328.f, 16.f);
    _add_thread(grid);
    _add_around_thread(grid);
}

// ---------------------------------------------------------------------------------------------------------------------

static void _add_match(Column& page)
{
    auto& grid = add_section(page, "Partie et profil").add<CardGrid>(328.f, 16.f);
    auto& over_board = grid.add<PanelBox>();
    // The veil is made to lie over the board, so a plain colour takes the board's place beneath
    // it.
    over_board.override_theme("panel", StyleBox::flat({0.62f, 0.66f, 0.7f}));
    auto& veil = over_board.add<PanelBox>("ScrimHudTop");
    auto& turn = veil.add<Margin>(16.f).add<Column>(4);
    turn.add<Label>("Au tour de Bleu", "HudTurnLabel").set_text_align(HorizontalAlign::CENTER);
    turn.add<Label>("Lance les dés", "HudTurnHelper").set_text_align(HorizontalAlign::CENTER);
    auto& chip = turn.add<PanelBox>("PlayerChipActive");
    chip.set_horizontal(Align::CENTER);
    // The right side gets 16 and the others 6, so the round avatar sits close to the edge while
    // the score keeps its distance.
    auto& player = chip.add<Margin>(Sides{6, 6, 16, 6}).add<Row>(8);
    player.add<Avatar>(Avatar::S32).set_seat_id(0);
    player.add<Label>("Camille", "HudChipName").set_vertical(Align::CENTER);
    player.add<Label>("2/4", "HudChipScore").set_vertical(Align::CENTER);

    auto& profile = grid.add<PanelBox>("Surface1").add<Margin>(16.f).add<Column>(12);
    profile.add<Label>("Trois parties gagnées de suite, dont deux contre la famille.", "HistoryEntryDetail")
        .set_wrap(true);
    auto& slots = profile.add<Row>(8);
    for (const char* glyph : {"trophy", "crown", "lock"}) {
        auto& slot = slots.add<PanelBox>("PlayerAvatar");
        slot.set_minimum_size(Vec2(56));
        auto& icon = slot.add<GlyphBox>(glyph, 32.f);
        icon.set_horizontal(Align::CENTER);
        icon.set_vertical(Align::CENTER);
        // The string view compares characters. Comparing the two pointers directly would compare
        // addresses.
        slot.set_opacity(glyph == std::string_view("lock") ? 0.45f : 1);
    }
}

void add_looks(Column& page)
{
    _add_rarities(page);
    _add_chat(page);
    _add_match(page);
}
