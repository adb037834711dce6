#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

/// Tells which of several things the player wants to do.
class ClubMenuModal : public ModalBase {
public:
    struct Entry {
        std::string id, label;
        bool destructive = false;
    };

    ClubMenuModal();
    void open_menu(std::string header_title, const std::vector<Entry>& entries);

    /// The entry's id; nothing when the menu is closed without a choice.
    Signal<std::string> chosen;
};
