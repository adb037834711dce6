/*
 * A panel around a single row that holds an avatar, a name and a second label, with one tween for
 * its fading. The row is declared first because the other three are added to it.
 */
#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/widgets/kit/avatar.h"

/// Tells whose yard the camera shows.
class IntroNameplate : public PanelBox {
public:
    IntroNameplate();
    void show_for(int seat, const std::string& name, bool is_you, double fade);
    void fade_out(double fade);

private:
    Row& _row = add<Row>(12);
    Avatar& _avatar = _row.add<Avatar>();
    Label& _name = _row.add<Label>("", "TitleM");
    Label& _you = _row.add<Label>("  › TOI");
    Tween _fading;
};
