/*
 * Builds an overlay that shows a running match as text and lets its user force the next roll.
 * ready() connects the game's signals, which write log lines, change single labels or call
 * refresh(). That method rereads the dice pool, the forced roll and the pawns from their owners
 * instead of keeping copies. The log is kept in _events, from which the list builds its rows by
 * index. The overlay starts hidden, and refresh() does nothing while it is.
 */
#include "tools/gallery/table/hud/debug_hud.h"
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/long_list.h"
#include "engine/ui/widgets/number_field.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/board_manager.h"

static const Color RED = Color::hex("#FF6B6B"), PURPLE = Color::hex("#CFA2FF"), GOLD = Color::hex("#FFD21F");

static Label& _add_label(Box& box, std::string text = "")
{
    auto& label = box.add<Label>(std::move(text), "BodyS");
    // The texts arrive finished, with their values filled in, so they must not be treated as
    // translation keys.
    label.set_translated(false);
    label.set_vertical(Align::CENTER);
    label.set_pointer_mode(PointerMode::IGNORE);
    return label;
}

static Row& _add_roll(Column& lines)
{
    auto& row = lines.add<Row>(6);
    _add_label(row, "Forcer prochain lancer :");
    return row;
}

static ScrollView& _add_log(Column& lines)
{
    auto& view = lines.add<ScrollView>();
    view.set_vertical(Align::FILL, 1);
    view.set_follows_end(true);
    return view;
}

// Joins numbers with commas: {3, 5} gives "3, 5", and an empty list gives an empty string.
template <class Items> static std::string _listed(const Items& items)
{
    std::string text;
    for (const int item : items)
        text += (text.empty() ? "" : ", ") + std::to_string(item);
    return text;
}

// Members are initialized in the order of the class declaration, and each one after _lines is
// added to an earlier one, such as _swatch to _player. Reordering them there could use a reference
// before it is bound.
HUD::HUD()
    : _lines(add<Column>(4)),
      _frame(_add_label(_lines, "-- FPS")),
      _player(_lines.add<Row>(6)),
      _swatch(_player.add<ColorFill>()),
      _seat(_add_label(_player)),
      _state(_add_label(_lines)),
      _pool(_add_label(_lines)),
      _offer(_add_label(_lines)),
      _roll(_add_roll(_lines)),
      _first(_roll.add<NumberField>(1, 6)),
      _second(_roll.add<NumberField>(1, 6)),
      _forced(_add_label(_roll)),
      _pawns(_lines.add<Grid>(4, Vec2(16, 0))),
      _log_list(_add_log(_lines).add<LongList>(
          [this](int row) {
              // A row's number is the index of its entry, so _events may only grow at its end.
              const Line& line = _events[std::size_t(row)];
              auto label = std::make_unique<Label>(line.text, "BodyS");
              label->override_theme("text", line.color);
              label->set_translated(false);
              return label;
          },
          0.f))
{
    set_name("HUD");
    place(anchors::FULL);
    _lines.place(anchors::LEFT_WIDE, {16, 72, 420, -16});
    // The overlay covers the whole screen, so its containers let the pointer through to the match.
    // The number fields, the buttons and the log aren't in this list.
    for (Control* layer : std::initializer_list<Control*>{this, &_lines, &_player, &_swatch, &_roll, &_pawns})
        layer->set_pointer_mode(PointerMode::IGNORE);
    _swatch.set_minimum_size(Vec2(14));
    _swatch.set_vertical(Align::CENTER);
    for (NumberField* field : {&_first, &_second})
        field->set_value(6);
    auto& force = _roll.add<Button>("Forcer", "FlatButton");
    auto& clear = _roll.add<Button>("Annuler", "FlatButton");
    // The buttons were just added behind this label, so it is moved back to the end of the row.
    _roll.move_child(_forced, -1);
    // Without a dice system, as before setup(), the buttons only refresh.
    const auto set = [this](bool is_forced) {
        if (_dice_system && is_forced)
            _dice_system->set_forced_pair(_first.value(), _second.value());
        else if (_dice_system)
            _dice_system->clear_forced_pair();
        refresh();
    };
    force.pressed.connect(this, [set] { set(true); });
    clear.pressed.connect(this, [set] { set(false); });
    hide();
}

void HUD::setup(BoardManager& board_manager, DiceSystem& dice_system)
{
    _board_manager = board_manager;
    _dice_system = dice_system;
    refresh();
}

void HUD::ready()
{
    tree().input().listen(*this, Input::REST, [this](const InputEvent& event) {
        if (!tree().input().starts("toggle_debug_hud", event))
            return false;
        set_visible(!is_visible());
        set_process(is_visible());
        // Must follow set_visible(): refresh() returns early while hidden, so this call catches up
        // on what changed in the meantime.
        refresh();
        return true;
    });
    tree().frame_started.connect(this, [this] { _frame_began = std::chrono::steady_clock::now(); });
    // The time runs from the start of a frame until it is drawn, so process() shows the figure of
    // the last frame that was drawn.
    tree().drawn.connect(this, [this] {
        _frame_ms = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - _frame_began).count();
    });
    const auto& palette = PlayerPalette::shared();
    auto& events = service<GameEvents>();
    events.dice_rolled.connect(this, [this](int a, int b, bool is_double) {
        // A second value of 0 or less means a single die: (4, 0) logs "Dé : 4.", while a positive
        // one logs both values.
        _log(b > 0 ? filled("Dés : %d et %d%s.", a, b, is_double ? "  (DOUBLE)" : "") : filled("Dé : %d.", a));
        refresh();
    });
    events.dice_pool_changed.connect(this, &HUD::refresh);
    events.turn_busted.connect(this, [this](int seat) {
        _log(filled("BUST : trois doubles six consécutifs — tour du joueur %d annulé.", seat), RED);
    });
    events.turn_ended.connect(this, [&, this](int, int next) {
        _log(filled("--- Tour du joueur %d (%s) ---", next, palette.player_name(next)));
        _show_seat(next);
        _show_offer({});
    });
    events.turn_state_changed.connect(this, [this](TurnState, TurnState state) {
        _state.set_text(filled("État du tour : %s", name_of(state)));
        // A new check of the moves makes the old offer void, so the line is emptied until
        // pawns_offered brings the next one.
        if (state == TurnState::CHECKING_MOVES)
            _show_offer({});
        refresh();
    });
    events.pawns_offered.connect(this, [this](int, const Ids& pawns) { _show_offer(pawns); });
    events.pawn_moved.connect(this, [this](const ShownPawn& pawn) {
        _log(filled("Pion %d (joueur %d) déplacé -> progress %d.", pawn.id, pawn.player, pawn.progress));
        refresh();
    });
    events.capture_played.connect(this, [this](const Pawn& victim, const Pawn& captor) {
        _log(filled("Pion %d capture le pion %d (renvoyé au yard).", captor.id, victim.id), PURPLE);
    });
    events.victory.connect(this, [&, this](int winner) {
        _log(filled("Victoire du joueur %d (%s) !", winner, palette.player_name(winner)), GOLD);
    });
    _show_seat(0);
    _show_offer({});
}

/// Requests every frame while it is visible, and shows how long each takes.
void HUD::process(double seconds)
{
    static constexpr std::string_view QUALITIES[] = {"LOW", "MEDIUM", "HIGH"};
    const auto* settings = find_service<SettingsManager>();
    const int quality = settings ? int(settings->graphics_quality.get()) : 0;
    // The time counts as at least 1 ms, so a zero gives 1000 FPS and no division by zero; 0.02 s
    // gives 50. Without settings, the quality is 0, shown as LOW.
    _frame.set_text(filled("%d FPS · %.1f ms CPU · qualité %s", int(std::round(1 / std::max(seconds, 0.001))),
        _frame_ms, QUALITIES[std::clamp(quality, 0, 2)]));
}

void HUD::_log(std::string text, Color color)
{
    // The entry must exist before the list hears of its row: the first event makes the size 1 and
    // inserts row 0.
    _events.push_back({std::move(text), color});
    _log_list.insert(int(_events.size()) - 1);
}

void HUD::_show_seat(int seat)
{
    const auto& palette = PlayerPalette::shared();
    _seat.set_text(filled("Joueur actif : %d (%s)", seat, palette.player_name(seat)));
    _swatch.set_color(palette.main(seat));
}

void HUD::_show_offer(const Ids& pawn_ids)
{
    _offer.set_text(pawn_ids.empty() ? "Pions jouables : -" : "Pions jouables (tous dés) : " + _listed(pawn_ids));
}

void HUD::_add_cell(std::string text, Color color)
{
    auto& cell = _pawns.add<Label>(std::move(text), "Caption");
    cell.set_translated(false);
    cell.override_theme("text", color);
}

void HUD::refresh()
{
    if (!is_visible())
        return;
    const DicePool& pool = service<TurnManager>().dice_pool();
    _pool.set_text(
        pool.empty() ? "Pool de dés : -" : filled("Pool de dés (%d) : %s", pool.size(), _listed(pool.values())));
    const bool is_forced = _dice_system && _dice_system->has_forced_pair();
    _forced.set_text(is_forced ? filled("(forçage actif : %s)", _listed(_dice_system->forced_pair())) : "(aléatoire)");
    // The table is rebuilt from nothing each time. Without a board it stays empty, without even
    // its header.
    _pawns.free_children();
    if (!_board_manager)
        return;
    // Each row must fill the grid's four columns: 11 pawns and the header make 12 rows, so 48
    // cells.
    for (const char* header : {"Id", "Joueur", "État", "Prog."})
        _add_cell(header);
    const auto& palette = PlayerPalette::shared();
    for (const Pawn& pawn : _board_manager->all_pawns) {
        _add_cell(std::to_string(pawn.id));
        _add_cell(palette.player_name(pawn.player), palette.light(pawn.player));
        _add_cell(std::string(name_of(pawn.state)));
        _add_cell(std::to_string(pawn.progress));
    }
}
