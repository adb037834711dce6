#pragma once
#include "game/shared/goods/good.h"

/// "Dés · Banquise", in the player's language: for where nothing else shows what it is.
std::string full_name(const Good& good);
