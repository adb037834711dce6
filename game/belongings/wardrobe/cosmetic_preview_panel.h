#pragma once
#include "engine/ui/containers.h"
#include "game/belongings/looks/cosmetic_preview.h"

class Button;
class Label;
class Lamp;

/// Shows the good that the player has selected, rotating, with a button to equip it.
class CosmeticPreviewPanel : public Column {
public:
    CosmeticPreviewPanel();
    void show_item(const CosmeticPreviewPayload& payload, bool is_equipped);
    void show_empty_state();
    void set_equipped(bool is_equipped);

    Signal<> equip_requested;

private:
    Control& _window;
    Lamp& _light;
    CosmeticPreview& _preview;
    Label& _empty;
    Label& _name;
    Label& _hint;
    Row& _actions;
    Button& _replay;
    Button& _equip;
};
