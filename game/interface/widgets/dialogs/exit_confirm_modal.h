#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

/// Asks whether to quit the game.
class ExitConfirmModal : public ModalBase {
public:
    ExitConfirmModal();
    void open();
};
