#pragma once
#include "engine/base/task.h"

// What other rooms bring to the player's own page.

/// Choosing the picture that others see. Provided by the room for pictures; without it players have none.
class PictureChoice {
public:
    enum Change { NONE, SAVED, REMOVED };
    /// Asks in a dialog over the current screen.
    virtual Task<Change> choose_picture() = 0;

protected:
    ~PictureChoice() = default;
};

/// The groups of friends to which the player belongs. Provided by the room for them; without it there are none.
class OwnGroups {
public:
    virtual int count() const = 0;

protected:
    ~OwnGroups() = default;
};
