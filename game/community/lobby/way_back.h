#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"

class ConfirmModal;

/// Brings a player back to where his game was ended: to his seat in a match, which the back end keeps for a while, or
/// into the private room in which he waited, as phones do while he sends its code to a friend. Also when the back end
/// has ended in the middle of a match that was played there: then the room is open again. A service.
class WayBack : public Node {
public:
    static constexpr char SAVE_PATH[] = "room.json";

    /// He waits there; `code` may be unknown.
    static void note(const std::string& match_id, const std::string& code);
    static void forget();

private:
    void ready() override;
    void _note_seat();
    Task<> _return(std::string notice = "");
    Task<> _return_to_seat(Json noted);
    Task<> _meet_again();

    ConfirmModal* _question = nullptr;
};
