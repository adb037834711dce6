#pragma once
#include "game/ludo/arsenal_rules/item_id.h"
#include "game/table/variant_marks/paints.h"

/// Meshes of boxes, devices and marks. They are created once and shared. Lengths are in cells, and the front faces −z.
namespace arsenal_shapes {

inline constexpr Color GIFT_COLOR{0.141f, 0.267f, 0.784f};
inline constexpr Color RIBBON_COLOR = ink::GOLD;
inline constexpr Color PAD_COLOR{0.55f, 0.32f, 0.95f};
inline constexpr Color PAD_SPENT_COLOR{0.36f, 0.34f, 0.42f};
inline constexpr Color REVERSE_COLOR{0.545f, 0.361f, 1};
inline constexpr Color RESSORT_COLOR{1, 0.443f, 0.263f};
inline constexpr Color TREMPLIN_COLOR{0.247f, 0.851f, 0.467f};
inline constexpr Color CHEVRON_COLOR = ink::GOLD;
inline constexpr Color ICE_COLOR{0.66f, 0.93f, 1};
inline constexpr Color ICE_DEEP{0.13f, 0.42f, 0.78f};
inline constexpr Color PORTAL_COLOR{0.7f, 0.36f, 1};
inline constexpr Color PORTAL_LIGHT{0.87f, 0.74f, 1};
inline constexpr Color GAUGE_OFF{0.24f, 0.23f, 0.3f};
/// The colour of a device's waves, sparks and trails.
Color kind_color(ItemId kind);

/// A number of turns, drawn as a ring of segments: one for each turn, up to `MAX_SEGMENTS`.
struct Gauge {
    static constexpr int MAX_SEGMENTS = 8;
    int segments = 1;
    int lit = 0; ///< number of segments that are lit
    bool operator==(const Gauge&) const = default;
};

// Boxes
std::shared_ptr<Mesh> gift();
std::shared_ptr<Mesh> box_pad();
/// For a box that was opened: the segments light up until the box returns.
std::shared_ptr<Mesh> spent_box_pad(Gauge gauge);

// Devices
/// In the colour of the seat `owner`.
std::shared_ptr<Mesh> device_pad(int owner, Gauge gauge);
std::shared_ptr<Mesh> coil();
/// With an arrow that points back to where pawns come from.
std::shared_ptr<Mesh> spring_plate();
std::shared_ptr<Mesh> ramp();
std::shared_ptr<Mesh> ramp_chevron();
std::shared_ptr<Mesh> frost();
std::shared_ptr<Mesh> snowflake();
std::shared_ptr<Mesh> crystals();
std::shared_ptr<Mesh> portal_well();
std::shared_ptr<Mesh> portal_swirl();
std::shared_ptr<Mesh> link_dot();
std::shared_ptr<Mesh> push_chevron();

// Around pawns
/// They turn counter-clockwise seen from above, opposite to the direction of pawns.
std::shared_ptr<Mesh> round_arrows();
std::shared_ptr<Mesh> frost_ring();
std::shared_ptr<Mesh> floating_snowflake();

}
