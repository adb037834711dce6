#pragma once
#include "engine/scene/timer.h"
#include "game/connections/online/session/inside_network.h"

/// Cuts a player's network when a certain message would arrive, and restores it later. The length of the interruption
/// and the kind of failure depend on the number of the message.
class Interruption {
public:
    explicit Interruption(int moment) : _moment(moment) { }

    /// Counts the messages that arrive on this network while `counts` returns true.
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
        constexpr int LENGTHS = std::size(SECONDS), KINDS = 3;
        network.set_cut(true);
        if (_moment / LENGTHS % KINDS == 1)
            network.break_sockets();
        else if (_moment / LENGTHS % KINDS == 2)
            network.silence_sockets();
        _mending.timeout.connect([&network] { network.set_cut(false); });
        _mending.start(SECONDS[_moment % LENGTHS]);
    }

    const int _moment;
    int _messages = 0;
    Timer _mending;
};
