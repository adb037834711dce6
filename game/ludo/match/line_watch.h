#pragma once
#include "engine/scene/node.h"

/// Remembers whether the game is reconnecting, for nodes that were created after `net_line_waiting` was emitted.
class LineWatch : public Node {
public:
    static constexpr const char* TEXT = "Connexion perdue — reconnexion…";
    static bool is_waiting();

private:
    void ready() override;

    bool _is_waiting = false;
};
