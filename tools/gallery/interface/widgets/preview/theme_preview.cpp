/*
 * Builds a scrolling page from the token, look and component sections and measures the shared
 * widgets against a table of target sizes. The constructor creates a pair of waiting cells for
 * each table entry, and the measurement, started when the page is ready, fills them by the same
 * index. Orientation is simulated by overwriting the shared display metrics and announcing a
 * change, which reaches whatever listens to them. The former size is therefore put back after
 * measuring, and the real one when the page leaves.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/kit/card.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/notification_badge.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/progress_track.h"
#include "game/interface/widgets/kit/seat_card.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "tools/gallery/interface/widgets/open.h"
#include "tools/gallery/interface/widgets/preview/specimens.h"
#include "tools/gallery/interface/widgets/preview/verdict.h"

namespace {

/// The size that a shared widget should have.
struct Target {
    enum Reading {
        MINIMUM, ///< the minimum height
        WIDTH, ///< the minimum width
        BAR, ///< the height of a bar that is anchored to the top
        LAID_OUT, ///< the height after the layout
    };

    const char* name;
    int portrait, landscape; ///< in dp
    Reading reading;
    const char* note;
    // A plain function pointer lets the table be a compile-time constant. Each call makes a new
    // widget, so both orientations start from a fresh one.
    std::unique_ptr<Control> (*make)();

    // The minimum sizes come from the widget itself, but the laid-out height means something only
    // after a layout has run. The bottom offset of a bar equals its height because the bar starts
    // at the top edge.
    float read(const Control& widget) const
    {
        switch (reading) {
        case WIDTH:
            return widget.minimum_size().x;
        case BAR:
            return widget.offsets().bottom;
        case LAID_OUT:
            return widget.size().y;
        default:
            return widget.minimum_size().y;
        }
    }
};

}

// Gives the widget types one common signature for the table. It suits only types that can be made
// without arguments.
template <class T> static std::unique_ptr<Control> _make()
{
    return std::make_unique<T>();
}
static std::unique_ptr<Control> _make_badge()
{
    auto badge = std::make_unique<NotificationBadge>();
    // The target is the diameter with one digit, so the badge needs a count before it is measured.
    badge->set_count(1);
    return badge;
}

// The two numbers are the portrait and the landscape target. A card, for example, must be 158 wide
// in portrait and 180 in landscape.
static constexpr Target COMPONENT_TARGETS[] = {
    {"TopBar", 72, 64, Target::BAR, "hauteur, hors encoche (§17.1/§18.1)", _make<TopBar>},
    {"SegmentedTabs", 48, 48, Target::MINIMUM, "cible tactile ; la pilule est dessinée à 44", _make<SegmentedTabs>},
    {"ListRow", 56, 48, Target::MINIMUM, "hauteur de ligne (§20.3/§18.2)", _make<ListRow>},
    {"Card", 158, 180, Target::WIDTH, "largeur de colonne : 2 en portrait, 4 en paysage", _make<Card>},
    {"ProgressTrack", 8, 8, Target::MINIMUM, "hauteur, donnée par les marges du StyleBox", _make<ProgressTrack>},
    {"Avatar", 40, 40, Target::MINIMUM, "taille par défaut ; 24/32/40/60 au choix", _make<Avatar>},
    {"Badge", 18, 18, Target::LAID_OUT, "diamètre à un chiffre ; 20 à deux", _make_badge},
    {"SeatCard", 56, 48, Target::MINIMUM, "hauteur plancher ; la difficulté l'allonge (§20.3/§18.2)", _make<SeatCard>},
    {"GlyphBox", 24, 24, Target::MINIMUM, "la boîte de 24 dp du §15.7 — J2 y posera la texture", _make<GlyphBox>},
};

namespace {

/// The design system on one page, for developers who build screens. It shows everything that the theme names, with its
/// purpose, and the shared widgets. It also checks that each widget has the right size in portrait and landscape.
class ThemePreview : public Control {
public:
    static constexpr Vec2 PORTRAIT{360, 800}, LANDSCAPE{800, 360};

    ThemePreview();
    /// Lets the widgets lay themselves out for a screen of that size, until the window's size changes.
    static void simulate(Vec2 viewport);

protected:
    void ready() override;
    /// Restores the size of the window.
    void leave() override;

private:
    void _add_switch(Column& page);
    void _add_measures(Column& page);
    Task<> _measure();

    SegmentedTabs* _orientation = nullptr;
    /// The measured sizes of each component, in portrait and in landscape.
    std::vector<std::array<Label*, 2>> _cells;
};

}

ThemePreview::ThemePreview()
{
    place(anchors::FULL);
    add<Panel>("Surface0").place(anchors::FULL);
    auto& scroll = add_part<ScrollView>(*this, "Scroll");
    scroll.place(anchors::FULL);
    auto& margin = add_part<Margin>(scroll, "Margin", ScreenFrame::SCREEN_MARGIN);
    // The sections go into a column inside the narrow container, so the limit of 1000 applies to
    // all of them at once.
    auto& page = add_part<Column>(margin.add<Narrow>(1000.f), "Sections", Tokens::number("space_8"));

    auto& back = add_part<Button>(page, "BackButton", "Retour", "CtaSecondary");
    back.set_horizontal(Align::START);
    back.pressed.connect(this, [] { service<NavStack>().back(); });

    add_text(page, "TOKENS — le système du §15", "DisplayL").set_wrap(true);
    add_text(page, "Tout ce qui suit est lu dans le thème partagé ; les variations plus anciennes coexistent avec lui.",
        "BodyS", "text_secondary")
        .set_wrap(true);
    add_tokens(page);
    add_looks(page);
    add_text(page, "COMPOSANTS — les 9 scènes de J4", "DisplayL").set_wrap(true);
    _add_switch(page);
    _add_measures(page);
    add_components(page);
    // This comes last, when the buttons of all sections are already in the tree.
    ButtonJuice::attach(*this);
}

void ThemePreview::_add_switch(Column& page)
{
    auto& section = page.add<Column>(Tokens::number("space_2"));
    _orientation = &section.add<SegmentedTabs>(std::vector<std::string>{"Portrait 360 x 800", "Paysage 800 x 360"});
    // The handler needs no capture, since both the function and the two sizes are static.
    _orientation->tab_selected.connect(this, [](int tab) { simulate(tab == 0 ? PORTRAIT : LANDSCAPE); });
    add_text(section,
        "Les neuf scènes s'instancient sans thème à elles. Ce choix simule l'écran de référence et rejoue la mise en "
        "page ; redimensionner la fenêtre reprend la main.",
        "Caption", "text_muted")
        .set_wrap(true);
}

void ThemePreview::_add_measures(Column& page)
{
    auto& section = add_section(page, "Mesures — les deux orientations, à la même seconde");
    // The sizes stand below the name, so that a line fits on a phone.
    const auto add = [&section](std::string name, std::string note, std::string portrait, std::string landscape) {
        auto& entry = section.add<Column>(0);
        auto& legend = entry.add<Flow>(Vec2(Tokens::number("space_2"), 0));
        add_text(legend, std::move(name), "BodyM");
        auto& purpose = add_text(legend, std::move(note), "Caption", "text_muted");
        purpose.set_wrap(true);
        purpose.set_vertical(Align::CENTER);
        auto& cells = entry.add<Row>(Tokens::number("space_3"));
        // The pointers let the measurement rewrite these labels later. Index 0 is portrait and 1
        // is landscape.
        std::array<Label*, 2> labels{};
        for (int i = 0; i < 2; i++) {
            labels[std::size_t(i)] = &add_text(cells, i ? landscape : portrait, "Caption", "text_secondary");
            // Equal shares make the second value start at the same place in each entry, so the
            // values line up under the heading.
            labels[std::size_t(i)]->set_horizontal(Align::FILL, 1);
        }
        return labels;
    };
    // The heading's labels are not stored. Otherwise each index into the cells would be off by one
    // from the table.
    add("composant", "ce qu'on mesure", "portrait 360 x 800", "paysage 800 x 360");
    for (const Target& target : COMPONENT_TARGETS)
        _cells.push_back(add(target.name, target.note, "mesure…", "mesure…"));
}

void ThemePreview::ready()
{
    // The switch starts on the orientation that the screen has now, before the measurement changes
    // the metrics.
    _orientation->set_selected(Responsive::is_landscape() ? 1 : 0);
    // Nothing waits for the result: this method returns while the measurement is suspended, and
    // the cells show their waiting text until then.
    _measure();
}

void ThemePreview::leave()
{
    // Simulated values outlive the page because the metrics are shared, so they are read anew
    // here.
    if (auto* metrics = find_service<DisplayMetrics>())
        metrics->refresh();
}

void ThemePreview::simulate(Vec2 viewport)
{
    auto* metrics = find_service<DisplayMetrics>();
    if (!metrics)
        return;
    // The window itself keeps its size. The size and both classes are set before the signal, so
    // that listeners already find the new values, for example the classes for 360 and 800. Without
    // the service nothing happens.
    metrics->viewport_size = viewport;
    metrics->width_class = DisplayMetrics::classify_width(viewport.x);
    metrics->height_class = DisplayMetrics::classify_height(viewport.y);
    metrics->layout_changed.emit(metrics->width_class, metrics->height_class);
}

/// Builds each component for both orientations, invisibly, and measures it after its layout.
Task<> ThemePreview::_measure()
{
    const auto* metrics = find_service<DisplayMetrics>();
    // A zero size marks that there were no metrics to save, and the last step then restores
    // nothing.
    const Vec2 former = metrics ? metrics->viewport_size : Vec2(0);
    for (const bool is_landscape : {false, true}) {
        // The simulation comes before the widgets are made, so that they are built and laid out
        // for this orientation.
        simulate(is_landscape ? LANDSCAPE : PORTRAIT);
        auto& bench = add<Control>();
        // The bench stays in the tree at full size and is merely transparent, so its children take
        // part in the layout.
        bench.set_opacity(0);
        bench.set_size(is_landscape ? LANDSCAPE : PORTRAIT);
        std::vector<Control*> widgets;
        for (const Target& target : COMPONENT_TARGETS)
            widgets.push_back(&static_cast<Control&>(bench.add_child(target.make())));
        // The layout runs with the frames, not at once. Reading earlier would give sizes from
        // before it.
        co_await frames(2);
        for (std::size_t i = 0; i < widgets.size(); i++) {
            const Target& target = COMPONENT_TARGETS[i];
            const float measured = target.read(*widgets[i]);
            const Verdict verdict = Verdict::of(measured, is_landscape ? target.landscape : target.portrait);
            // The flag serves as the index, false for 0 and true for 1. Row i belongs to table
            // entry i because the cells were created in the table's order.
            Label& cell = *_cells[i][is_landscape];
            cell.set_text(fmt::format("{:.0f} dp · {}", measured, verdict.text));
            cell.override_theme("text", Tokens::color(verdict.token()));
        }
        // The widget pointers are borrowed from the bench, so it is released only after the last
        // reading.
        bench.queue_free();
    }
    if (former.x > 0)
        simulate(former);
}

void add_theme_preview()
{
    scenes::add<ThemePreview>("scenes/ui/theme_preview");
}
