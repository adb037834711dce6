#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

class FriendRow;
class TextField;
class Tray;
struct CallResult;
struct FoundPlayer;

/// Finds players by their names, and asks them to be friends.
class AddFriendModal : public ModalBase {
public:
    static constexpr int MIN_QUERY_LENGTH = 2;

    AddFriendModal();
    void open();
    /// Why somebody could not be asked, for the player; "" when he was.
    static std::string explain(const CallResult& request);

private:
    Task<> _search();
    void _show(const FoundPlayer& player);
    Task<> _ask(Weak<FriendRow> row, std::string user_id, std::string handle);
    void _tell(std::string error);

    TextField& _query;
    Label& _error;
    Label& _nobody;
    Tray& _results;
};
