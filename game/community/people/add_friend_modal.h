#pragma once
#include "engine/base/flow.h"
#include "game/interface/widgets/dialogs/modal_base.h"

class FriendRow;
class TextField;
class Tray;
struct CallResult;
struct FoundPlayer;

/// Lets the player find others by name, and send them friend requests.
class AddFriendModal : public ModalBase {
public:
    static constexpr int MIN_QUERY_LENGTH = 2;

    AddFriendModal();
    void open();
    /// Returns a text for the player on why the request has failed, or "" if it hasn't.
    static std::string explain(const CallResult& request);

private:
    Task<> _search();
    void _show(const FoundPlayer& player);
    Task<> _send_request(Weak<FriendRow> row, std::string user_id, std::string handle);
    void _show_error(std::string error);

    Generation _searches;
    TextField& _query;
    Label& _error;
    Label& _nobody;
    Tray& _results;
};
