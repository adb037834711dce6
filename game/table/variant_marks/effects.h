#pragma once
#include "game/table/variant_marks/paints.h"

/// Short effects on the board, which delete themselves. Positions are those of the world; `parent` must not be rotated.
namespace marks {

/// A ring that runs over the board, one cell wide at a scale of 1.
struct Wave {
    Color color;
    double seconds = 0.4;
    float to = 3, from = 1; ///< scale at the end and at the start
};
void send_wave(Node& parent, Vec3 place, const Wave& wave);

/// Small sparks that fly up and fall; half as many on slow devices.
void throw_sparks(Node& parent, Vec3 place, Color color, int count);

/// Makes a mine explode with fire and smoke. If a shield stops it, there are only a wave, sparks and the mine itself.
void explode(Node& parent, Vec3 place, bool is_lethal);

/// True if the player has chosen the lowest graphics quality, for slow devices, with fewer small objects.
bool is_low_quality();
/// Returns how many of `count` particles to draw on this device.
int particle_count(int count);

}
