#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"
#include "game/ludo/match/saved_game.h"

class SaveChoice;
class TextField;

/// Saves a match under a name, or replaces an older save. The dialog stays open until that has worked.
class SaveGameDialog : public ModalBase {
public:
    SaveGameDialog();
    /// `repeats_turn` tells the player that the current turn will start again after loading.
    void open(SavedGame game, bool repeats_turn);

    // One of these is emitted after the dialog has closed
    Signal<> saved;
    Signal<> cancelled;

private:
    void _dismiss() override;
    void _save();

    Box& _content;
    TextField& _name;
    Label& _hint;
    SaveChoice& _saves;
    Label& _repeats_turn;
    Label& _error;
    SavedGame _game;
};
