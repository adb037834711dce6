#pragma once
#include "server/base/back_end.h"

/// Knows which players may say nothing to others for now, because of what they have said or done. Provided by the
/// module that handles reports; without it everybody may.
class Silences {
public:
    enum Silence { NONE, MUTED, SUSPENDED };
    virtual Silence silence_of(const std::string& user_id) const = 0;
    /// Returns "muted" or "suspended", as clients are told, or "" if the player may write.
    static std::string why(const BackEnd& back_end, const std::string& user_id)
    {
        const auto* silences = back_end.find<Silences>();
        const Silence silence = silences ? silences->silence_of(user_id) : NONE;
        return silence == NONE ? "" : silence == MUTED ? "muted" : "suspended";
    }

protected:
    ~Silences() = default;
};
