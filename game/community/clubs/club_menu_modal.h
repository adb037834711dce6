#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

/// Lets the player choose one of several actions.
class ClubMenuModal : public ModalBase {
public:
    struct Entry {
        std::string id, label;
        bool destructive = false;
    };

    ClubMenuModal();
    void open_menu(std::string header_title, const std::vector<Entry>& entries);

    /// Emitted with the entry's id, but not if the menu is closed without a choice.
    Signal<std::string> chosen;
};
