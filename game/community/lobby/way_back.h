#pragma once
#include "engine/scene/node.h"

/// Brings a player back into the private room in which he waited when his game was ended, as phones do while he sends
/// the room's code to a friend; also when the back end has ended in the middle of a match that was played there: then
/// the room is open again. When there is no way back, nothing is said. A service.
class WayBack : public Node {
public:
    static constexpr char SAVE_PATH[] = "room.json";

    /// He waits there; `code` may be unknown.
    static void note(const std::string& match_id, const std::string& code);
    static void forget();

private:
    void ready() override;
    Task<> _return(std::string notice = "");
    Task<> _meet_again();
};
