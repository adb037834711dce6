/*
 * Builds a scrolling page of cards that shows the toolkit's widgets in various states, and
 * registers it under two names, with the standard theme or without a theme of its own. The
 * constructor puts all cards into a first column through _card. Then resize deals them out over
 * one to four columns, by the heights that they report for the new width. The node tree owns the
 * cards; the page only keeps pointers to them, and their order decides where each one goes.
 */
#include "engine/gpu/texture.h"
#include "engine/scene/scenes.h"
#include "engine/ui/containers.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/check_box.h"
#include "engine/ui/widgets/drop_down.h"
#include "engine/ui/widgets/interface_view.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/number_field.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/picture.h"
#include "engine/ui/widgets/progress_bar.h"
#include "engine/ui/widgets/rich_text.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/slider.h"
#include "engine/ui/widgets/switch.h"
#include "tools/gallery/workshop/toolkit/open.h"

static const Color BLUE = Color::hex("#2f7de1");
static const Color GOLD = Color::hex("#f2b632");
static const Color RED = Color::hex("#d8453e");
static const Color GREEN = Color::hex("#36a35c");

// Has to stay longer than two lines of a card, as it also shows what a cut and a limit of two
// lines do.
static const char* const LONG_FRENCH =
    "Lorsqu’un pion termine son tour, il remonte l’allée de sa couleur ; un six donne le droit de rejouer.";
// The text area selects a range of this text by position, so a change near its start moves that
// selection.
static const char* const LONG_ENGLISH =
    "Once a pawn has gone all the way round, it climbs the lane of its own colour; a six earns another throw.";

namespace {

/// A page of cards in as many columns as fit.
class Gallery : public Control {
public:
    /// `is_plain` chooses the toolkit's own look instead of the game's theme.
    explicit Gallery(bool is_plain);

private:
    void resize() override;
    // Adds a titled panel to the first column, and returns the column inside the panel, which
    // takes the content of the card.
    Column& _card(std::string title);

    void _add_buttons();
    void _add_toggles();
    void _add_ranges();
    void _add_fields();
    void _add_texts();
    void _add_names();
    void _add_boxes();
    void _add_pictures();
    void _add_looks();
    void _add_strip();

    // The row inside the scroll view, with one child for each column of cards.
    Row& _columns;
    // The panels of the cards, in the order in which they were added. A card must not be freed
    // while it is listed here, as resize uses each pointer.
    std::vector<Control*> _cards;
};

}

// The containers are nested here because _columns is a reference and has to be bound before the
// body runs. This also makes the scroll view the first child of the page.
Gallery::Gallery(bool is_plain) : _columns(add<ScrollView>().add<Margin>(20).add<Row>(20))
{
    if (is_plain)
        set_theme(std::make_shared<Theme>(Theme::standard()));
    place(anchors::FULL);
    auto& paper = add<ColorFill>(Color::hex(is_plain ? "#e6ebef" : "#101A4E"));
    paper.place(anchors::FULL);
    // The fill is added after the scroll view, so it needs a lower draw order to end up behind the
    // cards.
    paper.set_draw_order(-1);
    // The cast holds because child 0 is the scroll view from the initializer list. Another node
    // added before it would break this.
    static_cast<Control&>(child(0)).place(anchors::FULL);
    _add_buttons();
    _add_toggles();
    _add_ranges();
    _add_fields();
    _add_texts();
    _add_names();
    _add_boxes();
    _add_pictures();
    _add_looks();
    _add_strip();
}

void Gallery::resize()
{
    constexpr float NARROWEST = 400;
    // A width of 1000 gives 2 columns. Below 400 the division gives 0, which is raised to 1, and
    // from 1600 on it stays at 4.
    const int count = std::clamp(int(size().x / NARROWEST), 1, 4);
    // The cards are only dealt out again when the number of columns changes. Other changes of
    // width are left to the containers.
    if (count == _columns.child_count())
        return;
    // Missing columns are made before the cards are dealt out, so that every index below count has
    // a column to move to.
    while (_columns.child_count() < count)
        _columns.add<Column>(20).set_horizontal(Align::FILL, 1);
    // Each card goes to the shortest column.
    std::vector<float> heights(std::size_t(count), 0.0f);
    // With three columns and cards 200, 100, 150 and 80 high, the first three cards take a column
    // each, and the fourth goes below the second, which is the lowest at 100. On a tie, the
    // leftmost column wins.
    for (Control* card : _cards) {
        const auto lowest = std::ranges::min_element(heights);
        card->move_to(_columns.child(int(lowest - heights.begin())));
        *lowest += card->height_for(size().x / float(count) - 40);
    }
    // By now all cards have moved into the columns that stay, so the ones removed here are empty.
    // Removing them earlier would take their cards along. The child count has to drop with each
    // call for the loop to end.
    while (_columns.child_count() > count)
        _columns.child(count).queue_free();
}

Column& Gallery::_card(std::string title)
{
    // Cards may be added before resize has made any column, so the first card makes one.
    if (_columns.child_count() == 0)
        _columns.add<Column>(20).set_horizontal(Align::FILL, 1);
    auto& panel = _columns.child(0).add<PanelBox>();
    _cards.push_back(&panel);
    auto& column = panel.add<Column>(12);
    auto& heading = column.add<Label>(std::move(title));
    heading.override_theme("text", Font{.bold = true});
    heading.override_theme("text_size", 22.0f);
    return column;
}

// The icon is painted by code, in whatever rectangle and colour it is given, so the same star
// suits buttons of different looks.
static Icon _star()
{
    Icon icon;
    icon.paint = [](Canvas& canvas, const Rect& rect, Color color) {
        std::vector<Vec2> points;
        for (int i = 0; i < 10; i++) {
            const float angle = float(i) * 0.628319f - 1.570796f;
            // Both radii follow the width alone: in a rectangle 20 wide, the tips are 9.6 from the
            // centre and the notches 4. The angle starts at a quarter turn back, so the first tip
            // points up.
            const float radius = rect.size.x * (i % 2 ? 0.2f : 0.48f);
            points.push_back(rect.center() + radius * Vec2(std::cos(angle), std::sin(angle)));
        }
        canvas.polygon(points, color);
    };
    return icon;
}

void Gallery::_add_buttons()
{
    auto& card = _card("Boutons");
    auto& flow = card.add<Flow>();
    flow.add<Button>("Jouer");
    flow.add<Button>("Enfoncé").set_on(true);
    flow.add<Button>("Désactivé").set_disabled(true);
    flow.add<Button>("Avec icône").set_icon(_star());
    flow.add<Button>(_star());
    // An overlong text is handled in two ways: it is cut on this button, and wrapped over several
    // lines on the next.
    auto& left = card.add<Button>("À gauche, trop long pour la place qui lui reste ici");
    left.set_icon(_star());
    left.set_text_align(HorizontalAlign::LEFT);
    left.set_cut(true);
    card.add<Button>(LONG_FRENCH).set_wrap(true);

    // A button without a text serves as a container. It also holds a smaller button, to check that
    // pressing that one can be told from pressing the rest.
    auto& row = card.add<Button>().add<Row>(12);
    row.add<ColorFill>(GOLD).set_minimum_size({44, 44});
    auto& texts = row.add<Column>(0);
    texts.set_horizontal(Align::FILL, 1);
    texts.add<Label>("Un bouton plein de choses").set_cut(true);
    texts.add<Label>("Toute la surface se presse.").set_wrap(true);
    row.add<Button>("…").set_vertical(Align::CENTER);
}

void Gallery::_add_toggles()
{
    auto& card = _card("Choix");
    auto& tabs = card.add<Row>(4);
    const auto group = std::make_shared<ButtonGroup>();
    for (const char* text : {"Solo", "Local", "En ligne"}) {
        auto& tab = tabs.add<Button>(text);
        tab.set_horizontal(Align::FILL, 1);
        tab.set_group(group);
        // The index counts from 0 among the siblings, so "Local" starts on. The tab joins the
        // group first, so that turning it on already happens as a member.
        tab.set_on(tab.index() == 1);
    }
    auto& grid = card.add<Grid>(2);
    // The inner loop fills a row of the grid's two columns: first off, free and locked, then on,
    // free and locked.
    for (const bool on : {false, true})
        for (const bool disabled : {false, true}) {
            auto& box = grid.add<CheckBox>(disabled ? "Verrouillé" : "Son");
            box.set_on(on);
            box.set_disabled(disabled);
        }
    auto& switches = card.add<Row>(16);
    for (const bool on : {false, true})
        for (const bool disabled : {false, true}) {
            auto& toggle = switches.add<Switch>();
            toggle.set_on(on);
            toggle.set_disabled(disabled);
        }
}

void Gallery::_add_ranges()
{
    auto& card = _card("Valeurs");
    card.add<Slider>(0, 100).set_value(40);
    auto& still = card.add<Slider>(0, 100);
    still.set_value(70);
    still.set_disabled(true);
    // Besides an ordinary value, this covers both ends of the range and a sliver of 2 %, where the
    // fill has hardly any room for its shape.
    for (const double value : {0.0, 0.02, 0.45, 1.0})
        card.add<ProgressBar>().set_value(value);
    card.add<ProgressBar>().set_endless(true);
    card.add<NumberField>(1, 6).set_value(4);
    auto& list = card.add<DropDown>();
    list.set_items({{"Facile"}, {"Normal"}, {"Difficile"}});
    // The index refers to the items set just before, so they have to come first. It picks
    // "Normal".
    list.choose_index(1);
}

void Gallery::_add_fields()
{
    auto& card = _card("Saisie");
    card.add<TextField>("Ton pseudo").set_clear_button(true);
    auto& name = card.add<TextField>();
    // The astronaut is a single visible sign made of several code points, with a skin tone and a
    // joiner. The caret and the delete key should pass it in one step.
    name.set_text("Éloïse 👩🏽‍🚀 et Zoé");
    name.set_clear_button(true);
    auto& masked = card.add<TextField>();
    masked.set_text("secret");
    masked.set_masked(true);
    auto& fixed = card.add<TextField>();
    fixed.set_text("Ne se change pas");
    fixed.set_editable(false);
    auto& area = card.add<TextArea>("Ton message");
    area.set_text(LONG_ENGLISH);
    // Focus and selection wait until the area has entered the tree, which it hasn't while the page
    // is being built. Positions 5 to 24 enclose "a pawn has gone all".
    area.entered.connect([&area] {
        area.grab_focus();
        area.select(5, 24);
    });
}

void Gallery::_add_texts()
{
    auto& card = _card("Textes");
    for (const char* text : {LONG_FRENCH, LONG_ENGLISH})
        card.add<Label>(text).set_wrap(true);
    auto& two = card.add<Label>(LONG_FRENCH);
    two.set_wrap(true);
    two.set_most_lines(2);
    card.add<Label>(LONG_FRENCH).set_cut(true);
    for (const auto align : {HorizontalAlign::CENTER, HorizontalAlign::RIGHT})
        card.add<Label>("Au milieu ou à droite").set_text_align(align);
    auto& title = card.add<Label>("LUDO !");
    title.override_theme("text", Font{.bold = true});
    // The font and the colour are overridden under the same name, so only the type of the value
    // tells the two apart.
    title.override_theme("text", GOLD);
    title.override_theme("text_size", 56.0f);
    title.override_theme("outline", Color::hex("#5b3210"));
    title.override_theme("outline_size", 11.0f);
    title.set_text_align(HorizontalAlign::CENTER);
    auto& log = card.add<RichText>();
    log.append({"Rouge ", RED, true});
    log.append("capture ");
    log.append({"Bleu ", BLUE, true});
    // The brackets are there to check that they show as typed, and don't turn the text bold.
    log.append("sur la case 23 et rejoue : [b]ceci n’est pas une balise[/b].");
    // Tabular digits all have the same width, so a clock or a score doesn't shift sideways as it
    // changes.
    auto& digits = card.add<Label>("12:07  1 111 111");
    digits.override_theme("text", Font{.tabular_digits = true});
}

void Gallery::_add_names()
{
    auto& card = _card("Noms du monde");
    for (const char* name : {"Éléonore 🎲", "محمد الأمين", "王小明 (小明)", "Ναυσικά", "Алёна ❤️", "हरप्रीत",
             "👨‍👩‍👧‍👦 🇫🇷 🇸🇳 👍🏿", "ยุพิน"}) {
        auto& row = card.add<Row>();
        auto& label = row.add<Label>(name);
        // A name is not a text of the interface, so it must not be looked up in the translations.
        label.set_translated(false);
        // The name takes the spare width, which keeps the number at the far end of the row for any
        // script or length.
        label.set_horizontal(Align::FILL, 1);
        row.add<Label>("128");
    }
}

static StyleBox _framed(Color fill, Color line, float width, float radius)
{
    StyleBox box = StyleBox::flat(fill, radius);
    box.border = Sides::all(width);
    box.border_color = line;
    return box;
}

static std::vector<StyleBox> _boxes()
{
    std::vector<StyleBox> boxes;
    boxes.push_back(StyleBox::flat(BLUE));
    boxes.push_back(_framed(GOLD, RED, 3, 12));
    boxes.push_back(_framed(GREEN, Color::hex("#1d5c34"), 1, 999));
    StyleBox leaf = StyleBox::flat(GREEN);
    leaf.radii = {30, 4, 30, 4};
    boxes.push_back(leaf);
    StyleBox accent = StyleBox::flat(Color::hex("#f4f7f9"), 4);
    accent.border = {5, 0, 0, 0};
    accent.border_color = BLUE;
    boxes.push_back(accent);
    StyleBox gradient = _framed(BLUE.lightened(0.35f), BLUE.darkened(0.3f), 2, 14);
    gradient.has_gradient = true;
    gradient.fill_below = BLUE;
    boxes.push_back(gradient);
    StyleBox soft = StyleBox::flat({1, 1, 1, 1}, 12);
    soft.shadow_size = 18;
    soft.shadow_offset = {0, 8};
    soft.shadow_color = {0, 0, 0, 0.35f};
    boxes.push_back(soft);
    StyleBox hard = StyleBox::flat(GOLD, 12);
    hard.shadow_offset = {0, 6};
    hard.shadow_color = GOLD.darkened(0.45f);
    boxes.push_back(hard);
    // With a transparent fill and a shadow that isn't moved, the shadow alone gives an even glow
    // around the box.
    StyleBox glow = StyleBox::flat({0, 0, 0, 0}, 16);
    glow.shadow_size = 14;
    glow.shadow_color = BLUE.with_alpha(0.8f);
    boxes.push_back(glow);
    StyleBox ring = _framed({0, 0, 0, 0}, RED, 3, 15);
    // The ring is drawn 5 beyond its panel on each side. The gap of 24 between the panels leaves
    // room for that.
    ring.expand = Sides::all(5);
    boxes.push_back(ring);
    StyleBox painted;
    painted.paint = [](Canvas& canvas, const Rect& rect) {
        // All sizes follow the height, so the face stays round when its panel is stretched
        // sideways. At a height of 60, the disc has a radius of 27.
        canvas.disc(rect.center(), rect.size.y * 0.45f, GOLD);
        canvas.ring(rect.center(), rect.size.y * 0.45f, 3, RED);
        canvas.arc(rect.center(), rect.size.y * 0.3f, 0.4f, 2.74f, 3, RED);
    };
    boxes.push_back(painted);
    return boxes;
}

void Gallery::_add_boxes()
{
    auto& grid = _card("Surfaces").add<Grid>(3, Vec2(24));
    // The loop keeps the returned vector alive until it ends, so each box can be moved out of it
    // instead of being copied.
    for (StyleBox& box : _boxes()) {
        auto& panel = grid.add<Panel>();
        panel.override_theme("panel", std::move(box));
        panel.set_minimum_size({60, 60});
        panel.set_horizontal(Align::FILL, 1);
    }
}

/// Returns a small picture with a border, to see where it is cropped.
static std::shared_ptr<Texture> _flag()
{
    Image image(60, 40);
    for (int y = 0; y < image.height; y++)
        for (int x = 0; x < image.width; x++) {
            const bool is_edge = x < 3 || y < 3 || x >= 57 || y >= 37;
            // Inside the edge, squares of 10 pixels alternate. Pixel (25, 12) gives 2 + 1 = 3,
            // which is odd, so it is blue; pixel (5, 5) gives 0, so it is white.
            const Color color = is_edge ? GOLD : (x / 10 + y / 10) % 2 ? BLUE : Color{1, 1, 1, 1};
            std::uint8_t* pixel = image.at(x, y);
            for (const float part : {color.r, color.g, color.b, 1.0f})
                *pixel++ = std::uint8_t(part * 255);
        }
    return std::make_shared<Texture>(image);
}

void Gallery::_add_pictures()
{
    auto& row = _card("Images").add<Row>(16);
    for (const auto mode : {Picture::FIT, Picture::COVER, Picture::STRETCH}) {
        auto& picture = row.add<Picture>(_flag(), mode);
        // These proportions differ from those of the picture, which is 60 by 40, so that the three
        // modes give different results.
        picture.set_minimum_size({80, 90});
        picture.set_horizontal(Align::FILL, 1);
    }
}

void Gallery::_add_looks()
{
    auto& card = _card("Apparences");
    // A plain control doesn't arrange its children, so they keep the positions set below. In
    // return, its height has to be set by hand.
    auto& room = card.add<Control>();
    room.set_minimum_size({0, 124});
    auto& turned = room.add<Button>("Tourné");
    turned.set_position({10, 24});
    turned.set_rotation(-0.35f);
    auto& large = room.add<Button>("Agrandi");
    large.set_position({170, 10});
    large.set_scale(1.3f);
    auto& faded = room.add<Button>("Fané");
    faded.set_position({20, 78});
    faded.set_opacity(0.4f);
    auto& bright = room.add<Button>("Éclatant");
    bright.set_position({160, 78});
    // Factors above 1 brighten red and green, while 0.7 dims blue, which shifts the button towards
    // yellow.
    bright.set_tint({1.3f, 1.2f, 0.7f, 1});

    auto& view = card.add<InterfaceView>();
    view.set_minimum_size({0, 110});
    // The inner page is laid out for 640 by 240, whatever space the view itself gets on the card.
    view.set_content_size(Vec2(640, 240));
    auto& inner = view.content().add<PanelBox>();
    // The offsets count from each edge, so the right and bottom ones are negative to go inwards:
    // the panel spans (20, 20) to (620, 220).
    inner.place(anchors::FULL, {20, 20, -20, -20});
    auto& column = inner.add<Column>();
    column.add<Label>("Une interface dans l’interface, à son échelle");
    column.add<Slider>().set_value(0.3);
    column.add<Button>("Elle se touche aussi");
}

void Gallery::_add_strip()
{
    auto& strip = _card("Défilement").add<ScrollView>(ScrollView::HORIZONTAL);
    auto& chips = strip.add<Row>();
    for (int i = 1; i <= 12; i++) {
        auto& chip = chips.add<Button>(std::to_string(i));
        // Only chips 3, 6, 9 and 12 show a badge; the others get an empty label.
        auto& badge = chip.add<Label>(i % 3 ? "" : "9+");
        badge.set_floating(true);
        badge.place(anchors::TOP_RIGHT, {-10, 0, -10, 0});
        badge.override_theme("text_size", 12.0f);
        badge.override_theme("text", RED);
    }
}

void add_toolkit_gallery()
{
    // Only the functions are stored here. Each call builds a new page.
    scenes::add("scenes/test/gallery", [] { return std::make_unique<Gallery>(true); });
    scenes::add("scenes/test/widgets", [] { return std::make_unique<Gallery>(false); });
}
