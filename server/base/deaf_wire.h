#pragma once
#include "server/base/lines.h"

/// A connection whose client ignores everything, for players that tools simulate.
struct DeafWire final : Wire {
    void send(SharedText) override { }
    void close(std::string) override { }
    void set_patience(double) override { }
};
