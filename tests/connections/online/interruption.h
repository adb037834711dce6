#pragma once
#include "engine/scene/timer.h"
#include "game/connections/online/session/inside_network.h"

/// Cuts somebody off at the moment when a certain message would arrive, and gives him a network again a while later.
/// From one moment to the next it takes another time, and another way to go wrong.
class Interruption {
public:
    explicit Interruption(int moment) : _moment(moment) { }

    /// Counts what arrives there while `counts` says so.
    void watch(InsideNetwork& network, std::function<bool()> counts)
    {
        network.arriving.connect([this, &network, counts = std::move(counts)] {
            if (counts() && _messages++ == _moment)
                _cut(network);
        });
    }
    int messages() const { return _messages; }

private:
    void _cut(InsideNetwork& network)
    {
        constexpr double SECONDS[] = {0.1, 0.5, 2, 4, 7, 12, 20, 30, 40};
        constexpr int LENGTHS = std::size(SECONDS), WAYS = 3;
        network.set_cut(true);
        if (_moment / LENGTHS % WAYS == 1)
            network.break_sockets();
        else if (_moment / LENGTHS % WAYS == 2)
            network.silence_sockets();
        _mending.timeout.connect([&network] { network.set_cut(false); });
        _mending.start(SECONDS[_moment % LENGTHS]);
    }

    const int _moment;
    int _messages = 0;
    Timer _mending;
};
