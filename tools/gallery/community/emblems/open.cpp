/*
 * Lays out club emblems in a scrolling sheet, so that shapes, symbols and colours can be compared.
 * Two lists are built once and shown in two sizes each, which makes four scenes.
 */
#include "tools/gallery/community/emblems/open.h"
#include "engine/scene/scenes.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/community/clubs/club_emblem_view.h"

static std::unique_ptr<Node> _sheet(const std::vector<ClubEmblem>& emblems, float side)
{
    auto sheet = std::make_unique<Control>();
    sheet->place(anchors::FULL);
    sheet->add<Panel>("Surface0").place(anchors::FULL);
    auto& scroll = sheet->add<ScrollView>();
    scroll.place(anchors::FULL);
    auto& flow = scroll.add<Margin>(8.f).add<Flow>(Vec2(4));
    for (const ClubEmblem& emblem : emblems)
        flow.add<ClubEmblemView>(side, emblem);
    return sheet;
}

void open_gallery_emblems(Tree&)
{
    std::vector<ClubEmblem> symbols, colors;
    // The colours only add variety here; they are derived from the shape and the symbol, and the
    // remainder keeps them in range.
    for (int shape = 0; shape < ClubEmblem::SHAPE_COUNT; shape++)
        for (int symbol = 0; symbol < ClubEmblem::SYMBOL_COUNT; symbol++)
            symbols.push_back({shape, symbol, (shape + symbol) % ClubEmblem::COLOR_COUNT,
                (shape + symbol * 5 + 6) % ClubEmblem::COLOR_COUNT});
    // Goes through all pairs of colours, including a colour on itself.
    for (int c1 = 0; c1 < ClubEmblem::COLOR_COUNT; c1++)
        for (int c2 = 0; c2 < ClubEmblem::COLOR_COUNT; c2++)
            colors.push_back({(c1 + c2) % ClubEmblem::SHAPE_COUNT, (c1 * 7 + c2) % ClubEmblem::SYMBOL_COUNT, c1, c2});
    for (const auto& [name, side] : {std::pair("", 24.f), {"_large", 88.f}}) {
        // Copies the list and the size, because the locals are gone when the scene is opened.
        scenes::add(fmt::format("scenes/clubs/symbols{}", name), [=] { return _sheet(symbols, side); });
        scenes::add(fmt::format("scenes/clubs/colors{}", name), [=] { return _sheet(colors, side); });
    }
}
