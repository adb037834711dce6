/*
 * Makes the picture with which players invite others to a tournament, and writes it to a file.
 * data_from_event() collects the texts as plain values, so the later steps don't need the event
 * any more. build() arranges them as a tree of controls, which render_async() puts into a
 * temporary Interface to take its picture. save() then stores the picture in the player's photos
 * or, if that fails, in the game's own folder. Failures are passed on as empty values: no data, an
 * empty image or an empty path.
 */
#include "game/prizes/tournaments/tournament_share_card.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/files/folder.h"
#include "engine/images/codec.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/picture.h"
#include "game/community/faces/file_dialog.h"
#include "game/home/menus/home/street_title.h"
#include "game/interface/theme/ingredients.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/part.h"
#include "game/prizes/events/event_definition.h"
#include "game/prizes/tournaments/community_tournaments.h"
#include "game/prizes/tournaments/tournament_link.h"

static const Color BG_TOP = Color::hex("#1a2668"), BG_BOTTOM = Color::hex("#0b1036"), PANEL = Color::hex("#111a4d"),
                   TEXT_SOFT = Color::hex("#c9d2ff"), YELLOW = Color::hex("#ffd21f");
static const Font TITLE{.family = "title"}, BODY{.bold = true};
static const Font CODE{.family = "display"}; ///< with separate letters, unlike the title font

// ---------------------------------------------------------------------------------------------------------------------
// Texts

std::string TournamentShareCard::date_text(std::int64_t unix_seconds)
{
    static constexpr const char *MONTHS[] = {"janv.", "févr.", "mars", "avr.", "mai", "juin", "juil.", "août", "sept.",
        "oct.", "nov.", "déc."},
                                *WEEKDAYS[] = {"dim.", "lun.", "mar.", "mer.", "jeu.", "ven.", "sam."};
    // Weekdays count from 0 for Sunday, but months from 1, so only the month is reduced for its
    // table. Weekday 6, day 1, month 8 at 9:05 becomes "sam. 1er août à 9h05".
    const LocalTime at = Tree::current().clock().local_at(unix_seconds);
    // In French, only the first day of a month is an ordinal number.
    const std::string day = at.day == 1 ? tr_context("date", "1er") : std::to_string(at.day);
    return tr("%s %d %s à %dh%02d", tr(WEEKDAYS[at.weekday]), day, tr_context("date", MONTHS[at.month - 1]), at.hour,
        at.minute);
}

std::string TournamentShareCard::dates_text(std::int64_t starts_at, std::int64_t ends_at)
{
    // Both times are needed, in the right order. Otherwise the text is empty, and the card leaves
    // out the dates.
    return starts_at <= 0 || ends_at <= starts_at ? "" : tr("Du %s\nau %s", date_text(starts_at), date_text(ends_at));
}

// Returns nullopt if the event isn't a player's tournament or if nothing is left of its code after
// normalising, since a card without a code couldn't invite anybody.
std::optional<TournamentShareCard::Data> TournamentShareCard::data_from_event(const EventDefinition& event)
{
    const CommunityTournament community = community_tournament_in(event.community);
    const std::string code = CommunityTournaments::normalize_code(community.invite_code);
    if (!event.is_community() || code.empty())
        return {};
    Data data{.name = trimmed(event.display_name),
        .organizer = trimmed(community.organizer_name),
        .dates = dates_text(event.starts_at, event.ends_at),
        .code = code,
        .link = TournamentLink::web_url(code),
        .color = event.theme_color,
        .access = community.is_public ? tr("Ouvert à tous") : tr("Sur invitation"),
        .table = tr("Tables de %d joueurs", event.match_party_size),
        .sponsors = {},
        .partner_banner_ref = community.partner_sponsor.banner_ref};
    // The partner comes first and so leads the line of sponsors. Its name may be empty; the loop
    // below drops it then.
    std::vector<std::string> names{community.partner_sponsor.name};
    for (const auto& sponsor : event.sponsors)
        names.push_back(sponsor.sponsor_name);
    // Compares trimmed names, so that a partner who is also listed as a sponsor of the event
    // appears once: "A", " A " and "" give just "A". The search keeps the order, which a sorted
    // set would not.
    for (const std::string& name : names)
        if (const std::string bare = trimmed(name);
            !bare.empty() && std::ranges::find(data.sponsors, bare) == data.sponsors.end())
            data.sponsors.push_back(bare);
    return data;
}

std::string TournamentShareCard::sponsors_line(const Data& data)
{
    return data.sponsors.empty() ? "" : tr("Sponsors : %s", fmt::format("{}", fmt::join(data.sponsors, " · ")));
}

/// Reduces the font size if the name needs more than nearly two lines.
float TournamentShareCard::name_font_size(const std::string& name)
{
    float size = NAME_MAX_SIZE;
    // Measures the name as a single line. The limit is 1.75 lines rather than 2, because breaking
    // between words leaves gaps at the line ends. With a line width of 800, a name may thus be
    // 1400 wide before the size goes down by 4. At the smallest size a long name may still need
    // more lines.
    while (size > NAME_MIN_SIZE && text_size(name, TITLE, size).x > 1.75f * NAME_LINE_WIDTH)
        size -= 4;
    return size;
}

// ---------------------------------------------------------------------------------------------------------------------
// Layout

namespace {

/// Draws a night sky, with a dot in a seat's colour in each corner.
class ShareCardGround final : public Control {
    void draw(Canvas& canvas) override
    {
        constexpr float RADIUS = 23, RING = 5, INSET = 70;
        StyleBox night = StyleBox::flat(BG_TOP);
        night.has_gradient = true;
        night.fill_below = BG_BOTTOM;
        canvas.box(night, {{}, size()});
        for (int i = 0; i < 4; i++) {
            // Counts the corners row by row: 0 is top left, 1 top right, 2 bottom left, 3 bottom
            // right. On a ground of 1000 by 1500, the last dot is at (930, 1430).
            const Vec2 inset(INSET), corner(i % 2, i / 2);
            const Vec2 place = inset + corner * (size() - 2.f * inset);
            // The dark disc goes first; the coloured one is smaller by RING and leaves a dark edge
            // around it.
            canvas.disc(place, RADIUS, ink::DARK);
            canvas.disc(place, RADIUS - RING, StreetTitle::CAMP_COLORS[std::size_t(i)]);
        }
    }
};

}

// Adds a centred label that wraps between words; callers change this where a text needs something
// else.
static Label& _add_text(
    Node& parent, std::string name, std::string text, const Font& font, float size, Color color, float outline = 0)
{
    auto& label = add_part<Label>(parent, std::move(name), std::move(text));
    // The text is either translated already or a player's own words, so it must not be looked up
    // as a translation key.
    label.set_translated(false);
    label.set_wrap(true);
    label.set_text_align(HorizontalAlign::CENTER);
    label.override_theme("text", font);
    label.override_theme("text", color);
    label.override_theme("text_size", size);
    label.override_theme("outline_size", outline);
    label.override_theme("outline", ink::DARK);
    return label;
}

// Returns the column inside the panel, not the panel, so that callers can add their content
// directly. The space around it comes from the padding of `style`.
static Column& _add_panel(Node& parent, StyleBox style, float gap)
{
    auto& panel = parent.add<PanelBox>();
    panel.override_theme("panel", std::move(style));
    return panel.add<Column>(gap);
}

static void _add_head(Column& column, const TournamentShareCard::Data& data)
{
    auto& logo = add_part<Center>(column, "Logo");
    logo.set_minimum_size({0, 270});
    logo.add<StreetTitle>(100.f);
    auto& pill = _add_panel(column.add<Center>(), padded(bordered(data.color, ink::DARK, 40, 5), {44, 14, 44, 14}), 0);
    _add_text(pill, "KindLabel", tr("TOURNOI"), TITLE, 56, ink::DARK).set_wrap(false);
    // The font size is chosen for about two lines. The limit of three catches names that are too
    // long even at the smallest size, which would push the invitation down.
    _add_text(column, "NameLabel", data.name, TITLE, TournamentShareCard::name_font_size(data.name), ink::WHITE, 14)
        .set_most_lines(3);
    if (!data.organizer.empty())
        _add_text(column, "OrganizerLabel", tr("Organisé par %s", data.organizer), BODY, 50, TEXT_SOFT);
    auto& facts = _add_panel(
        column, raised(padded(bordered(PANEL, data.color.darkened(0.15f), 36, 4), Sides::all(40)), 18, 10, 0.35f), 14);
    if (!data.dates.empty())
        _add_text(facts, "DatesLabel", data.dates, BODY, 50, ink::WHITE);
    _add_text(facts, "MetaLabel", fmt::format("{} · {}", data.access, data.table), BODY, 40, TEXT_SOFT);
}

static void _add_invitation(Column& column, const TournamentShareCard::Data& data)
{
    auto& box =
        _add_panel(column, raised(padded(bordered(ink::DARK, YELLOW, 44, 8), Sides::all(24)), 18, 10, 0.35f), 0);
    _add_text(box, "CodeCaption", tr("CODE D'INVITATION"), BODY, 42, YELLOW);
    _add_text(box, "CodeLabel", data.code, CODE, 168, ink::WHITE, 18);
    // An address has no spaces at which it could be wrapped, so it may be broken at any letter.
    if (!data.link.empty())
        _add_text(column, "LinkLabel", data.link, BODY, 44, ink::WHITE).set_wrap(TextWrap::ANYWHERE);
    _add_text(column, "CallLabel", tr("Télécharge Tamo Ludo et rejoins-moi !"), BODY, 46, YELLOW);
}

static void _add_sponsors(Column& column, const TournamentShareCard::Data& data, const std::string& line)
{
    auto& footer = add_part<Row>(column, "SponsorsFooter", 24.f);
    // Takes the banner only if it has been loaded already, for example by the tournament's page.
    // The card doesn't wait for it and otherwise shows just the names.
    if (auto banner = service<CommunityTournaments>().cached_sponsor_banner(data.partner_banner_ref))
        add_part<Picture>(footer, "PartnerBanner", std::move(banner)).set_minimum_size({330, 110});
    auto& label = _add_text(footer, "SponsorsLabel", line, BODY, 32, TEXT_SOFT);
    label.set_most_lines(3);
    // Gives the label the width that the banner leaves.
    label.set_horizontal(Align::FILL, 1);
}

// Children are drawn in the order in which they are added: the sky, then the glow, then the texts.
// The caller owns the card.
std::unique_ptr<Control> TournamentShareCard::build(const Data& data)
{
    const std::string sponsors = sponsors_line(data);
    auto card = std::make_unique<Control>();
    card->place(anchors::FULL);
    // The card is briefly part of the live scene while its picture is taken, and must not catch
    // touches there.
    card->set_pointer_mode(PointerMode::IGNORE);
    add_part<ShareCardGround>(*card, "Background").place(anchors::FULL);
    constexpr float HALO = 0.75f * WIDTH, HALO_HEIGHT = 0.27f * HEIGHT;
    // A square glow around a point at 27 % of the height. Its half side is 75 % of the card's
    // width, so it fades out beyond the left and right edges instead of ending visibly inside.
    card->add<Lamp>(data.color, 0.32f).place(anchors::TOP, {-HALO, HALO_HEIGHT - HALO, HALO, HALO_HEIGHT + HALO});
    auto& margin = card->add<Margin>(Sides{80, 70, 80, 110});
    margin.place(anchors::FULL);
    // Smaller gaps make room for the sponsors at the bottom.
    auto& column = margin.add<Column>(sponsors.empty() ? 22.f : 16.f);
    _add_head(column, data);
    // An empty control that takes all the height left over, and so pushes the invitation and the
    // sponsors to the lower edge.
    column.add<Control>().set_vertical(Align::FILL, 1);
    _add_invitation(column, data);
    if (!sponsors.empty())
        _add_sponsors(column, data, sponsors);
    return card;
}

// Draws the card without showing it as a page. `data` is a copy, because the task waits for a
// frame before using it; `host` is only pointed to and must live until the task is done.
Task<Image> TournamentShareCard::render_async(Data data, Control* host)
{
    co_await next_frame(); // show the player first that the card is being made
    // The player may have left the page during that frame. The empty image makes save() return an
    // empty path.
    if (!host->is_shown())
        co_return Image();
    auto& surface = host->add<Interface>();
    surface.set_size({WIDTH, HEIGHT});
    surface.add_child(build(data));
    // The picture is taken at once, so the layout can't wait for the next frame. As nothing is
    // awaited between adding the surface and freeing it, it can't be left behind by a task that is
    // dropped halfway.
    surface.lay_out();
    Image picture = surface.take_picture();
    surface.queue_free();
    co_return picture;
}

// ---------------------------------------------------------------------------------------------------------------------
// Saving

static std::filesystem::path _created(std::filesystem::path folder)
{
    // With an error code, the calls report failures without throwing. create_directories() also
    // returns false for a folder that already exists, so the test is whether there is a folder
    // now.
    std::error_code failed;
    std::filesystem::create_directories(folder, failed);
    return std::filesystem::is_directory(folder, failed) ? folder : std::filesystem::path();
}

static std::filesystem::path _fallback_dir()
{
    return _created(user_folder().path_of(TournamentShareCard::FALLBACK_DIR));
}

// Tries the overriding folder, then the game's folder among the photos, then the fallback. An
// overriding folder that can't be created gives an empty path and isn't replaced by another.
std::filesystem::path TournamentShareCard::output_dir()
{
    if (!output_dir_override.empty())
        return _created(output_dir_override);
    const std::filesystem::path photos = FileDialog::photos_folder();
    const std::filesystem::path own = photos.empty() ? photos : _created(photos / PICTURES_SUBDIR);
    return own.empty() ? _fallback_dir() : own;
}

// Returns the absolute path of the saved file, or an empty path if there is no image or it
// couldn't be written.
std::filesystem::path TournamentShareCard::save(
    const Image& image, const std::string& code, std::filesystem::path folder)
{
    if (image.is_empty())
        return {};
    // A folder that was chosen by the caller or by the override is binding: if writing there
    // fails, the file must not turn up elsewhere. The second attempt is for photo folders that
    // exist but can't be written to.
    const bool may_use_fallback = folder.empty() && output_dir_override.empty();
    const std::filesystem::path wanted = (folder.empty() ? output_dir() : folder) / file_name(code);
    if (save_image(image, wanted))
        return std::filesystem::absolute(wanted);
    const std::filesystem::path other = _fallback_dir() / file_name(code);
    return may_use_fallback && save_image(image, other) ? std::filesystem::absolute(other) : std::filesystem::path();
}
