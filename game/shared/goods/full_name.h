#pragma once
#include "game/shared/goods/good.h"

/// Returns the good's kind and name, translated: "Dés · Banquise". For places where nothing else shows the kind.
std::string full_name(const Good& good);
