#pragma once
#include "game/ludo/match/saved_game.h"

/// Saves matches on this device and lists them. Also holds the saved game that the next match will continue.
class SaveManager : public Node {
public:
    struct Entry {
        std::string filename; ///< for delete_save() and queue_load()
        std::string name;
        std::string timestamp;
        int player_count = 4;
        GameSetup::WinMode win_mode = GameSetup::FIRST_WINNER;
    };

    /// Returns a copy of the running match, which can be saved now or later. When it is loaded, the current turn starts
    /// again. Returns nothing if there is no match or if it can't be saved: see TurnManager::turn_start().
    std::optional<SavedGame> current_game() const;
    /// Replaces only the saved game with the same name. Without a name, it is named after the date. Returns false if it
    /// could not be written, which the player must be told; an older saved game is then unchanged. Automatic saves
    /// aren't announced, and leave the match dirty.
    [[nodiscard]] bool save_game(std::string_view save_name, SavedGame game);
    std::vector<Entry> list_saves() const;
    void delete_save(const std::string& filename);

    /// Chooses the saved game that the next match continues. Returns false if it can't be read.
    bool queue_load(const std::string& filename);
    bool has_pending_load() const { return _pending.has_value(); }
    /// Call when another match is set up: the chosen game may still be waiting if the player was called away meanwhile.
    void forget_pending_load() { _pending.reset(); }
    /// Called once by the match that opens, before it reads anything else from the GameSetup. Returns the chosen game
    /// after copying its settings to the GameSetup. Returns nothing for an online match, which discards the choice.
    std::optional<SavedGame> consume_pending_load();
    /// True if the running match continues a saved game.
    bool is_resumed() const { return _is_resumed; }
    /// The name of that saved game if it was saved automatically, else "".
    const std::string& interrupted_name() const { return _interrupted_name; }

    /// True if a turn has ended since the match began or was saved.
    bool is_dirty() const { return _is_dirty; }
    void mark_clean() { _is_dirty = false; }

private:
    void ready() override;

    std::optional<SavedGame> _pending;
    std::string _interrupted_name;
    bool _is_resumed = false;
    bool _is_dirty = false;
};
