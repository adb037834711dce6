/*
 * Registers staged matches in which reactions or stickers play without end, and a sheet with the
 * icons of all stickers, throwables and animated emotes. Each match gets a ShownReactions node as
 * its child, which skips the intro, waits and then sends events through GameEvents as if the seats
 * had played them. The ID given to _add() travels to that node and decides which kind of event it
 * sends.
 */
#include "tools/gallery/talk/reactions/open.h"
#include "engine/scene/scenes.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/ludo/match/game_events.h"
#include "game/shared/goods/looks.h"
#include "game/table/board/intro/match_intro_director.h"
#include "tools/gallery/table/board/stage.h"

using enum PawnState;

namespace {

/// Plays a reaction or stickers with each seat in turn.
class ShownReactions : public Node {
public:
    explicit ShownReactions(std::string id) : _id(std::move(id)) { }

private:
    void ready() override { _play(); }
    Task<> _play();

    const std::string _id; ///< "" for none; "sticker" for all stickers
};

}

Task<> ShownReactions::_play()
{
    auto& events = service<GameEvents>();
    co_await frames(2);
    // The cast isn't checked, so this node may only be added directly to a MatchScene, as _add()
    // does.
    static_cast<MatchScene&>(*parent()).intro().skip();
    co_await seconds(2.5); // waits until the match has announced whose turn it is
    const auto& stickers = StickerCatalog::shared().all();
    // With an empty ID the loop doesn't run and the match just stays open. Otherwise it has no end
    // of its own.
    for (int i = 0; !_id.empty(); i++) {
        // Seats take turns as 0, 1, 2, 3 and then 0 again. A throw goes to the next seat in the
        // first round and one seat further in the second: seat 0 aims at seat 1 when i is 0, and
        // at seat 2 when i is 4.
        const int seat = i % 4;
        if (_id == "sticker")
            events.net_provocation_played.emit(seat, stickers[std::size_t(i) % stickers.size()].id);
        else
            events.net_reaction_played.emit(seat, _id, "throwable", (seat + 1 + i / 4) % 4);
        co_await seconds(_id == "sticker" ? 0.4 : 3);
    }
}

static void _add(const std::string& name, const std::string& id)
{
    // Each call registers two scenes: "reactions" gives "scenes/test/reactions" and
    // "scenes/test/reactions_top".
    for (const bool is_from_above : {false, true})
        scenes::add(fmt::format("scenes/test/{}{}", name, is_from_above ? "_top" : ""), [id, is_from_above] {
            auto match = staged_match({{0, -1, RING, 2}, {5, -1, RING, 20}, {14, -1, RING, 22}}, is_from_above);
            match->add<ShownReactions>(id);
            return match;
        });
}

/// Shows all reactions and stickers as large as on the wheel.
static std::unique_ptr<Control> _sheet()
{
    constexpr float SIDE = 48;
    auto page = std::make_unique<Control>();
    page->place(anchors::FULL);
    page->add<Panel>("Surface0").place(anchors::FULL);
    auto& grid = page->add<CardGrid>(SIDE, 12.f);
    grid.place(anchors::FULL, {16, 16, -16, -16});
    // Takes any list whose items can be read as Good, so that the same loop serves all three
    // catalogs.
    const auto show = [&](const auto& goods) {
        for (const Good& good : goods)
            grid.add<GlyphBox>("", SIDE).set_icon(IconCatalog::get_icon(good.id));
    };
    show(StickerCatalog::shared().all());
    show(ThrowableCatalog::shared().all());
    show(AnimatedEmoteCatalog::shared().all());
    return page;
}

void open_gallery_reactions(Tree&)
{
    for (const std::string throwable : {"tomato", "water", "kiss", "crown"})
        _add("throw_" + throwable, "throw_" + throwable);
    _add("stickers_shown", "sticker");
    _add("reactions", "");
    scenes::add("scenes/looks/stickers", _sheet);
}
