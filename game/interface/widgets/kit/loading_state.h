#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"

class CircularProgress;

/// What a list shows while it loads: the turning ring, and pale rows where the real ones will stand.
class LoadingState : public Column {
public:
    static constexpr int MIN_ROWS = 3, MAX_ROWS = 5;

    LoadingState();
    /// From 3 to 5; always 3 on wide screens.
    void set_row_count(int count);
    void set_show_spinner(bool shown);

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
