/*
 * Declares the page that lists conversations and keeps its own copy of them, to find out which
 * rows an update changes.
 */
#pragma once
#include "game/connections/online/calls/records.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/list_page.h"

class LongList;

/// The player's conversations, the latest first.
class MessagesScreen : public ListPage, public MessagesDoor {
public:
    static constexpr char NOTIF_SUPPRESSION_KEY[] = "MESSAGES";

    MessagesScreen();

private:
    void ready() override;
    void enter() override;
    void leave() override;
    Task<> _boot();
    void _render();
    void _leave_empty();

    // The rows are built from this by index, so update it before _rows.
    std::vector<Conversation> _shown;
    LongList& _rows;
    bool _is_loaded = false;
};
