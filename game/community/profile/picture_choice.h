#pragma once
#include "engine/base/task.h"

/// Choosing the picture that others see. Provided by the room for pictures; without it players have none.
class PictureChoice {
public:
    enum Change { NONE, SAVED, REMOVED };
    /// Asks in a dialog over the current screen.
    virtual Task<Change> choose_picture() = 0;

protected:
    ~PictureChoice() = default;
};
