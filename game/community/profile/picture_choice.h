#pragma once
#include "engine/base/task.h"

/// Lets the player choose the picture that others see. Provided by the module for pictures; without it, players have
/// none.
class PictureChoice {
public:
    enum Change { NONE, SAVED, REMOVED };
    /// Opens a dialog over the current screen.
    virtual Task<Change> choose_picture() = 0;

protected:
    ~PictureChoice() = default;
};
