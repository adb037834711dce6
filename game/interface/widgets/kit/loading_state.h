#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"

class CircularProgress;

/// Shown in place of a list that is being loaded: a rotating ring, and pale placeholders for the rows.
class LoadingState : public Column {
public:
    static constexpr int MIN_ROWS = 3, MAX_ROWS = 5;

    LoadingState();
    /// From 3 to 5; always 3 in landscape.
    void set_row_count(int count);
    void set_show_spinner(bool show_spinner);

protected:
    void enter() override;

private:
    void _fit_rows();
    void _pulse_while_shown();

    Center& _spinner_slot;
    CircularProgress& _spinner;
    Column& _rows;
    int _row_count = MIN_ROWS;
    Tween _pulse;
};
