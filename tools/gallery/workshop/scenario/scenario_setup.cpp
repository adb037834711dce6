/*
 * Builds a screen on which pawns are placed by hand, then saved or played. Presets from the assets
 * and positions from the user folder both pass through BoardPosition::from_json() and _show() into
 * the controls, which hold the only working copy. _collect_entries() reads the pawns back for
 * saving and launching. A launch leaves the position in ScenarioState and then resets the
 * navigation stack to the scene that is to use it.
 */
#include "tools/gallery/workshop/scenario/scenario_setup.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/files/assets.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "game/home/menus/online/mode_select_online.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "game/ludo/match/file_names.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/match/scenario_state.h"
#include "game/ludo/rules/rule_engine.h"
#include "tools/gallery/workshop/scenario/seat_choice.h"

/// Indexed by BoardPosition::Opponents.
static constexpr const char* OPPONENT_CHOICES[] = {
    "Humains (même appareil)", "Contre l'IA (facile)", "Contre l'IA (difficile)"};
static constexpr std::string_view SUFFIX = ".json";

static Flow& _add_bar(Column& column, std::string caption)
{
    auto& bar = column.add<Flow>();
    bar.add<Label>(std::move(caption), "BodyM").set_minimum_size({0, 48});
    return bar;
}

static Button& _add_button(Node& bar, ScenarioSetup& screen, std::string text, auto work)
{
    auto& button = bar.add<Button>(std::move(text));
    button.pressed.connect(&screen, work);
    return button;
}

static void _fill_list(DropDown& list, std::vector<std::string> names)
{
    std::vector<MenuItem> items;
    // Lists show file names without the suffix, such as "duel" for "duel.json", and the suffix is
    // put back when a path is built. File names are data, so they aren't translated.
    for (std::string& name : names)
        items.push_back({.text = name.substr(0, name.size() - SUFFIX.size()), .is_translated = false});
    list.set_items(std::move(items));
    // An empty list chooses -1, which _chosen_name() turns into an empty name. Loading and
    // deleting then do nothing.
    list.choose_index(names.empty() ? -1 : 0);
}

static std::string _chosen_name(const DropDown& list)
{
    const int chosen = list.chosen_index();
    return chosen < 0 ? "" : list.items()[std::size_t(chosen)].text;
}

ScenarioSetup::ScenarioSetup()
{
    place(anchors::FULL);
    // Index 0 puts the background first among the children, and the next line relies on that to
    // find it again.
    add_child(std::make_unique<Panel>("Surface0"), 0);
    static_cast<Control&>(child(0)).place(anchors::FULL);
    _frame.place(anchors::FULL);
    static_cast<Control*>(_column.parent())->set_vertical(Align::FILL, 1);
    _column.add<Label>("Configuration manuelle de scénario", "TitleM").set_wrap(true);

    auto& start = _add_bar(_column, "Joueur actif au lancement :");
    _active_player = &start.add<DropDown>();
    add_seat_items(*_active_player);
    _add_button(start, *this, "Réinitialiser au yard", [this] { _reset(); });
    _add_match_bar();
    _add_presets_bar();
    _add_positions_bar();
    _add_pawns();
    _warnings = &_column.add<RichText>("BodyS");
    _warnings->set_minimum_size({0, 60});
    _add_buttons(_page.add<Flow>());
}

void ScenarioSetup::_add_match_bar()
{
    const auto& setup = service<GameSetup>();
    auto& bar = _add_bar(_column, "Partie :");
    _opponents = &bar.add<DropDown>();
    for (const char* choice : OPPONENT_CHOICES)
        _opponents->add_item(choice);
    _player_count = &bar.add<DropDown>();
    // The count doubles as the item's id, so chosen_id() gives the number of players directly.
    for (const int count : {2, 3, 4})
        _player_count->add_item(tr("%d joueurs", count), count);
    _win_mode = &bar.add<DropDown>();
    _win_mode->add_item("Premier arrivé", GameSetup::FIRST_WINNER);
    _win_mode->add_item("Classement complet", GameSetup::FULL_RANKING);

    int opponents = BoardPosition::HUMANS;
    if (setup.mode == GameSetup::VS_COMPUTER) {
        const Seats seats = setup.get_active_players();
        // One heuristic opponent is enough to show the hard choice. A mix of one heuristic and two
        // random seats therefore appears as hard, and _launch() would make all of them heuristic.
        const bool has_hard = std::any_of(seats.begin(), seats.end(),
            [&](int seat) { return setup.is_ai(seat) && setup.difficulty_for(seat) == AiDifficulty::HEURISTIC; });
        opponents = has_hard ? BoardPosition::AI_HARD : BoardPosition::AI_EASY;
    }
    _opponents->choose_id(opponents);
    _player_count->choose_id(2);
    _player_count->choose_id(setup.player_count);
    _win_mode->choose_id(setup.win_mode());
}

void ScenarioSetup::_add_presets_bar()
{
    auto& bar = _add_bar(_column, "Préréglages :");
    _presets = &bar.add<DropDown>();
    _fill_list(*_presets, assets::list(PRESETS_DIR, SUFFIX));
    // The presets are listed only once, here, so the button's state can be fixed now. Saved
    // positions come and go, so _list_positions() updates their buttons each time.
    _add_button(bar, *this, "Charger le préréglage", [this] {
        _load_preset();
    }).set_disabled(_presets->items().empty());
}

void ScenarioSetup::_add_positions_bar()
{
    auto& bar = _add_bar(_column, "Position :");
    _name = &bar.add<TextField>("nom de la position");
    _name->set_minimum_size({220, 0});
    _add_button(bar, *this, "Sauvegarder", [this] { _save(); });
    _positions = &bar.add<DropDown>();
    // Picking a position also puts its name in the field, so that the next save is aimed at that
    // entry.
    _positions->changed.connect(this, [this] { _name->set_text(_chosen_name(*_positions)); });
    _load_button = &_add_button(bar, *this, "Charger", [this] { _load(); });
    _delete_button = &_add_button(bar, *this, "Supprimer", [this] { _delete(); });
    // Comes last because it uses the list and both buttons created above.
    _list_positions();
}

void ScenarioSetup::_add_pawns()
{
    auto& grid = _column.add<CardGrid>(420.f);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        auto& column = grid.add<PanelBox>("Surface1").add<Margin>(12.f).add<Column>(4);
        auto& header = column.add<Row>();
        header.add<ColorFill>(PlayerPalette::shared().main(seat)).set_minimum_size(Vec2(20));
        header.add<Label>(tr("Joueur %d — %s", seat, PlayerPalette::shared().player_name(seat)), "BodyM");
        // Rows are added in the order of pawn ids, so the index in `_rows` is the id. With four
        // pawns per player, slot 1 of seat 2 would be row 9. _show() depends on this.
        for (int slot = 0; slot < BoardConfig::PAWNS_PER_PLAYER; slot++)
            _rows.push_back(&column.add<PawnEntryRow>(seat * BoardConfig::PAWNS_PER_PLAYER + slot));
    }
}

void ScenarioSetup::_add_buttons(Node& bar)
{
    _add_button(bar, *this, "Retour au menu", [] { service<NavStack>().back(); });
    _add_button(bar, *this, "Lancer le scénario", [this] { _launch(); }).set_variation("CtaPrimary");
#ifndef NDEBUG
    // Skips _apply_match_setup(), so the choices in the match bar aren't passed on to GameSetup
    // this way.
    _add_button(bar, *this, "Lancer en ligne (salle privée)", [this] { _launch_at(ModeSelectOnline::SCENE); })
        .set_tooltip(
            "Envoie cette position au serveur à la création d'une salle privée.\nL'ami qui rejoint par code démarre "
            "sur la même position.");
#endif
}

// The position --------------------------------------------------------------------------------------------------------

std::vector<Pawn> ScenarioSetup::_collect_entries()
{
    _warnings->clear();
    std::vector<Pawn> entries;
    for (const PawnEntryRow* row : _rows) {
        const Pawn entry = entries.emplace_back(row->entry());
        // A failed check only adds a warning. The pawn stays in the result, so a position that
        // breaks the rules can still be saved or launched.
        const std::string reason = RuleEngine::validate_scenario_pawn(entry);
        if (!reason.empty())
            _warnings->append(
                {.text = tr("Pion %d : %s", entry.id, reason) + "\n", .color = Tokens::color("accent_warning")});
    }
    return entries;
}

void ScenarioSetup::_show(const BoardPosition& position)
{
    // Ids index the rows without a check here. from_json() has already dropped negative ids and
    // those from PawnList::CAPACITY up, which must not exceed the number of rows. If an id occurs
    // twice, the later entry wins.
    for (const Pawn& pawn : position.pawns)
        _rows[std::size_t(pawn.id)]->set_entry(pawn);
    _active_player->choose_id(position.active_player);
    // Old warnings describe the pawns that were just replaced. The new ones are checked when they
    // are next collected.
    _warnings->clear();
    if (position.opponents)
        _opponents->choose_id(*position.opponents);
    if (position.player_count)
        _player_count->choose_id(*position.player_count);
    if (position.full_ranking)
        _win_mode->choose_id(*position.full_ranking ? GameSetup::FULL_RANKING : GameSetup::FIRST_WINNER);
}

void ScenarioSetup::_reset()
{
    // Resets the pawns, and below it the active seat; the match choices and the position's name
    // stay.
    for (PawnEntryRow* row : _rows)
        row->apply_state(PawnState::MAISON);
    _active_player->choose_id(0);
    _warnings->clear();
}

// Files ---------------------------------------------------------------------------------------------------------------

static std::string _path_of(const std::string& file_name)
{
    return fmt::format("{}/{}{}", ScenarioSetup::POSITIONS_DIR, file_name, SUFFIX);
}

void ScenarioSetup::_list_positions()
{
    std::vector<std::string> names;
    for (const auto& entry : user_folder().list(POSITIONS_DIR, SUFFIX))
        names.push_back(entry.name);
    // The emptiness checks come before the call that moves `names` away.
    _load_button->set_disabled(names.empty());
    _delete_button->set_disabled(names.empty());
    _fill_list(*_positions, std::move(names));
}

void ScenarioSetup::_save()
{
    BoardPosition position{
        .name = trimmed(_name->text()), .active_player = _active_player->chosen_id(), .pawns = _collect_entries()};
    if (position.name.empty()) {
        // Colons aren't allowed in file names on every platform, so a time such as 12:30:05
        // becomes 12-30-05.
        position.name = "position_" + replaced(timestamp_now(), ":", "-");
        _name->set_text(position.name);
    }
    // The document keeps the name as typed, and only the file gets the sanitized one. Two names
    // that sanitize to the same text share one file.
    const std::string file_name = sanitize_filename(position.name);
    if (!user_folder().write_json(_path_of(file_name), position.to_json())) {
        log_warning("ScenarioSetup: échec de sauvegarde de la position '{}'.", position.name);
        return;
    }
    // Listing again selects the first entry, so the saved one has to be looked up afterwards. The
    // items hold file names, hence the search for `file_name` and not for the position's name.
    _list_positions();
    const auto& items = _positions->items();
    const auto saved = std::ranges::find(items, file_name, &MenuItem::text);
    _positions->choose_index(int(saved - items.begin()));
}

void ScenarioSetup::_load()
{
    const std::string file_name = _chosen_name(*_positions);
    if (file_name.empty())
        return;
    const auto document = user_folder().read_json(_path_of(file_name));
    if (!document) {
        log_warning("ScenarioSetup: échec de chargement de la position '{}'.", file_name);
        return;
    }
    // The controls are touched only after reading and parsing have succeeded, so a failed load
    // leaves the screen as it was.
    const auto position = BoardPosition::from_json(*document);
    if (!position) {
        log_warning("ScenarioSetup: fichier de position invalide : {}", file_name);
        return;
    }
    _show(*position);
    // Prefers the name in the document, which may hold characters that the file name had to lose.
    _name->set_text(position->name.empty() ? file_name : position->name);
}

void ScenarioSetup::_load_preset()
{
    const std::string name = _chosen_name(*_presets);
    if (name.empty())
        return;
    const auto text = assets::read(fmt::format("{}/{}{}", PRESETS_DIR, name, SUFFIX));
    if (!text) {
        log_warning("ScenarioSetup: échec de chargement du préréglage '{}'.", name);
        return;
    }
    // Text that can't be parsed becomes a null value, which from_json() rejects because it isn't
    // an object. Broken JSON and a missing list of pawns thus end in the same warning.
    const auto position = BoardPosition::from_json(parse_json(*text).value_or(Json()));
    if (position)
        _show(*position);
    else
        log_warning("ScenarioSetup: préréglage invalide : {}", name);
}

void ScenarioSetup::_delete()
{
    const std::string file_name = _chosen_name(*_positions);
    if (file_name.empty())
        return;
    user_folder().remove(_path_of(file_name));
    // Refreshes the list and disables both buttons if that was the last position.
    _list_positions();
}

// Matches -------------------------------------------------------------------------------------------------------------

void ScenarioSetup::_apply_match_setup()
{
    auto& setup = service<GameSetup>();
    setup.player_count = _player_count->chosen_id();
    setup.set_win_mode(GameSetup::WinMode(_win_mode->chosen_id()));
    // A race doesn't support positions.
    if (FreestyleVariant::is_realtime(setup.freestyle_variant))
        setup.freestyle_variant.clear();
    const int opponents = _opponents->chosen_id();
    setup.mode = opponents == BoardPosition::HUMANS ? GameSetup::LOCAL : GameSetup::VS_COMPUTER;
    // Fills every seat, whatever the number of players, and the next line then gives seat 0 back
    // to the human. The order matters: against the computer, seat 0 would otherwise be played by
    // it too.
    setup.player_types.fill(opponents == BoardPosition::HUMANS ? GameSetup::HUMAN : GameSetup::AI);
    setup.player_types[0] = GameSetup::HUMAN;
    // Matches between humans leave the stored difficulties as they are.
    if (opponents != BoardPosition::HUMANS)
        setup.ai_difficulties.fill(
            opponents == BoardPosition::AI_HARD ? AiDifficulty::HEURISTIC : AiDifficulty::RANDOM);
}

void ScenarioSetup::_launch()
{
    // The settings must be in GameSetup before the stack is reset to the match.
    _apply_match_setup();
    _launch_at(NavStack::MATCH_SCENE);
}

/// The next match at that scene starts from the position.
void ScenarioSetup::_launch_at(std::string_view scene)
{
    // The position is stored before the scene changes, so that it is ready when the new scene
    // starts. Collecting the pawns doesn't stop the launch, even if it produces warnings.
    service<ScenarioState>().set_pending(_collect_entries(), _active_player->chosen_id());
    service<NavStack>().reset(std::string(scene));
}
