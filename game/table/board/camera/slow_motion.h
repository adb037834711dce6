#pragma once
class WorldView;

/// Returns after how many seconds a world's picture has to be redrawn while objects in it move at this speed, in
/// interface units. Steps of little more than a pixel are invisible, and the device stays cool.
double next_picture_after(const WorldView& view, float units_a_second);
