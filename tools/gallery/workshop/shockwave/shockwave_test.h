#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/slider.h"
#include "tools/gallery/table/board/bare_table.h"

/// Repeats the same capture, while sliders change how the pawns around it hop.
class ShockwaveTest : public Node {
public:
    static constexpr double SLOW_MOTION_SCALE = 0.25;
    int capture_ring_index = 15;
    int dice_value = 2; ///< how many cells before the victim the attacker starts

    ShockwaveTest();
    Task<> play_hammer_strike();
    /// Returns how many pawns hopped, or 0 while a strike is playing.
    int play_wave_only();

private:
    // The panel
    void _add_emotes();
    void _add_switch(std::string text, bool is_on, std::function<void(bool)> changed);
    struct Measure {
        const char* caption;
        double from, to, step;
        const char* format;
        std::function<double(const BoardTuning&)> read;
        std::function<void(BoardTuning&, double)> write;
    };
    static const std::vector<Measure>& _measures();
    void _add_slider(const Measure& measure);

    void ready() override;
    void leave() override;
    void _place_pawns();
    void _reload();
    void _save();

    BareTable& _table = add<BareTable>();
    BoardTuning& _tuning = _table.pawns.board_tuning;
    const float _usual_shake = _table.camera.tuning.shake_trauma_per_capture;
    bool _is_striking = false;

    PanelBox& _panel = add<Layer>().add<PanelBox>("Surface1");
    Column& _rows = _panel.add<Margin>(10.f).add<Column>(6.f);
    std::vector<std::function<void()>> _refresh_sliders;
    Label* _status = nullptr;
};
