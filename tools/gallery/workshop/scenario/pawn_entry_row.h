#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/drop_down.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/number_field.h"
#include "game/ludo/rules/pawn.h"

/// Controls for the place of one pawn. Only places that its state allows can be chosen.
class PawnEntryRow : public Flow {
public:
    explicit PawnEntryRow(int pawn_id);
    Pawn entry() const;
    void set_entry(const Pawn& entry);
    /// Sets the state, and the place where a pawn enters it.
    void apply_state(PawnState state);

private:
    const int _pawn_id;
    Label& _name = add<Label>("", "BodyS");
    DropDown& _state = add<DropDown>();
    NumberField& _progress = add<NumberField>();
    Row& _captured = add<Row>(8);
    DropDown* _captor = nullptr;
};
