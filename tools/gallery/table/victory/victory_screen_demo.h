#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/interface_view.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/ludo/match/game_setup.h"
#include "game/table/victory/victory_screen.h"
#include "tools/gallery/table/board/bare_table.h"

class MadeUpCompany;

/// Shows how the end of a match looks in the frame of a phone, without playing one. Keys 1 to 8 choose the result.
class VictoryScreenDemo : public Control {
public:
    enum Case { DEFEAT, PODIUM_2, PODIUM_3, VICTORY, GRAND, COMEBACK, HOTSEAT, ONLINE };

    VictoryScreenDemo();
    void play(Case ending);

private:
    // Appearance
    struct Frame {
        char key;
        const char* caption;
        Vec2 size; ///< 0 fills the stage
    };
    static const Frame FRAMES[];
    void _add_panel();
    Button& _add_button(Container& row, std::string text, std::function<void()> pressed);
    Button& _add_switch(std::string text, bool is_on, std::function<void(bool)> toggled);
    void _choose_frame(const Frame& frame);
    void _lay_out();
    void _fold(bool is_folded);

    // Behaviour
    void ready() override;
    void leave() override;
    void resize() override { _lay_out(); }
    void process(double seconds) override;
    void _unplug(const char* button, const char* caption);
    void _choose_seat(int seat);
    Seats _set_up(Case ending);
    void _restore_settings();
    /// Handles every event before the screen does.
    bool _gate(const InputEvent& event);
    bool _press_panel(Vec2 point);
    bool _press_key(Key key);

    int _seat = 0; ///< the seat of the player who sees the screen
    Case _last = VICTORY;
    bool _has_pawn = true;
    std::string _note; ///< which button without an effect was pressed last
    const Frame* _frame = nullptr;
    struct Before {
        GameSetup::Mode mode;
        int player_count, local_seat;
        GameSetup::WinMode win_mode;
        std::array<GameSetup::PlayerType, 4> player_types;
        std::array<AiDifficulty, 4> ai_difficulties;
        bool spectating, reduces_motion, shakes;
    };
    std::optional<Before> _before; ///< the settings to restore on leaving
    Weak<MadeUpCompany> _company;
    double _frame_seconds = 1.0 / 60;

    BareTable& _table = add<BareTable>(); ///< the winner's pawn is copied from it
    ColorFill& _ground = add<ColorFill>(Color(0.09f, 0.22f, 0.16f));
    PanelBox& _bezel = add<PanelBox>();
    InterfaceView& _phone = add<InterfaceView>();
    VictoryScreen& _screen = _phone.content().add<VictoryScreen>();

    PanelBox& _panel = add<Layer>(100).add<PanelBox>();
    Column& _rows = _panel.add<Column>(4.f);
    Button& _header = _rows.add<Button>();
    Column& _body = _rows.add<Column>(4.f);
    std::vector<Button*> _seat_buttons;
    Label& _status = _rows.add<Label>();
};
