#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/table/nameplate/player_tag_renderer.h"

/// Shows the name of the player whose yard the camera visits. `fade` is in seconds.
class IntroNameplate : public PanelBox {
public:
    IntroNameplate();
    void show_for(const PlayerTagData& player, bool is_you, double fade);
    void fade_out(double fade);

private:
    Row& _row = add<Row>(12);
    PlayerTagRenderer& _tag_renderer = _row.add<PlayerTagRenderer>();
    Label& _you = _row.add<Label>("  › TOI");
    Tween _fading;
};
