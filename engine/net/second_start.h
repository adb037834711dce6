#pragma once
#include "engine/scene/node.h"
#include <filesystem>

/// Handles a second start of the game by the same player: the new process tells the running one what it was started
/// for, then leaves the rest to it. They meet at `place`, a file that only the player can access.
class SecondStart : public Node {
public:
    /// Returns false if no game is running there.
    static bool hand_over(const std::filesystem::path& place, const std::string& words);

    explicit SecondStart(std::filesystem::path place);
    ~SecondStart() override;
    /// What another process was started for, such as a link.
    Signal<std::string> received;

private:
    class Listener;
    void ready() override;

    const std::filesystem::path _place;
    std::unique_ptr<Listener> _listener;
};
