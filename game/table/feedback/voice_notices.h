#pragma once
#include "engine/base/signal.h"
#include <string>

/// Notices about the voice chat during a match. Implemented by the voice module; without it, there are none.
class VoiceNotices {
public:
    Signal<std::string, int> notice_raised; ///< text in French; 0: information, 1: success, 2: warning, 3: error

protected:
    virtual ~VoiceNotices() = default;
};
