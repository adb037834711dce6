/*
 * Gives objects ids on demand and ends their slots and tasks when they are destroyed.
 */
#include "engine/base/object.h"
#include "engine/base/signal.h"
#include "engine/base/task.h"

Object::~Object()
{
    cut_ties();
}

std::uint64_t Object::id() const
{
    static std::uint64_t last = 0;
    if (!_id)
        _id = ++last;
    return _id;
}

void Object::cut_ties()
{
    if (_anchor) {
        // Holders may outlive the object; the null target tells them that it is gone.
        _anchor->target = nullptr;
        _let_go(std::exchange(_anchor, nullptr));
    }
    while (_slots.is_linked())
        static_cast<SlotBase*>(_slots.after)->end();
    while (_tasks.is_linked())
        static_cast<TaskFrame*>(_tasks.after)->drop();
}

Object::Anchor* Object::_hold()
{
    if (!_anchor)
        _anchor = new Anchor{this, 1};
    _anchor->holders++;
    return _anchor;
}

void Object::_let_go(Anchor* anchor)
{
    if (--anchor->holders == 0)
        delete anchor;
}
