#pragma once
#include "engine/scene/timer.h"
#include "game/table/board/gestures/seat_gestures.h"
#include "game/table/board/pawns/pawn_portrait.h"

/// Finds pawn skins by the ids that the back end uses. Implemented by the shop; without it, pawns have their plain
/// look.
class PawnSkins {
public:
    /// Returns the skin as that seat's pawns wear it. It has no mesh if the item is not a skin.
    virtual PawnSkin get_skin_visual_for_item(const std::string& item_id, int seat) = 0;
    /// Returns the skin that the local player wears, or "" if their pawns are plain.
    virtual std::string my_skin_id() const { return ""; }

protected:
    ~PawnSkins() = default;
};

/// A player's pawn at the table. It turns around when it appears and when its player speaks; then it rests, and costs
/// nothing. With 0 `turns` it rests from the start.
class SeatPawnView : public PawnPortrait {
public:
    static constexpr float SPIN_DEGREES_PER_SECOND = 26, REST_YAW_DEGREES = -28;
    static constexpr double POP_IN_SECONDS = 0.42;
    static constexpr int TURNS = 2; ///< full turns before the pawn rests

    explicit SeatPawnView(int turns = TURNS);
    /// Shows the seat's pawn in this skin. Does nothing if it is already shown. With `animate` the pawn pops up.
    void show_pawn(int seat, const std::string& skin_id = "", bool animate = false);
    void clear();
    /// Identifies the seat and skin that are shown; "" for none.
    const std::string& shown_key() const { return _key; }
    /// Makes the pawn turn again.
    void wake();

private:
    void _turn();

    const int _turns;
    std::string _key;
    Node3D* _sign = nullptr; ///< of a plain pawn: only the sign turns, so that little has to be redrawn
    Timer _next_picture;
    std::int64_t _turning_since = 0; ///< clock time in microseconds
    double _degrees_left = 0;
    Tween _pop_in;
};
