#pragma once
#include <string>

/// Who may say nothing to others for now, because of what he has said or done. Provided by whoever looks into reports;
/// until then everybody may.
class Silences {
public:
    enum Silence { NONE, MUTED, SUSPENDED };
    virtual Silence silence_of(const std::string& user_id) const = 0;

protected:
    ~Silences() = default;
};
