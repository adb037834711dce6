#pragma once
#include "game/connections/online/calls/records.h"
#include "game/interface/navigation/list_page.h"

class ConfirmModal;
class Label;
class LongList;

/// The players whom the player has blocked. Pressing one asks whether to unblock them.
class BlockedScreen : public ListPage {
public:
    static constexpr std::string_view SCENE = "scenes/ui/social/blocked_screen";

    BlockedScreen();

private:
    void ready() override;
    Task<> _load();
    void _render();
    Task<> _unblock(std::string user_id, std::string name);
    void _handle_action();

    std::vector<FriendRecord> _players;
    LongList& _rows;
    Label& _status;
    ConfirmModal& _question;
    bool _is_loaded = false;
};
