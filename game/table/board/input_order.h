#pragma once

/// Who hears first of what the player does on the board; the interface lies between the two stages. Presses are never
/// used up: one finger can touch a pawn and begin a pinch.
namespace input_order {

// Input::FIRST
inline constexpr int DRAG = 30; ///< keeps the pointer's movement while a pawn hangs on it
inline constexpr int LONG_PRESS = 20;
inline constexpr int CAMERA_CATCH = 10; ///< notes whether a press only stopped a glide, which all below ask

// Input::REST
inline constexpr int INTRO = 50;
inline constexpr int BESIDE_SHEET = 47; ///< closes what explains an item, and does nothing else
inline constexpr int FRESH_MINE = 45; ///< which its owner takes up again
inline constexpr int CAMERA = 40;
inline constexpr int AIM = 35; ///< an item looks for its target: taps mean nothing else
inline constexpr int ROLL = 30;
inline constexpr int PAWNS = 20;
inline constexpr int PACE = 10;

}
