#pragma once
#include "engine/scene/node.h"
#include "game/ludo/rules/board_config.h"
#include "game/table/board/board_manager.h"

class MatchScene;

/// The surroundings of the yards in a match: those that the player has chosen, and those of the other players online.
class YardSkinManager : public Node {
public:
    /// Emitted when a seat has changed its yard; "" if it is bare now.
    Signal<int, std::string> seat_skin_changed;

private:
    void ready() override;
    void _show_all(MatchScene& match);
    void _show(int seat, const std::string& id);
    void _swap_seat_yard(int seat, const std::string& id);
    void _on_loadout_changed(int seat, const std::string& skin, const std::string& yard);

    Weak<BoardManager> _board;
    std::array<std::string, BoardConfig::PLAYER_COUNT> _shown; ///< by seat
};
