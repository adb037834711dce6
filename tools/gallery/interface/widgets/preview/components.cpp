/*
 * Fills the preview page with numbered sections that show the shared widgets in their typical
 * states. Each section function makes a grid or a flow and then adds captioned specimens, mostly
 * through a local helper that returns the new widget so that the call site can set what is special
 * about it. The widgets hang in the page's tree and no pointers to them are kept here. The final
 * function calls the sections in the order of the numbers in their titles, so a new section needs
 * both a number and a place in that order.
 */
#include "engine/ui/widgets/panel.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/kit/card.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/kit/loading_state.h"
#include "game/interface/widgets/kit/notification_badge.h"
#include "game/interface/widgets/kit/progress_track.h"
#include "game/interface/widgets/kit/seat_card.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/ludo/rules/player_palette.h"
#include "tools/gallery/interface/widgets/preview/specimens.h"

// Turns a step into the name of a token, so 4 reads "space_4". A step works only if the theme has
// a token of that name; the sections here use 1, 2, 4 and 5.
static float _space(int step)
{
    return Tokens::number(fmt::format("space_{}", step));
}

/// Adds a section whose examples stand side by side, each as wide as a phone's column.
static CardGrid& _add_cases(Column& page, std::string title, float min_width = 328)
{
    // Returns the grid rather than the section, so that cases land side by side below the title.
    return add_section(page, std::move(title)).add<CardGrid>(min_width, _space(4));
}

static void _add_top_bars(Column& page)
{
    auto& grid = _add_cases(page, "1 · TopBar — 72 / 64 + encoche");
    const auto add = [&](std::string caption, std::string title) -> TopBar& {
        // The bar anchors itself to the top of its parent, so it gets a plain panel with a height
        // of its own. At 96 the panel leaves 24 visible below a bar of 72, and clipping keeps the
        // bar's drawing out of the neighbouring cases.
        auto& frame = add_case(grid, std::move(caption)).add<Panel>("Surface0");
        frame.set_minimum_size({0, 96});
        frame.set_clip(true);
        auto& bar = frame.add<TopBar>(std::move(title));
        bar.set_auto_back(false);
        return bar;
    };
    // The helper returns the bar, and each case changes only what its caption names: an action,
    // the missing back button with another background, or a label for the way back.
    add("retour, titre et une action", "Boutique").actions().add<IconButton>("settings");
    auto& home = add("écran racine : voile, pas de retour", "Tamo Ludo");
    home.set_show_back(false);
    home.set_background(TopBar::SCRIM);
    add("le retour nomme sa destination", "Profil").set_back_label("Amis");
}

static void _add_tabs(Column& page)
{
    auto& grid = _add_cases(page, "2 · SegmentedTabs — pilule 44, cible 48");
    // Five labels are meant to need more width than a case offers, which makes the row scroll.
    add_case(grid, "cinq onglets : la rangée défile, elle ne rétrécit pas")
        .add<SegmentedTabs>(std::vector<std::string>{"Offres", "Pions", "Dés", "Plateaux", "Pièces"});
    add_case(grid, "trois onglets").add<SegmentedTabs>(std::vector<std::string>{"Pions", "Dés", "Plateaux"}, 1);
    // Tabs count from 0, so index 2 disables "Difficile". The call is chained to the new widget
    // because nothing else needs it.
    add_case(grid, "un choix désactivé reste visible")
        .add<SegmentedTabs>(std::vector<std::string>{"Facile", "Normal", "Difficile"}, 1)
        .set_tab_disabled(2, true);
}

static void _add_rows(Column& page)
{
    auto& grid = _add_cases(page, "3 · ListRow — une seule action par ligne");
    add_case(grid, "titre seul").add<ListRow>("Joueurs bloqués");
    // The rows that need several settings are kept in a reference; the others are finished in one
    // expression.
    auto& friend_row = add_case(grid, "ami : couleur de siège et menu").add<ListRow>("Éléonore", "En ligne");
    friend_row.set_seat_id(0);
    friend_row.set_show_overflow(true);
    add_case(grid, "conversation : l'heure n'apparaît que s'il y a la place")
        .add<ListRow>("Les cousins", "3 messages non lus", "18:42")
        .set_icon_name("group");
    auto& mission = add_case(grid, "mission : progression").add<ListRow>("Capturer trois pions", "2 sur 3", "+50");
    mission.set_icon_name("medal");
    // The ratio is given separately from the text, so 0.66 has to be kept in step with "2 sur 3"
    // by hand.
    mission.set_progress(0.66, false);
    auto& tier = add_case(grid, "palier verrouillé").add<ListRow>("Palier 12", "Encore 340 points");
    tier.set_icon_name("gift");
    tier.set_disabled(true);
}

static void _add_cards(Column& page)
{
    // Cards are narrower than the other specimens, so the grid takes the card's portrait width as
    // its minimum instead of the default 328. More of them then fit in a line.
    auto& grid = _add_cases(page, "4 · Card — 158 / 180, + CardHighlight", Card::WIDTH_PORTRAIT);
    // All cases pass the same set of values, which makes the four states easy to compare. The
    // strings are taken by value and moved on into the card.
    const auto add = [&](std::string caption, std::string title, std::string tag, std::string glyph, std::string price,
                         Card::Variant variant, Card::State state) {
        auto& card = add_case(grid, std::move(caption)).add<Card>(std::move(title), variant);
        card.parent()->move_child(card, 0);
        card.set_tag(std::move(tag));
        card.set_visual_glyph(std::move(glyph));
        card.set_price(std::move(price));
        card.set_state(state);
    };
    add("disponible", "Dés étoilés", "Rare", "emoji_dice", "250", Card::STANDARD, Card::AVAILABLE);
    add("mise en avant", "Coffre d'or", "Offre", "gift", "900", Card::HIGHLIGHT, Card::AVAILABLE);
    // An owned card has nothing left to buy, so its price is empty.
    add("possédé", "Pions d'hiver", "Commun", "pawn", "", Card::STANDARD, Card::OWNED);
    add("verrouillé", "Couronne", "Niveau 12", "emoji_crown", "400", Card::STANDARD, Card::LOCKED);
}

static void _add_tracks(Column& page)
{
    // A track is only a thin bar, so columns of 150 are enough and several cases share a line.
    auto& grid = _add_cases(page, "5 · ProgressTrack — 8 dp, rayon 0", 150);
    // Thickness defaults to false, so only the last case has to name it. The ratio is a share of
    // the whole: 0.45 is a little under half and 1 is full.
    const auto add = [&](std::string caption, double ratio, ProgressTrack::State state, bool is_thick = false) {
        auto& track = add_case(grid, std::move(caption)).add<ProgressTrack>();
        track.set_state(state);
        track.set_thick(is_thick);
        track.set_ratio(ratio, false);
    };
    add("en cours", 0.45, ProgressTrack::RUNNING);
    add("terminé", 1, ProgressTrack::COMPLETE);
    add("à réclamer", 0.8, ProgressTrack::CLAIMABLE);
    add("épais, 16 dp", 0.45, ProgressTrack::RUNNING, true);
}

static void _add_states(Column& page)
{
    auto& grid = _add_cases(page, "6-7 · EmptyState et LoadingState — deux états, pas un");
    // Gives both states the same frame of at least 328 by 240, so they are seen in an area like
    // that of a real list. The margin is returned, and the state becomes its child.
    const auto frame = [&](std::string caption) -> Margin& {
        auto& panel = add_case(grid, std::move(caption)).add<PanelBox>("Surface0");
        panel.set_minimum_size({328, 240});
        return panel.add<Margin>(_space(4));
    };
    frame("vide : une sortie est proposée")
        .add<EmptyState>("Aucun ami", "Invite quelqu'un pour jouer à deux.", "group", "Ajouter un ami")
        .set_small(true);
    frame("en chargement : la place des lignes").add<LoadingState>();
}

static void _add_avatars(Column& page)
{
    // Avatars differ in size and are small, so they stand in a flow instead of a grid with equal
    // columns.
    auto& flow = add_section(page, "8 · Avatar — 4 tailles, la couleur de camp").add<Flow>(Vec2(_space(5), _space(4)));
    // The caption is added after the avatar and so stands below it. The avatar is returned for its
    // seat or status to be set.
    const auto add = [&](std::string caption, Avatar::Size size) -> Avatar& {
        auto& column = flow.add<Column>(_space(1));
        auto& avatar = column.add<Avatar>(size);
        add_text(column, std::move(caption), "Caption", "text_muted").set_text_align(HorizontalAlign::CENTER);
        return avatar;
    };
    // The caption prints the numeric value of the enumerator. It is right only as long as that
    // value is the size in dp.
    for (Avatar::Size size : {Avatar::S24, Avatar::S32, Avatar::S40, Avatar::S60})
        add(fmt::format("{} dp", int(size)), size);
    // Seats count from 0 to 3, and the palette supplies the names, so caption and colour come from
    // the same seat number.
    for (int seat = 0; seat < 4; seat++)
        add(PlayerPalette::shared().player_name(seat), Avatar::S40).set_seat_id(seat);
    // The elements of the braced list must all have one type, hence the explicit pairs of a status
    // and a literal. All four avatars use seat 1, so only the status differs between them.
    for (const auto& [status, caption] :
        {std::pair(Avatar::ONLINE, "en ligne"), std::pair(Avatar::IN_GAME, "en partie"),
            std::pair(Avatar::AWAY, "absent"), std::pair(Avatar::OFFLINE, "hors ligne")}) {
        auto& avatar = add(caption, Avatar::S40);
        avatar.set_seat_id(1);
        avatar.set_status(status);
    }
}

static void _add_badges(Column& page)
{
    auto& flow = add_section(page, "9 · Badge — 18, 20 à deux chiffres").add<Flow>(Vec2(_space(5), _space(4)));
    // The badge becomes a child of the icon button, as it would on a real screen, and is returned
    // so that the case can set a count or the dot.
    const auto badge = [&](std::string caption) -> NotificationBadge& {
        auto& column = flow.add<Column>(_space(1));
        auto& button = column.add<IconButton>("notification");
        button.set_horizontal(Align::CENTER);
        add_text(column, std::move(caption), "Caption", "text_muted").set_text_align(HorizontalAlign::CENTER);
        return button.add<NotificationBadge>();
    };
    // The counts cover one digit, the largest single digit, two digits and zero. For zero the
    // caption announces a hidden badge, so a bare button is the expected result.
    badge("1").set_count(1);
    badge("9").set_count(9);
    badge("42").set_count(42);
    badge("point").set_dot(true);
    badge("0 : masqué").set_count(0);
}

static void _add_seats(Column& page)
{
    auto& grid = _add_cases(page, "10 · SeatCard (J6) — couleur ET initiale, jamais la couleur seule");
    // The title may be empty: the three cases for people leave it so and set a player's name
    // afterwards. The computer has no player and passes its title here.
    const auto add = [&](std::string caption, int id, std::string title, std::string subtitle) -> SeatCard& {
        auto& seat = add_case(grid, std::move(caption)).add<SeatCard>();
        seat.set_seat(id, std::move(title), std::move(subtitle));
        return seat;
    };
    auto& human = add("humain sur cet appareil", 0, "", "Sur cet appareil");
    human.set_player("Camille");
    human.set_state("human", "Humain");
    human.set_action("replay", "Changer le type de ce siège");
    auto& computer = add("ordinateur : difficulté", 1, "Ordinateur", "Joue sans attendre");
    computer.set_state("bot", "IA");
    computer.set_action("replay", "Changer le type de ce siège");
    // The two lists hold long and short forms of the same choices and pair up by position, "Moyen"
    // with "M". Their order must stay the same.
    computer.set_difficulty({"Facile", "Moyen", "Difficile"}, {"F", "M", "D"}, 1);
    auto& host = add("hôte d'un salon privé", 2, "", "A créé le salon");
    host.set_player("Naïm");
    host.set_state("crown", "Hôte");
    auto& refused = add("a refusé : grisé, jamais retiré", 3, "", "Invitée");
    refused.set_player("Zoé");
    refused.set_state("close", "A refusé");
    // The seat that refused stays in the grid and is only dimmed, so the other seats do not move.
    refused.set_dimmed(true);
}

static void _add_glyphs(Column& page)
{
    // The glyphs are looked up by name and captioned with the same string, so a wrong picture can
    // be traced to its name at once.
    auto& flow = add_section(page, "11 · GlyphBox (J6) — la boîte de 24 dp que J2 remplira")
                     .add<Flow>(Vec2(_space(4), _space(4)));
    for (const char* glyph : {"dice", "bot", "globe", "play", "ad", "replay", "crown", "hourglass", "check", "add"}) {
        auto& column = flow.add<Column>(_space(1));
        // The minimum width keeps short captions such as "ad" from pulling the columns close
        // together.
        column.set_minimum_size({60, 0});
        auto& tile = column.add<PanelBox>();
        // The tile gets its style here instead of a named variation. Its margin surrounds the
        // glyph on all sides, so the tile is as large as the glyph plus twice "space_2".
        StyleBox box = StyleBox::flat(Tokens::color("surface_2"), _space(1));
        box.margin = Sides::all(_space(2));
        tile.override_theme("panel", box);
        tile.set_horizontal(Align::START);
        tile.add<GlyphBox>(glyph);
        add_text(column, glyph, "Caption", "text_muted");
    }
}

// The order of the calls is the order on the page. One function covers numbers 6 and 7, so ten
// calls produce eleven numbers.
void add_components(Column& page)
{
    _add_top_bars(page);
    _add_tabs(page);
    _add_rows(page);
    _add_cards(page);
    _add_tracks(page);
    _add_states(page);
    _add_avatars(page);
    _add_badges(page);
    _add_seats(page);
    _add_glyphs(page);
}
