#pragma once
#include "engine/base/secrets.h"
#include "server/base/given.h"

/// On which phone somebody plays. Only its print goes any further.
struct DeviceWish {
    std::string device;
    void read(Given& given)
    {
        given.text("device", device, 0, 128);
        device = device.empty() ? "" : secrets::print_of(device);
    }
};

/// Who has played on the same phone. Provided by the room for clubs, which must know; without it nobody has.
class SharedPhones {
public:
    /// He plays there; `device` is its print, and stands for nothing when "".
    virtual void note_device(const std::string& user_id, const std::string& device) = 0;
    virtual bool have_shared(const std::string& one, const std::string& other) const = 0;

protected:
    ~SharedPhones() = default;
};
