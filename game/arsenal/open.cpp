#include "game/arsenal/open.h"

void open_arsenal(Tree&) { }
