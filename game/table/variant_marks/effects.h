#pragma once
#include "game/table/variant_marks/paints.h"

/// What happens on the board for a moment, then is gone. Places are those of the world; `parent` is not turned.
namespace marks {

/// A ring that runs over the board, one cell wide at a scale of 1.
struct Wave {
    Color color;
    double seconds = 0.4;
    float to = 3;
    float from = 1;
};
void send_wave(Node& parent, Vec3 place, const Wave& wave);

/// Small sparks that fly up and fall; half as many where the device is slow.
void throw_sparks(Node& parent, Vec3 place, Color color, int count);

/// A mine goes off with fire and smoke; one that a shield takes only sends its wave and sparks.
void explode(Node& parent, Vec3 place, bool is_lethal);

/// The player's device is slow: everything small comes in smaller numbers.
bool is_low_quality();
/// Of `count` particles, those that are drawn here.
int particle_count(int count);

}
