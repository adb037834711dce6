#pragma once
#include "engine/base/secrets.h"
#include "server/base/given.h"

/// The device on which a player plays. Only its hash is passed on.
struct DeviceWish {
    std::string device;
    void read(Given& given)
    {
        given.text("device", device, 0, 128);
        device = device.empty() ? "" : secrets::fingerprint(device);
    }
};

/// Knows which players have used the same phone. Provided by the module for clubs, which needs it; without it nobody
/// has.
class SharedPhones {
public:
    /// Notes that the player uses the device with this hash. "" is ignored.
    virtual void note_device(const std::string& user_id, const std::string& device) = 0;
    virtual bool have_shared(const std::string& one, const std::string& other) const = 0;

protected:
    ~SharedPhones() = default;
};
