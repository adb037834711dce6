/*
 * Draws a panel around the dice row and, while it holds no dice, outlines the places where a roll
 * will lie. The measures come from _ghost_block, which combines the number of dice in a roll with
 * the die size of pool_view. Layout and drawing both use it, so the outlines fit the room that is
 * reserved for them.
 */
#include "game/table/hud/dice/dice_tray.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "game/table/hud/dice/dice_pool_view.h"

static constexpr float DIE_WITHOUT_VIEW = 88;

static int _ghost_count()
{
    // Two places are the default; one is shown only if a turn manager exists and its rules use a
    // single die.
    const auto* turns = find_service<TurnManager>();
    return turns && turns->rules().dice_count == DiceCount::ONE ? 1 : DiceTray::GHOST_SLOTS;
}

void DiceTray::ready()
{
    service<GameEvents>().game_started.connect(this, &DiceTray::_changed);
    // pool_view has to be set before the tray is ready, as it is connected only here.
    if (pool_view)
        pool_view->rebuilt.connect(this, &DiceTray::_changed);
}

void DiceTray::_changed()
{
    content_changed();
    queue_redraw();
}

void DiceTray::adopt_row(DiceRow& row)
{
    row.move_to(*this);
    row.set_horizontal(Align::CENTER);
    row.set_vertical(Align::CENTER);
    _changed();
}

bool DiceTray::holds_row() const
{
    return _held_row() != nullptr;
}

DiceRow* DiceTray::_held_row() const
{
    // Only direct children count, which is what adopt_row makes of the row.
    for (Node* child : own_children())
        if (auto* row = dynamic_cast<DiceRow*>(child))
            return row;
    return nullptr;
}

bool DiceTray::_has_dice() const
{
    const DiceRow* row = _held_row();
    return row && row->child_count() > 0;
}

void DiceTray::_set_ghosts(Color color, float opacity)
{
    _ghost_color = color.with_alpha(opacity);
    queue_redraw();
}

// ---------------------------------------------------------------------------------------------------------------------

Vec2 DiceTray::_ghost_block() const
{
    const int count = _ghost_count();
    const float die = pool_view ? pool_view->die_size_for(count) : DIE_WITHOUT_VIEW;
    // For two dice without a view: 2 * 88 + 6 = 182 wide and 88 high.
    return {float(count) * die + float(count - 1) * DiceRow::GAP, die};
}

Vec2 DiceTray::rest_size() const
{
    return _ghost_block() + theme_box("panel").margin.total();
}

float DiceTray::content_width() const
{
    // Room for a whole roll is the minimum, so the tray doesn't collapse when its dice are gone.
    return std::max(PanelBox::content_width(), rest_size().x);
}

float DiceTray::content_height(float width) const
{
    return std::max(PanelBox::content_height(width), rest_size().y);
}

void DiceTray::draw(Canvas& canvas)
{
    PanelBox::draw(canvas);
    if (_has_dice())
        return;
    const Vec2 block = _ghost_block();
    // The block is a single line of dice, so its height is the size of a die.
    const float die = block.y;
    const Vec2 from = (size() - block) * 0.5f;
    for (int i = 0; i < _ghost_count(); i++) {
        const Rect slot{from + Vec2(float(i) * (die + DiceRow::GAP), 0), Vec2(die)};
        canvas.rounded_outline(slot.grown(-die * 0.1f), std::floor(die * 0.2f), 2, _ghost_color);
    }
}
