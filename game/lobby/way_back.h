#pragma once
#include "engine/scene/node.h"

/// Brings a player back into the private room in which he waited when his game was ended, as phones do while he sends
/// the room's code to a friend. When the room is gone, nothing is said. A service.
class WayBack : public Node {
public:
    static constexpr char SAVE_PATH[] = "room.json";

    /// He waits there; `code` may be unknown.
    static void note(const std::string& match_id, const std::string& code);
    static void forget();

private:
    void ready() override;
    Task<> _return();
};
