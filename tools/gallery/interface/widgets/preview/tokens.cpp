/*
 * Builds the gallery page that shows the theme's tokens and styles as visible specimens.
 * add_tokens runs the section builders in page order; they add a titled section and fill it from a
 * constant table, from nested loops or from a few fixed calls. Sizes, colours and style boxes are
 * read from Tokens and game_theme() while the page is built, so specimens follow the theme,
 * whereas the French legends and the counts in the titles are literals to be kept in step by hand.
 * One thing happens later: a button's measured size is written once that button has entered.
 */
#include "game/interface/theme/tokens.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "tools/gallery/interface/widgets/preview/specimens.h"
#include "tools/gallery/interface/widgets/preview/verdict.h"

// Works only for steps that have a token of that name: 4 reads "space_4". The SPACES table below
// goes from 6 straight to 8.
static float _space(int step)
{
    return Tokens::number(fmt::format("space_{}", step));
}

/// Returns "accent/primary" for "accent_primary".
static std::string _path(std::string name)
{
    // Only the first underscore changes, so "accent_primary_dark" gives "accent/primary_dark". The
    // name must contain one: find would otherwise return npos, which is no valid index.
    name[name.find('_')] = '/';
    return name;
}

// Returns the tile so that the caller can still align it or put something inside it.
static Panel& _add_tile(Node& parent, Vec2 size, const StyleBox& box)
{
    auto& tile = parent.add<Panel>();
    tile.set_pointer_mode(PointerMode::IGNORE);
    tile.set_minimum_size(size);
    tile.override_theme("panel", box);
    return tile;
}

// ---------------------------------------------------------------------------------------------------------------------
// Buttons

namespace {

// One row of the button section. The name serves both as the theme variation of the button and as
// the legend above its specimens.
struct ButtonRole {
    const char *name, *label;
    // Wanted height in dp, compared with the measured height alone; the width is shown but not
    // judged.
    int target;
    bool is_square = false;
};

}

// The measuring callback in _add_buttons keeps a reference to an element of this table, so the
// table needs static storage that outlives the page.
static constexpr ButtonRole BUTTON_ROLES[] = {
    {"CtaPrimary", "JOUER", 56},
    {"CtaSecondary", "Rejouer", 48},
    {"CtaTertiary", "Plus tard", 48},
    {"CtaDestructive", "Quitter", 48},
    {"IconButton", "‹", 48, true},
    {"DieButton", "", 48, true},
};
// These words are also theme keys: "hover" names a style box and, with a prefix, the colour
// "text_hover". "normal" has to stay first, because _add_buttons measures the specimen of entry 0.
static constexpr const char* BUTTON_STATES[] = {"normal", "hover", "pressed", "disabled", "focus"};

/// Adds a button that stays in one state, whatever the pointer does.
static Button& _add_specimen(Node& parent, const ButtonRole& role, std::string_view state)
{
    auto& button = parent.add<Button>(role.label, role.name);
    button.set_mark("no_juice");
    button.set_pointer_mode(PointerMode::IGNORE);
    // Focus is refused as well as the pointer, so that moving through the page by keyboard cannot
    // change a specimen that is meant to show another state.
    button.set_focus_mode(FocusMode::NONE);
    button.set_horizontal(Align::START);
    button.set_vertical(Align::CENTER);
    // A label such as "‹", or the empty one of DieButton, says nothing about the wanted size, so
    // square roles get a floor of 48 on both axes.
    if (role.is_square)
        button.set_minimum_size(Vec2(48));
    const Theme& theme = *game_theme();
    // Focus is shown as an addition: the button keeps its normal look and a floating panel over
    // its full area draws the ring. Any other state replaces the box and perhaps the text colour,
    // and "normal" needs no override at all.
    if (state == "focus") {
        auto& ring = button.add<Panel>();
        ring.set_floating(true);
        ring.place(anchors::FULL);
        ring.override_theme("panel", *theme.find<StyleBox>(role.name, "focus"));
    } else if (state != "normal") {
        // The state's box is put in the "normal" slot, since the button itself never leaves its
        // normal state. The result of find is dereferenced, so the theme must define this box for
        // each role and state listed above; the text colour below is optional.
        button.override_theme("normal", *theme.find<StyleBox>(role.name, state));
        if (const Color* color = theme.find<Color>(role.name, fmt::format("text_{}", state)))
            button.override_theme("text", *color);
    }
    return button;
}

static void _add_buttons(Column& page)
{
    auto& section = add_section(page, "Boutons — 6 rôles x 5 états, à taille réelle");
    for (const ButtonRole& role : BUTTON_ROLES) {
        auto& block = section.add<Column>(_space(2));
        auto& legend = block.add<Flow>(Vec2(_space(3), 0));
        add_text(legend, role.name, "BodyM");
        // Starts empty and is filled by the callback below, once there is a size to report.
        auto& measure = add_text(legend, "", "Caption");
        measure.set_vertical(Align::CENTER);
        auto& states = block.add<CardGrid>(132.f, _space(4));
        for (const char* state : BUTTON_STATES) {
            auto& specimen = states.add<Column>(_space(1));
            auto& button = _add_specimen(specimen.add<Row>(0), role, state);
            add_text(specimen, state, "Caption", "text_muted");
            // One measurement per role is enough, so the other four states stop here. Comparing
            // pointers works because state is copied from this same array.
            if (state != BUTTON_STATES[0])
                continue;
            // The size is read when the button enters, not while the page is being built. The
            // lambda holds references: the button and the label are nodes of the page, and role
            // lies in the static table.
            button.entered.connect(&measure, [&button, &measure, &role] {
                const Vec2 size = button.minimum_size();
                // With a target of 48, a height of 50 gives a gap of +2 and the warning colour,
                // while 48.3 rounds to 48 and counts as met.
                const Verdict verdict = Verdict::of(size.y, role.target);
                measure.set_text(fmt::format("{:.0f} x {:.0f} dp · {}", size.x, size.y, verdict.text));
                measure.override_theme("text", Tokens::color(verdict.token()));
            });
        }
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Texts

namespace {

// Ratio, family and use are only printed. They set nothing on the label, so a change of the
// theme's fonts has to be copied here by hand.
struct TextRole {
    const char* name;
    float ratio;
    const char *family, *use;
};

}

static constexpr TextRole TYPO_ROLES[] = {
    {"DisplayXL", 1, "Nougat", "titre du menu, VICTOIRE/DÉFAITE"},
    {"DisplayL", 1.05f, "Nougat", "titre de modal, nom d'écran fort"},
    {"TitleM", 1.1f, "Nougat", "titre de TopBar, tour actuel"},
    {"TitleS", 1.15f, "Nougat", "titre de card, nom de joueur"},
    {"BodyM", 1.35f, "Nunito 700", "texte courant, bouton secondaire"},
    {"BodyS", 1.35f, "Nunito 600", "aide contextuelle, sous-titre"},
    {"Caption", 1.3f, "Nunito 600", "métadonnées, horodatage"},
    {"Numeric", 1, "Nougat", "scores, monnaies, compteurs"},
};

static void _add_roles(Column& page)
{
    auto& section = add_section(page, "Typographie — 8 rôles, 2 familles");
    auto& grid = section.add<CardGrid>(300.f, _space(5));
    for (const TextRole& role : TYPO_ROLES) {
        auto& specimen = grid.add<Column>(_space(1));
        specimen.add<Label>("Ag — Ludo 3D", role.name);
        // Text size and line spacing come from the theme and are dereferenced, so each role needs
        // both values there. The spacing is printed with its sign: a value of -3 appears as "-3"
        // and 4 as "+4".
        add_text(specimen,
            fmt::format("{} · {:.0f} dp · interligne {:.2f} (line_spacing {:+.0f}) · {} · {}", role.name,
                *game_theme()->find<float>(role.name, "text_size"), role.ratio,
                *game_theme()->find<float>(role.name, "line_spacing"), role.family, role.use),
            "Caption", "text_muted")
            .set_wrap(true);
    }
}

static void _add_text_colors(Column& page)
{
    auto& section = add_section(page, "Textes — 4");
    auto& panel = section.add<PanelBox>("Surface1");
    auto& column = panel.add<Margin>(_space(4)).add<Column>(_space(2));
    // Each token colours the line that describes it. The percentage is the colour's alpha, so an
    // alpha of 0.6 prints "60 %".
    for (const char* token : {"text_primary", "text_secondary", "text_muted"})
        add_text(column, fmt::format("Ag — {} (blanc {:.0f} %)", token, Tokens::color(token).a * 100), "BodyM", token)
            .set_wrap(true);
    // The fourth text colour is meant for an accent background, so it gets its own filled chip
    // instead of lying directly on Surface1.
    auto& chip = column.add<PanelBox>();
    StyleBox box = StyleBox::flat(Tokens::color("accent_primary"), Tokens::number("radius_s"));
    box.margin = Sides::all(_space(2));
    chip.override_theme("panel", box);
    // Keeps the chip at the start of the column instead of filling its width.
    chip.set_horizontal(Align::START);
    add_text(chip, "Ag — text_on_accent (sur accent/primary)", "BodyM", "text_on_accent").set_wrap(true);
}

// ---------------------------------------------------------------------------------------------------------------------
// Surfaces

static constexpr const char* SURFACE_EMPLOIS[] = {"fond d'application", "card, ligne", "sélectionné", "popup, feuille"};
// Indexed by elevation, as SURFACE_EMPLOIS is by surface. The loops in _add_surfaces run from 0 to
// 3, so both tables need four entries.
static constexpr const char* ELEV_EMPLOIS[] = {"à plat", "card, chip", "popup, barre", "CTA (bouton Lancer)"};

// Combines one surface with one elevation. Surface 2 at elevation 3 takes the box of "Surface2"
// and the shadow from "elev_3_size", "elev_3_offset_y" and "elev_3_shadow".
static StyleBox _raised(int surface, int elevation)
{
    // A copy, so that the border and shadow set below do not reach the theme's own box.
    StyleBox box = *game_theme()->find<StyleBox>(fmt::format("Surface{}", surface), "panel");
    box.border = Sides::all(1);
    box.border_color = Tokens::color("neutral_muted").with_alpha(0.45f);
    // Level 0 looks up no elevation tokens and keeps whatever shadow settings the surface's box
    // came with.
    if (elevation > 0) {
        const std::string token = fmt::format("elev_{}_", elevation);
        box.shadow_size = Tokens::number(token + "size");
        box.shadow_offset = {0, Tokens::number(token + "offset_y")};
        box.shadow_color = Tokens::color(token + "shadow");
    }
    return box;
}

static void _add_surfaces(Column& page)
{
    auto& section = add_section(page, "Surfaces x élévations — 4 x 4");
    for (int surface = 0; surface < 4; surface++) {
        auto& block = section.add<Column>(_space(2));
        add_text(block, fmt::format("surface/{} · {}", surface, SURFACE_EMPLOIS[surface]), "Caption", "text_secondary");
        auto& tiles = block.add<CardGrid>(76.f, _space(4));
        for (int elevation = 0; elevation < 4; elevation++) {
            auto& specimen = tiles.add<Column>(_space(2));
            // A minimum width of 0 leaves the width to the layout; only the height is fixed.
            _add_tile(specimen, {0, 56}, _raised(surface, elevation));
            // The four elevations repeat in the same order for each surface, so their legends
            // appear only once, under the last row.
            if (surface == 3)
                add_text(
                    specimen, fmt::format("elev/{} · {}", elevation, ELEV_EMPLOIS[elevation]), "Caption", "text_muted")
                    .set_wrap(true);
        }
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Colours, distances, corner radii

namespace {

// Shared by the accent, spacing and radius tables. The token is looked up in Tokens and also
// printed, so its spelling has to match the theme.
struct Used {
    const char *token, *use;
    // Read only by _add_accents, which adds a marker and changes the colour of the name.
    bool is_new = false;
};

}

static constexpr Used ACCENTS[] = {
    {"accent_primary", "CTA primaire, monnaie"},
    {"accent_primary_dark", "bord bas du CTA primaire", true},
    {"accent_success", "confirmation, en ligne"},
    {"accent_info", "information, en partie"},
    {"accent_warning", "attente, absent"},
    {"accent_danger", "destructif, pénalité"},
    {"neutral_muted", "désactivé, hors ligne"},
};
static constexpr Used SPACES[] = {
    {"space_1", "icône <-> texte"},
    {"space_2", "écart minimal entre 2 cibles"},
    {"space_3", "dans un groupe"},
    {"space_4", "marge d'écran standard"},
    {"space_5", "entre sections"},
    {"space_6", "écran de décision"},
    {"space_8", "rare, aération de titre"},
};
static constexpr Used RADII[] = {
    {"radius_s", "pip, badge, tag"},
    {"radius_m", "card, ligne, champ"},
    {"radius_l", "CTA, popup, feuille"},
    {"radius_pill", "icône, avatar, pilule"},
};

/// Adds tiles side by side, each with its name and its purpose.
static Column& _add_tile_case(CardGrid& grid, Vec2 size, const StyleBox& box)
{
    auto& specimen = grid.add<Column>(_space(1));
    // The tile has to be the first child of the specimen, because _add_scrims fetches it as child
    // 0. Aligning it to the start keeps its given width in a wider grid cell.
    _add_tile(specimen, size, box).set_horizontal(Align::START);
    return specimen;
}

static void _add_accents(Column& page)
{
    auto& grid = add_section(page, "Accents sémantiques — 7").add<CardGrid>(148.f, _space(4));
    for (const Used& accent : ACCENTS) {
        const Color color = Tokens::color(accent.token);
        auto& specimen = _add_tile_case(grid, {120, 48}, StyleBox::flat(color, Tokens::number("radius_s")));
        add_text(specimen, accent.token + std::string(accent.is_new ? "  <- NOUVEAU" : ""), "Caption",
            accent.is_new ? "accent_primary" : "text_secondary")
            .set_wrap(true);
        // Turns a channel from 0 to 1 into a byte, rounding to the nearest: 0.5 gives 127.5, then
        // 128, printed as "80". Alpha is left out of the hex code.
        const auto byte = [](float part) { return int(std::lround(part * 255)); };
        add_text(specimen,
            fmt::format("#{:02X}{:02X}{:02X} · {}", byte(color.r), byte(color.g), byte(color.b), accent.use), "Caption",
            "text_muted")
            .set_wrap(true);
    }
}

static void _add_spaces(Column& page)
{
    auto& section = add_section(page, "Espacement — base 4, échelle unique");
    // Three columns: name, bar and legend. Each pass of the loop must add exactly three children
    // in that order, or the following rows shift.
    auto& grid = section.add<Grid>(3, Vec2(_space(4), _space(2)));
    for (const Used& space : SPACES) {
        // The token's value is the bar's real width, so a distance of 16 is drawn 16 dp wide and
        // labelled "16 dp".
        const float width = Tokens::number(space.token);
        add_text(grid, _path(space.token), "Caption", "text_secondary");
        auto& bar = _add_tile(grid, {width, 12}, StyleBox::flat(Tokens::color("accent_primary")));
        bar.set_horizontal(Align::START);
        bar.set_vertical(Align::CENTER);
        add_text(grid, fmt::format("{:.0f} dp · {}", width, space.use), "Caption", "text_muted").set_wrap(true);
    }
}

static void _add_radii(Column& page)
{
    auto& grid = add_section(page, "Rayons — 4").add<CardGrid>(148.f, _space(4));
    for (const Used& radius : RADII) {
        const float value = Tokens::number(radius.token);
        auto& specimen = _add_tile_case(grid, {120, 72}, StyleBox::flat(Tokens::color("surface_2"), value));
        add_text(specimen, _path(radius.token), "Caption", "text_secondary");
        // From 999 up the radius means fully rounded ends rather than a distance, so a word is
        // shown. A radius of 12 prints "12 dp".
        const std::string size = value >= 999 ? "pill" : fmt::format("{:.0f} dp", value);
        add_text(specimen, fmt::format("{} · {}", size, radius.use), "Caption", "text_muted").set_wrap(true);
    }
}

static void _add_scrims(Column& page)
{
    auto& grid = add_section(page, "Scrims").add<CardGrid>(148.f, _space(4));
    const float radius = Tokens::number("radius_s");
    // Lays a veil over a grey-blue tile, so that its transparency can be seen against something.
    // The veil is taken by value because each call gives it the tile's corner radius.
    const auto add = [&](StyleBox veil, const char* name, const char* use) {
        auto& specimen = _add_tile_case(grid, {148, 96}, StyleBox::flat({0.62f, 0.66f, 0.7f}, radius));
        // Child 0 is the tile that _add_tile_case has just added. Placing the cover inside it
        // makes the veil span the tile but not the texts below.
        auto& cover = specimen.child(0).add<Panel>();
        cover.place(anchors::FULL);
        cover.override_theme("panel", veil.round(radius));
        add_text(specimen, name, "Caption", "text_secondary");
        add_text(specimen, use, "Caption", "text_muted").set_wrap(true);
    };
    add(StyleBox::flat(Tokens::color("scrim")), "scrim", "noir 60 % · voile de popup");
    // The two HUD veils fade from one edge to the other, so they come as whole style boxes from
    // the theme instead of a single colour token.
    add(*game_theme()->find<StyleBox>("ScrimHudTop", "panel"), "scrim/hud haut", "noir 45 % -> 0 %");
    add(*game_theme()->find<StyleBox>("ScrimHudBottom", "panel"), "scrim/hud bas", "noir 0 % -> 45 %");
}

// Each call appends to the page, so the order here is the order on screen. The sections do not
// depend on one another.
void add_tokens(Column& page)
{
    _add_buttons(page);
    _add_roles(page);
    _add_surfaces(page);
    _add_accents(page);
    _add_text_colors(page);
    _add_spaces(page);
    _add_radii(page);
    _add_scrims(page);
}
