#pragma once
#include "engine/gpu/texture.h"

/// A still picture of something that stands on the board, on clear ground: a skin, a yard, a die or an emote. Empty
/// when there is no such look, or nothing can be drawn here.
Image draw_look(const std::string& id, int camp_seat = 0, int side = 512);

/// The same for lists, cards and shelves: drawn when it is first asked for, then kept. Nothing instead of an empty one.
std::shared_ptr<Texture> look_picture(const std::string& id, int camp_seat = 0);
