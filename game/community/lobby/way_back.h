#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"

class ConfirmModal;

/// A service that brings players back after their game has been closed: to their seat in a match, which the back end
/// keeps for a while, or to the private room in which they were waiting. Phones close the game while the player sends
/// the room's code to a friend, for example. If the back end stops during a match that was played in a private room,
/// the room is open again, and players return to it.
class WayBack : public Node {
public:
    static constexpr char SAVE_PATH[] = "room.json";

    /// Call when the player enters a room.
    static void note(const std::string& match_id);
    static void forget();

private:
    void ready() override;
    void _note_seat();
    Task<> _return(std::string notice = "");
    Task<Json> _sit_down(Json saved);
    Task<> _return_to_seat(Json saved);
    Task<> _return_to_room();

    ConfirmModal* _question = nullptr;
};
