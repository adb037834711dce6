#pragma once
#include "engine/scene/timer.h"
#include "game/table/board/gestures/seat_gestures.h"
#include "game/table/board/pawns/pawn_portrait.h"

/// What pawns wear, by the ids that the back end tells. Provided by the shop; without it they are plain.
class PawnSkins {
public:
    /// As the pawns of that seat wear it. Without a mesh when that is no skin.
    virtual PawnSkin skin(const std::string& item_id, int seat) = 0;
    /// What the player of this device has put on his own; "" when they are plain.
    virtual std::string my_skin_id() const { return ""; }

protected:
    ~PawnSkins() = default;
};

/// A player's pawn at the table. It shows itself from all sides when it comes and when its player speaks; then it
/// rests, and costs nothing. Without `turns` it rests from the start.
class SeatPawnView : public PawnPortrait {
public:
    static constexpr float SPIN_DEGREES_PER_SECOND = 26, REST_YAW_DEGREES = -28;
    static constexpr double POP_IN_SECONDS = 0.42;
    static constexpr int TURNS = 2; ///< before it rests

    explicit SeatPawnView(int turns = TURNS);
    /// As that seat's pawns are in that skin; nothing happens when it is there already. `animate`: it has just come.
    void show_pawn(int seat, const std::string& skin_id = "", bool animate = false);
    void clear();
    const std::string& shown_key() const { return _key; }
    /// Turns again.
    void wake();

private:
    void _turn();

    const int _turns;
    std::string _key;
    Node3D* _sign = nullptr; ///< of a plain pawn: it alone turns, so that no more than it is drawn anew
    Timer _next_picture;
    std::int64_t _turning_since = 0; ///< by the clock, in microseconds
    double _degrees_left = 0;
    Tween _pop_in;
};
