#pragma once
#include "engine/ui/widgets/panel.h"
#include "game/shared/goods/rarity.h"

/// That of a rarity among the theme's colours.
Color rarity_color(int rarity);
/// A frame in that colour around something that is so rare, over a hint of it.
StyleBox rarity_box(int rarity);

/// A panel that tells how rare its content is.
class RarityFrame : public PanelBox {
public:
    explicit RarityFrame(int rarity = Rarity::COMMON) { set_rarity(rarity); }
    void set_rarity(int rarity) { override_theme("panel", rarity_box(rarity)); }
};
