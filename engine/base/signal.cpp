/*
 * Ends connections in two steps: `end` marks a slot and unlinks it from its receiver, and `tidy`
 * removes and releases it once no emission is running. Emissions can therefore go through the
 * slots by index while handlers disconnect.
 */
#include "engine/base/signal.h"

void SlotBase::end()
{
    if (!_live)
        return;
    _live = false;
    unlink();
    _core->has_ended_slots = true;
    if (_core->emissions == 0 && !_core->is_gone)
        _core->tidy();
}

void SlotBase::_listen_for(const Object* receiver)
{
    _receiver = receiver;
    if (receiver)
        join(const_cast<Object*>(receiver)->_slots);
}

void SignalCore::close()
{
    is_gone = true;
    emissions++;
    for (std::size_t i = 0; i < slots.size(); i++)
        if (SlotBase* slot = slots[i]; slot->_live) {
            slot->end();
            slot->signal_gone();
        }
    if (--emissions == 0)
        tidy();
}

void SignalCore::tidy()
{
    // Releasing a slot may destroy its handler, which may end further connections; these are
    // collected in another round.
    while (has_ended_slots) {
        has_ended_slots = false;
        std::vector<SlotBase*> ended;
        std::erase_if(slots, [&](SlotBase* slot) {
            if (!slot->_live)
                ended.push_back(slot);
            return !slot->_live;
        });
        // Keeps `end` from starting a nested `tidy` meanwhile.
        emissions++;
        for (SlotBase* slot : ended)
            slot->_release();
        emissions--;
    }
    if (is_gone)
        delete this;
}
