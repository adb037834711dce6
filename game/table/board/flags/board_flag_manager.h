#pragma once
#include "game/table/board/flags/board_flag.h"
#include <map>

class PawnController;
struct Pawn;

/// Shows a shield over every barrier and, over the yard of each seat that has finished, the seat's rank.
///
/// Follows what the board shows, not what the match has already decided, and announces which barriers have appeared and
/// disappeared.
class BoardFlagManager : public Node {
public:
    BoardFlagTuning tuning;

    void setup(PawnController& pawns);

    /// Returns the flag with this key, which is created if there is none.
    BoardFlag& show_flag(const std::string& key, Vec3 position, std::string text, Color color = {});
    BoardFlag& show_flag_icon(const std::string& key, Vec3 position, std::shared_ptr<Texture> image);
    void hide_flag(const std::string& key);
    BoardFlag* get_flag(const std::string& key) const;

    /// Updates the shields to match the board.
    void refresh_barrier_flags(bool announce = true);

private:
    struct Barrier {
        int ring_index;
        int owner;
    };
    std::vector<Barrier> _barriers() const;
    void _show_shields(const std::vector<Barrier>& barriers);
    void _on_departing(const Pawn& pawn);
    void _on_move_blocked(const std::string& reason, int ring_index);
    void _show_ranking();
    Task<> _on_ranked(int seat, int place);
    void _show_place(int seat, int place);
    BoardFlag& _flag_at(const std::string& key, Vec3 position);

    Weak<PawnController> _pawns;
    std::map<std::string, Weak<BoardFlag>> _flags;
    std::vector<Barrier> _last_barriers; ///< at the last refresh
    std::map<int, int> _places; ///< shown places in the ranking, by seat
    std::array<std::shared_ptr<Texture>, 4> _shields; ///< drawn when first needed
};
