#pragma once
#include "engine/ui/containers.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/dialogs/modal_base.h"

class ListRow;
class SocialManager;
class Tray;

/// All actions for another player. Create a new one for each use:
///
///     add<PlayerActionsModal>().open(user_id, display_name);
class PlayerActionsModal : public ModalBase {
public:
    PlayerActionsModal();
    /// `offer_message`: false if the conversation with this player is already open.
    void open(const std::string& user_id, const std::string& display_name, bool offer_message = true);
    void close();

    Signal<> blocked; ///< emitted just before the dialog closes

protected:
    void _dismiss() override { close(); }

private:
    using Change = Task<CallResult> (SocialManager::*)(std::string user_id);

    void leave() override;
    ListRow& _add_action(const char* name, const char* text, const char* icon);
    template <class Door> void _open_page();
    void _show_actions();
    void _ask(const char* question, const char* answer, Change change);
    Task<> _confirm();
    Task<> _watch();
    void _report();

    std::string _user_id, _name;
    bool _offers_message = true, _is_joining = false;
    Change _change = nullptr; ///< waits for the player's confirmation

    Tray& _actions;
    ListRow &_profile, &_message, &_play, &_watch_row, &_remove, &_block, &_report_row;
    Column& _confirmation;
    Label& _question;
    Button& _sure;
    Label& _error;
};
