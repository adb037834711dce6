#pragma once
#include "server/base/back_end.h"

/// Gives the player one of the drawn faces as a profile picture.
void choose_face(BackEnd& back_end, const std::string& user_id, int face);
