/*
 * Imitates a conversation with six pale blocks, packed at the bottom. The constructor builds them
 * and leaves the skeleton hidden; showing or hiding it then starts or ends the pulse through
 * _breathe().
 */
#include "game/talk/messages/thread_skeleton.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"

static void _add_block(Column& column, float share, float height, bool is_own)
{
    auto& row = column.add<Row>(0);
    // The empty control takes the rest of the width: a share of 0.58 leaves it 0.42. It comes
    // first, which puts the player's own blocks at the right, unless the block is moved before it.
    auto& rest = row.add<Control>();
    auto& block = row.add<Panel>("ChatSkeletonBubble");
    block.set_pointer_mode(PointerMode::IGNORE);
    block.set_minimum_size({0, height});
    block.set_horizontal(Align::FILL, share);
    rest.set_horizontal(Align::FILL, 1 - share);
    if (!is_own)
        row.move_child(block, 0);
}

ThreadSkeleton::ThreadSkeleton() : Column(8)
{
    set_pointer_mode(PointerMode::IGNORE);
    set_packing(Align::END);
    _add_block(*this, 0.58f, 38, false);
    _add_block(*this, 0.36f, 38, false);
    _add_block(*this, 0.5f, 38, true);
    _add_block(*this, 0.66f, 58, false);
    _add_block(*this, 0.3f, 38, true);
    _add_block(*this, 0.54f, 38, true);
    shown_changed.connect(this, &ThreadSkeleton::_breathe);
    hide();
}

void ThreadSkeleton::_breathe()
{
    constexpr float FULL = 0.85f, FAINTEST = 0.4f;
    // The old pulse has to end first, or it would go on changing the opacity that is reset here.
    _breath.kill();
    set_opacity(FULL);
    if (is_shown() && Motion::loops())
        _breath = MotionPresets::breathe(*this, FAINTEST);
}
