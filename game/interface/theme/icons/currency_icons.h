#pragma once
#include "engine/ui/icon.h"

/// What players collect, each a disc in a colour and with a sign of its own.
class CurrencyIcons {
public:
    static Icon coin();
    static Icon gem();
    static Icon xp();
    static Icon energy();
    static Icon fragment();
};
