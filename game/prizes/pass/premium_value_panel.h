#pragma once
#include "engine/ui/containers.h"

class Label;

/// Shows what the premium track contains. Once the player has unlocked it, shows what is left to claim there.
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

/// Such as "2 Épiques"; in French, the rarity is in the plural.
std::string rarity_count_text(int count, int rarity);
