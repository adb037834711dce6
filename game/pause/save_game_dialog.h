#pragma once
#include "game/match/saved_game.h"
#include "game/widgets/dialogs/modal_base.h"

class SaveChoice;
class TextField;

/// Saves a match under a name, or in the place of an older save. It stays open until that has worked.
class SaveGameDialog : public ModalBase {
public:
    SaveGameDialog();
    void open(SavedGame game);

    // One of them, once the dialog is gone
    Signal<> saved;
    Signal<> cancelled;

private:
    void _dismiss() override;
    void _save();

    Box& _content;
    TextField& _name;
    Label& _hint;
    SaveChoice& _saves;
    Label& _error;
    SavedGame _game;
};
