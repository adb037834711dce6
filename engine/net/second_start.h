#pragma once
#include "engine/scene/node.h"
#include <filesystem>

/// Lets a game that is started while it runs already, for the same player, say what it was started for, and leave the
/// rest to the one that runs. They meet at `place`, a file that only the player can reach.
class SecondStart : public Node {
public:
    /// False when no game runs there.
    static bool hand_over(const std::filesystem::path& place, const std::string& words);

    explicit SecondStart(std::filesystem::path place);
    ~SecondStart() override;
    Signal<std::string> heard;

private:
    class Door;
    void ready() override;

    const std::filesystem::path _place;
    std::unique_ptr<Door> _door;
};
