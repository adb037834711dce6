#pragma once
#include "engine/ui/containers.h"

class Label;

/// What the premium track holds; once it is open, what is left to take there.
class PremiumValuePanel : public Column {
public:
    PremiumValuePanel();
    void refresh();

private:
    void _describe();

    Label& _headline;
    Flow& _rarities;
    Label& _exclusive;
};

/// "2 Épiques", as French writes it.
std::string rarity_count_text(int count, int rarity);
