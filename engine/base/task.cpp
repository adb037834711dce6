#include "engine/base/task.h"

void TaskFrame::_own(Object& owner)
{
    if (!is_linked())
        join(owner._tasks);
}

bool TaskFrame::pause()
{
    _running = false;
    if (!_dropped)
        return true;
    drop();
    return false;
}

void TaskFrame::drop()
{
    unlink();
    if (_running) {
        _dropped = true;
        return;
    }
    Watchers watchers = *_watchers;
    _watchers = &watchers;
    _self.destroy();
    if (watchers.handle)
        watchers.handle->_frame = nullptr;
    if (watchers.waiter)
        watchers.waiter->task_dropped();
}

std::coroutine_handle<> TaskFrame::finish()
{
    unlink();
    _running = false;
    _done = true;
    if (!_watchers->handle) {
        _self.destroy();
        return std::noop_coroutine();
    }
    if (TaskWaiter* waiter = std::exchange(_watchers->waiter, nullptr))
        return waiter->task_finished();
    return std::noop_coroutine();
}
