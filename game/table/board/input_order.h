#pragma once

/// The order in which input events reach the board's handlers: the highest number first. The interface's widgets come
/// between the two stages. Pawns and camera don't consume presses, because a finger that touches a pawn may also begin
/// a pinch.
namespace input_order {

// Input::FIRST
inline constexpr int DRAG = 30; ///< consumes the pointer's movement while a pawn is dragged
inline constexpr int LONG_PRESS = 20; ///< holding a pawn opens the dice menu
inline constexpr int CAMERA_CATCH = 10; ///< notes for later handlers whether a press only stopped the gliding camera

// Input::REST
inline constexpr int INTRO = 50; ///< a tap ends the match's intro
inline constexpr int BESIDE_SHEET = 47; ///< a tap beside an item's description only closes it
inline constexpr int FRESH_MINE = 45; ///< a mine that its owner has just laid and can pick up again
inline constexpr int CAMERA = 40;
inline constexpr int AIM = 35; ///< while a target for an item is chosen, taps have no other effect
inline constexpr int ROLL = 30;
inline constexpr int PAWNS = 20;
inline constexpr int PACE = 10; ///< taps speed up moving pawns

}
