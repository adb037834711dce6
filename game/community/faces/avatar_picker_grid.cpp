/*
 * Shows the avatars as a grid of toggle buttons of which one can be chosen. ensure_built adds the
 * tiles, and each one then has a worker fetch its picture from the catalog. A tile's place among
 * the children equals its avatar's index, and the methods for finding, selecting and reading the
 * choice all rely on this. Choices by the player and by select reach listeners through the same
 * toggled signal.
 */
#include "game/community/faces/avatar_picker_grid.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/button.h"
#include "game/community/faces/avatar_catalog.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/photo_disc.h"

namespace {

class Face final : public Button {
public:
    explicit Face(int index) : Button("", "AvatarButton"), _index(index)
    {
        set_name(fmt::format("Avatar{:02}", index));
        set_tooltip(tr("Avatar %d", index + 1));
        set_minimum_size(Vec2(AvatarPickerGrid::TILE));
        set_toggle(true);
    }

protected:
    void ready() override { _load(); }
    void draw(Canvas& canvas) override
    {
        constexpr float RING_WIDTH = 3, RING_INSET = 1.5f;
        const Rect place{{}, size()};
        // The picture is missing until the worker has finished; the ring and the focus are drawn
        // even so.
        if (_face)
            draw_photo_disc(canvas, place.grown(-AvatarPickerGrid::PHOTO_INSET), _face, 0, is_disabled() ? 0.5 : 1);
        if (is_on())
            canvas.ring(place.center(), std::min(size().x, size().y) / 2 - RING_INSET, RING_WIDTH,
                Tokens::color("accent_primary"));
        draw_focus(canvas);
    }
    void disabled_change() override { queue_redraw(); }

private:
    Task<> _load()
    {
        // Loading would hold up the interface, so it runs on the worker. The function copies the
        // index and doesn't touch the button from there.
        _face = co_await service<Worker>().run([index = _index] { return AvatarCatalog::thumb_texture(index); });
        queue_redraw();
    }

    const int _index;
    std::shared_ptr<Texture> _face;
};

}

AvatarPickerGrid::AvatarPickerGrid() : Flow(Vec2(GAP)), _group(std::make_shared<ButtonGroup>())
{
    set_packing(Align::CENTER);
}

void AvatarPickerGrid::ensure_built()
{
    // Continues after the tiles that exist, so a second call adds nothing.
    for (int index = tile_count(); index < AvatarCatalog::count(); index++) {
        auto& face = add<Face>(index);
        face.set_group(_group);
        face.toggled.connect(this, [this, index](bool is_on) {
            // Choosing another tile also switches the old one off, which must not count as a
            // selection.
            if (is_on)
                selected.emit(index);
        });
    }
}

Button* AvatarPickerGrid::tile_at(int index) const
{
    // The cast is right only as long as the grid has no children other than tiles.
    return index >= 0 && index < tile_count() ? static_cast<Button*>(&child(index)) : nullptr;
}

int AvatarPickerGrid::tiles_in_first_row() const
{
    int count = 0;
    // Counts the tiles whose top is within 1 unit of the first one's: tops of 0, 0, 0 and 90 give
    // 3. The positions come from the layout, so the result means little before it has run. An
    // empty grid gives 0.
    while (count < tile_count() && std::abs(tile_at(count)->position().y - tile_at(0)->position().y) <= 1)
        count++;
    return count;
}

int AvatarPickerGrid::selected_index() const
{
    const Button* chosen = _group->chosen();
    return chosen ? chosen->index() : -1;
}

void AvatarPickerGrid::select(int index)
{
    // Presses the tile as the player would, so that selected is emitted. An index without a tile
    // does nothing.
    if (Button* face = tile_at(index))
        face->press();
}

void AvatarPickerGrid::clear_selection()
{
    if (Button* chosen = _group->chosen())
        chosen->set_on(false);
}

void AvatarPickerGrid::set_interactive(bool interactive)
{
    // Reaches only tiles that exist, so call it after ensure_built; tiles added later aren't
    // disabled by it.
    for (int index = 0; index < tile_count(); index++)
        tile_at(index)->set_disabled(!interactive);
}
