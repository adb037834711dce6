#include "engine/scene/timer.h"
#include "engine/scene/tree.h"

void Timer::start(double seconds, bool repeats, Pace pace)
{
    Tree& tree = Tree::current();
    _left = _span = std::max(seconds, 0.001);
    _repeats = repeats;
    _pace = pace;
    _start_frame = tree._frame;
    join(tree._timers);
}

void FramesWait::_start()
{
    Tree& tree = Tree::current();
    // Between frames the layout is out of date. The next frame updates it, so resume in the one after that.
    if (tree._frame < 0)
        _count++;
    join(tree._frame_waits);
}
