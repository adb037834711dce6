#pragma once
#include "engine/scene/node.h"

/// Knows whether the game is looking for its lost connection, also for whoever comes later than that news.
class LineWatch : public Node {
public:
    static constexpr const char* TEXT = "Connexion perdue — reconnexion…";
    static bool is_waiting();

private:
    void ready() override;

    bool _is_waiting = false;
};
