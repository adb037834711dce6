#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

class TextField;
class Tray;

/// Finds players by their names, and asks them to be friends.
class AddFriendModal : public ModalBase {
public:
    static constexpr int MIN_QUERY_LENGTH = 2;

    AddFriendModal();
    void open();

private:
    Task<> _search();
    void _tell(std::string error);

    TextField& _query;
    Label& _error;
    Label& _nobody;
    Tray& _results;
};
