#pragma once
#include "engine/base/signal.h"
#include <string>

/// What players are told about their voice chat during a match. Provided by the room for it; without it nothing is.
class VoiceNotices {
public:
    Signal<std::string, int> notice_raised; ///< text in French; 0: to know, 1: good news, 2: a warning, 3: a failure

protected:
    virtual ~VoiceNotices() = default;
};
