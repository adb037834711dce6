#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"
#include "game/ludo/match/saved_game.h"

class SaveChoice;
class TextField;

/// Saves a match under a name, or in the place of an older save. It stays open until that has worked.
class SaveGameDialog : public ModalBase {
public:
    SaveGameDialog();
    /// `repeats_turn`: the match will go on from before the turn that is under way.
    void open(SavedGame game, bool repeats_turn);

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
    Label& _repeats_turn;
    Label& _error;
    SavedGame _game;
};
