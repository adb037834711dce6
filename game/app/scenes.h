#pragma once

/// Makes the scenes of all rooms known by their paths.
void add_scenes();
