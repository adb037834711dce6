#pragma once
#include "game/ludo/match/saved_game.h"

/// Keeps matches for later, and the one that is to go on until its match opens.
class SaveManager : public Node {
public:
    struct Entry {
        std::string filename; ///< for delete_save() and queue_load()
        std::string name;
        std::string timestamp;
        int player_count = 4;
        GameSetup::WinMode win_mode = GameSetup::FIRST_WINNER;
    };

    /// The running match, to be saved now or later, whatever becomes of it meanwhile. A turn that is under way will
    /// begin anew. Nothing when there is no match, or none that can go on later: see TurnManager::turn_start().
    std::optional<SavedGame> current_game() const;
    /// Takes the place of the save of that name and of no other; without a name it gets one from the date. False when
    /// it could not be written: the player has to know, and an older save stays as it was.
    [[nodiscard]] bool save_game(std::string_view save_name, SavedGame game);
    std::vector<Entry> list_saves() const;
    void delete_save(const std::string& filename);

    /// Chooses the saved game that the next match goes on with.
    bool queue_load(const std::string& filename);
    bool has_pending_load() const { return _pending.has_value(); }
    /// Another match is chosen: the player was called away while that one opened.
    void forget_pending_load() { _pending.reset(); }
    /// For the match that opens: fills the set-up from the chosen game and hands it over, once. Before anything else is
    /// read from the set-up. Nothing for an online match, which forgets the choice.
    std::optional<SavedGame> consume_pending_load();
    /// The running match is such a game.
    bool is_resumed() const { return _is_resumed; }
    /// The name of the save that it goes on from, if the game itself had made that one.
    const std::string& interrupted_name() const { return _interrupted_name; }

    /// The match has moved on since it began or was saved.
    bool is_dirty() const { return _is_dirty; }
    void mark_clean() { _is_dirty = false; }

private:
    void ready() override;

    std::optional<SavedGame> _pending;
    std::string _interrupted_name;
    bool _is_resumed = false;
    bool _is_dirty = false;
};
