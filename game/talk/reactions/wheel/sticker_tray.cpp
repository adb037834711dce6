/*
 * Fills a scrolling grid with stickers and reports a tap on an owned one through sticker_chosen,
 * while a tap on one not yet owned shows in the hint line how to get it. open() rebuilds the
 * cells, works out a place within the bounds and then shows the tray. A change of the equipped
 * stickers rebuilds the cells too, as long as the tray is open.
 */
#include "game/talk/reactions/wheel/sticker_tray.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/talk/reactions/sticker_manager.h"
#include "game/talk/reactions/wheel/reaction_cell.h"

StickerTray::StickerTray()
    : PanelBox("Surface2"),
      _column(add<Margin>(Sides{10, 4, 4, 10}).add<Column>(4)),
      _hint(add_part<Label>(_column, "TrayHint", "", "Caption")),
      _scroll(_column.add<ScrollView>()),
      _grid(_scroll.add<Grid>(COLUMNS, Vec2(GAP)))
{
    set_name("StickerTray");
    set_pointer_mode(PointerMode::STOP);
    join_group(NavStack::SHEET_GROUP);
    hide();
    auto& head = _column.add<Row>(0);
    // The hint and the scroll view were already added by the member initializers, so the header
    // has to be moved in front of them.
    head.move_to(_column, 0);
    auto& title = head.add<Label>("Stickers", "TitleS");
    title.set_horizontal(Align::FILL, 1);
    title.set_vertical(Align::CENTER);
    auto& close_button = add_part<IconButton>(head, "CloseButton", "close");
    close_button.set_tooltip("Fermer");
    close_button.pressed.connect(this, &StickerTray::close);
    _hint.set_translated(false);
    _hint.set_wrap(true);
    _scroll.set_vertical(Align::FILL, 1);
    _scroll.set_bar(true, true);
}

void StickerTray::ready()
{
    service<StickerManager>().equipped_changed.connect(this, [this] {
        // A closed tray can skip this because open() rebuilds the cells anyway.
        if (is_open())
            _rebuild();
    });
}

void StickerTray::open(const Rect& anchor, const Rect& bounds)
{
    constexpr float MARGIN = 8, HEAD = 96, BAR = 34;
    constexpr float STEP = CELL_SIZE + GAP;
    show_hint("");
    _rebuild();
    // STEP is 62, so the height lies between 158 (one row) and 282 (three rows). Bounds 240 high
    // give 224.
    const float height = std::clamp(bounds.size.y - 2 * MARGIN, STEP + HEAD, MAX_VISIBLE_ROWS * STEP + HEAD);
    const Vec2 size{COLUMNS * STEP + BAR, height};
    const bool is_upright = interface().size().y > interface().size().x;
    const Vec2 wish =
        is_upright ? Vec2(MARGIN, anchor.end().y + GAP) : Vec2(anchor.end().x + MARGIN, anchor.center().y - size.y / 2);
    const Vec2 first = bounds.position + MARGIN;
    // The inner max keeps the upper limit from falling below the lower one when the tray is larger
    // than the bounds; the tray then starts at their top left corner plus the margin.
    const Vec2 corner = glm::clamp(wish, first, glm::max(first, bounds.end() - size - MARGIN));
    place(anchors::TOP_LEFT, {corner.x, corner.y, corner.x + size.x, corner.y + size.y});
    _scroll.set_offset({0, 0});
    show();
}

void StickerTray::show_hint(const std::string& text)
{
    set_optional_text(_hint, text);
}

void StickerTray::_rebuild()
{
    auto& stickers = service<StickerManager>();
    const std::string first = stickers.get_equipped_id(StickerDefinition::Category::PROVOCATION);
    _grid.free_children();
    for (const StickerDefinition* sticker : stickers.get_tray_entries()) {
        const auto reaction = ReactionCatalog::resolve("sticker:" + sticker->id);
        auto& cell = _grid.add<ReactionCell>(*reaction, CELL_SIZE, reaction->is_owned);
        cell.set_marked(sticker->id == first ? ReactionCell::NEAR : ReactionCell::NONE);
        // The reaction is captured by value because the loop variable is gone by the time of the
        // tap.
        cell.pressed.connect(this, [this, reaction] {
            if (reaction->is_owned)
                sticker_chosen.emit(reaction->id);
            else
                show_hint(filled("%s : %s", tr(reaction->label), tr(reaction->unlock_hint)));
        });
    }
}
