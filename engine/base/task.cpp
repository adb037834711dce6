/*
 * Ends coroutine frames and tells their watches. `drop` destroys the frame first and then notifies
 * the watches, which find `_frame` null; `finish` notifies them while the frame still holds its
 * result, and the last watch to leave frees it.
 */
#include "engine/base/task.h"
#include "engine/base/log.h"

TaskFrame::~TaskFrame()
{
    _living--;
    if (!_fault || _is_fault_taken)
        return;
    try {
        std::rethrow_exception(_fault);
    } catch (const std::exception& fault) {
        log_error("Task: unhandled exception: {}", fault.what());
    }
}

void TaskFrame::throw_fault()
{
    if (!_fault)
        return;
    _is_fault_taken = true;
    std::rethrow_exception(_fault);
}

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
    // A coroutine can be destroyed only while it is suspended, so a running one is just marked,
    // and `pause` drops it at its next wait.
    if (_running) {
        _dropped = true;
        return;
    }
    // Clear the pointers of all watches before notifying any of them: what one of them does may destroy another.
    Link watches;
    while (_watches.is_linked()) {
        auto* watch = static_cast<TaskWatch*>(_watches.after);
        watch->_frame = nullptr;
        watch->join(watches);
    }
    _self.destroy();
    while (watches.is_linked()) {
        auto* watch = static_cast<TaskWatch*>(watches.after);
        watch->unlink();
        watch->task_over();
    }
}

void TaskFrame::finish()
{
    unlink();
    _running = false;
    _done = true;
    Link due;
    while (_watches.is_linked())
        _watches.after->join(due);
    // Stays in `_watches` during the loop, so a watch that leaves in `task_over` can't free the
    // frame early.
    const TaskWatch keeps_result(this);
    while (due.is_linked()) {
        auto* watch = static_cast<TaskWatch*>(due.after);
        watch->join(_watches);
        watch->task_over();
    }
}

void TaskWatch::_leave()
{
    unlink();
    TaskFrame* frame = std::exchange(_frame, nullptr);
    if (frame && frame->_done && !frame->_watches.is_linked())
        frame->_self.destroy();
}
