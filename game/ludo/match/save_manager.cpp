/*
 * Writes matches to JSON files in the user folder, lists them and passes a chosen one to the next
 * match. Saving starts with current_game(), whose copy goes to save_game(). Loading takes two
 * steps: queue_load() reads the file and keeps the game, then consume_pending_load() copies its
 * settings to the GameSetup and hands it over. The dirty flag is set when a turn ends and is
 * worked out again after a save by the player.
 */
#include "game/ludo/match/save_manager.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/file_names.h"
#include <cerrno>

static constexpr std::string_view SAVES_DIR = "saves", SUFFIX = ".json";

static std::string _path_of(const std::string& filename)
{
    return fmt::format("{}/{}{}", SAVES_DIR, filename, SUFFIX);
}

/// Returns the file of the saved game with that name, else a new one: different names may consist of the same letters.
static std::string _file_name_for(const std::string& save_name, const std::vector<SaveManager::Entry>& saves)
{
    if (const auto same = std::ranges::find(saves, save_name, &SaveManager::Entry::name); same != saves.end())
        return same->filename;
    // The name inside the file stays as typed; only the file name is reduced. If nothing is left
    // of it, "partie" is used.
    const std::string letters = sanitize_filename(save_name);
    const std::string plain = letters.empty() ? "partie" : letters;
    std::string filename = plain;
    // Tries "partie", "partie_2", "partie_3" and so on. This asks the folder and not `saves`,
    // because a file that can't be read is absent from that list but must not be overwritten.
    for (int number = 2; user_folder().exists(_path_of(filename)); number++)
        filename = fmt::format("{}_{}", plain, number);
    return filename;
}

/// Returns who plays the seats. Outside of matches against the computer, these are all people.
static SavedGame::SeatKinds _seat_kinds(const GameSetup& setup)
{
    // A seat handed to the computer during the match is not marked as AI here. It is listed apart,
    // so that loading can restore both the person and the handover.
    SavedGame::SeatKinds kinds{{}, setup.ai_difficulties, setup.handed_to_ai_seats()};
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        if (setup.is_ai(seat) && !setup.is_seat_handed_to_ai(seat))
            kinds.player_types[std::size_t(seat)] = GameSetup::AI;
    return kinds;
}

void SaveManager::ready()
{
    service<GameEvents>().turn_ended.connect(this, [this] { _is_dirty = true; });
}

std::optional<SavedGame> SaveManager::current_game() const
{
    // The position comes from the start of the turn, so moves made since then are not in the copy.
    // The rules are those the match is played by, as TurnManager holds them.
    const auto& turns = service<TurnManager>();
    const auto& setup = service<GameSetup>();
    const auto start = turns.turn_start();
    if (!start)
        return {};
    return SavedGame{.player_count = setup.player_count,
        .rules = turns.rules(),
        .active_player = start->active_player,
        .ranking = start->ranking,
        .pawns = {start->pawns.begin(), start->pawns.end()},
        .seats = _seat_kinds(setup)};
}

bool SaveManager::save_game(std::string_view save_name, SavedGame game)
{
    game.name = trimmed(save_name);
    game.timestamp = timestamp_now();
    if (game.name.empty()) {
        // Only the name gets the replacement, as a colon is not allowed in file names on every
        // platform: "2026-12-26T06:24:22" gives "partie_2026-12-26T06-24-22". The timestamp field
        // keeps its colons.
        game.name = "partie_" + game.timestamp;
        std::ranges::replace(game.name, ':', '-');
    }
    if (!user_folder().write_json(_path_of(_file_name_for(game.name, list_saves())), game.to_dict())) {
        log_warning("SaveManager: échec de sauvegarde de '{}' (err={}).", game.name, errno);
        return false;
    }
    if (game.is_interrupted)
        return true;
    // The match may have continued behind the dialog.
    const auto now = current_game();
    // The flag is cleared only if the same player is still at the start of the same turn, or if no
    // match can be saved any more. If a turn ended while the dialog was open, the position differs
    // and the match stays dirty.
    _is_dirty = now && (now->active_player != game.active_player || now->pawns != game.pawns);
    service<GameEvents>().game_saved.emit(game.name);
    return true;
}

static std::optional<SavedGame> _read(const std::string& filename)
{
    // Both failures, an unreadable file and a document that isn't a saved game, are logged and
    // give nothing, so list_saves() can skip the file and queue_load() can refuse it.
    const auto text = user_folder().read(_path_of(filename));
    if (!text) {
        log_warning("SaveManager: échec de lecture de la sauvegarde '{}'.", filename);
        return {};
    }
    const auto document = parse_json(*text);
    auto game = document ? SavedGame::from_dict(*document) : std::nullopt;
    if (!game)
        log_warning("SaveManager: fichier de sauvegarde invalide : {}", filename);
    return game;
}

std::vector<SaveManager::Entry> SaveManager::list_saves() const
{
    std::vector<Entry> saves;
    for (const auto& file : user_folder().list(SAVES_DIR, SUFFIX)) {
        const std::string filename = file.name.substr(0, file.name.size() - SUFFIX.size());
        // The name falls back to the file name for documents that have none, so that each entry
        // has something to show.
        if (const auto game = file.is_folder ? std::nullopt : _read(filename))
            saves.push_back({filename, game->name.empty() ? filename : game->name, game->timestamp, game->player_count,
                GameSetup::WinMode(game->rules.win_format)});
    }
    // Removing the suffix can change the order: "a-b.json" comes before "a.json" because '-' sorts
    // before '.', but "a" comes before "a-b".
    std::ranges::sort(saves, {}, &Entry::filename); // the files were sorted with their suffix
    return saves;
}

void SaveManager::delete_save(const std::string& filename)
{
    user_folder().remove(_path_of(filename));
}

/// Sets up a match like the saved one: on this device, with the same seats, without a variant.
static void _prepare(GameSetup& setup, const SavedGame& game)
{
    // The fallback is computed before the setup is changed below, so a file without seat data
    // keeps the seats as they are set up now.
    const SavedGame::SeatKinds kinds = game.seats.value_or(_seat_kinds(setup));
    setup.player_count = game.player_count;
    setup.rules = game.rules;
    setup.player_types = kinds.player_types;
    setup.ai_difficulties = kinds.ai_difficulties;
    // Looks at the types chosen before the match. A match between people in which a seat was only
    // handed to the computer therefore resumes as LOCAL.
    const bool has_computer = std::ranges::any_of(
        setup.get_active_players(), [&](int seat) { return kinds.player_types[std::size_t(seat)] == GameSetup::AI; });
    setup.mode = has_computer ? GameSetup::VS_COMPUTER : GameSetup::LOCAL;
    setup.freestyle_variant.clear();
    setup.end_spectating();
    // Comes after the difficulties are copied, because each handover passes on the difficulty of
    // its seat.
    for (const int seat : setup.get_active_players())
        if (kinds.handed_to_ai_seats.contains(seat))
            setup.hand_seat_to_ai(seat, setup.difficulty_for(seat));
}

bool SaveManager::queue_load(const std::string& filename)
{
    auto game = _read(filename);
    if (!game)
        return false;
    // The setup may still be that of an earlier online match. From now on, ONLINE means that another one was joined.
    auto& setup = service<GameSetup>();
    // Without this, consume_pending_load() would take the old mode for a newly joined online match
    // and discard the game.
    if (setup.mode == GameSetup::ONLINE)
        setup.mode = GameSetup::LOCAL;
    _pending = std::move(game);
    return true;
}

std::optional<SavedGame> SaveManager::consume_pending_load()
{
    // The choice is taken out before the mode is checked, so it is used up even when an online
    // match discards it.
    auto game = std::exchange(_pending, std::nullopt);
    auto& setup = service<GameSetup>();
    _is_resumed = game && setup.mode != GameSetup::ONLINE;
    _interrupted_name = _is_resumed && game->is_interrupted ? game->name : "";
    if (!_is_resumed)
        return {};
    _prepare(setup, *game);
    return game;
}
