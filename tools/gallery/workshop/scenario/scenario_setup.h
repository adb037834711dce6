#pragma once
#include "engine/ui/widgets/rich_text.h"
#include "engine/ui/widgets/scroll_view.h"
#include "tools/gallery/workshop/scenario/board_position.h"
#include "tools/gallery/workshop/scenario/pawn_entry_row.h"

/// A screen for developers: places all pawns by hand, saves positions, and starts a match from one.
class ScenarioSetup : public Control {
public:
    static constexpr std::string_view SCENE = "scenes/scenario/scenario_setup";
    static constexpr std::string_view POSITIONS_DIR = "positions";
    static constexpr std::string_view PRESETS_DIR = "scenarios/presets";

    ScenarioSetup();

private:
    void _add_match_bar();
    void _add_presets_bar();
    void _add_positions_bar();
    void _add_pawns();
    void _add_buttons(Node& bar);

    // The position
    /// Returns the position on the screen, and shows warnings about what is wrong with it.
    std::vector<Pawn> _collect_entries();
    void _show(const BoardPosition& position);
    void _reset();

    // Files
    void _list_positions();
    void _save();
    void _load();
    void _load_preset();
    void _delete();

    // Matches
    void _apply_match_setup();
    void _launch();
    void _launch_at(std::string_view scene);

    Margin& _frame = add<Margin>(16.f);
    Column& _page = _frame.add<Column>(12);
    Column& _column = _page.add<ScrollView>().add<Column>(12);
    DropDown* _active_player = nullptr;
    DropDown* _opponents = nullptr;
    DropDown* _player_count = nullptr;
    DropDown* _win_mode = nullptr;
    DropDown* _presets = nullptr;
    TextField* _name = nullptr;
    DropDown* _positions = nullptr;
    Button* _load_button = nullptr;
    Button* _delete_button = nullptr;
    std::vector<PawnEntryRow*> _rows;
    RichText* _warnings = nullptr;
};
