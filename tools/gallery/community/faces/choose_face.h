#pragma once
#include "server/base/back_end.h"

/// Somebody has chosen one of the drawn faces.
void choose_face(BackEnd& back_end, const std::string& user_id, int face);
