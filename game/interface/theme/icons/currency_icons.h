#pragma once
#include "engine/ui/icon.h"

/// Icons for what players collect: discs, each with a colour and a sign of its own.
class CurrencyIcons {
public:
    static Icon coin();
    static Icon gem();
    static Icon xp();
    static Icon energy();
    static Icon fragment();
};
