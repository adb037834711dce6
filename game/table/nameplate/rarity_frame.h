#pragma once
#include "engine/ui/widgets/panel.h"
#include "game/shared/goods/rarity.h"

/// The theme's colour for a rarity.
Color rarity_color(int rarity);
/// A frame in the colour of a rarity, on a faint background of the same colour.
StyleBox rarity_box(int rarity);

/// A panel whose frame shows how rare its content is.
class RarityFrame : public PanelBox {
public:
    explicit RarityFrame(int rarity = Rarity::COMMON) { set_rarity(rarity); }
    void set_rarity(int rarity) { override_theme("panel", rarity_box(rarity)); }
};
