/*
 * Registers a victory screen that plays its celebration on opening and at each press of the
 * button. The constructor stacks the effects behind and in front of the title and the avatars, and
 * _celebrate() then places and starts them. It awaits the title's entrance, so that the flash, the
 * ring and the particles come when the title lands.
 */
#include "engine/scene/scenes.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/effects/celebration_fx.h"
#include "game/interface/widgets/effects/claim_halo.h"
#include "game/interface/widgets/effects/screen_flash.h"
#include "game/interface/widgets/effects/shockwave_ring.h"
#include "game/interface/widgets/effects/sun_rays.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/container_cascade.h"
#include "tools/gallery/interface/widgets/open.h"

namespace {

/// A victory with all celebration effects. The button plays them again.
class EffectGallery : public Control {
public:
    EffectGallery();

private:
    void ready() override { _celebrate(); }
    Task<> _celebrate();

    // The declaration order is also the order in which the constructor adds these children, and so
    // what lies over what: the rays and `_behind` come before the content, `_before`, the ring and
    // the flash after it. The pointers are set later, in the constructor's body.
    SunRays& _rays;
    CelebrationFx& _behind;
    Center& _middle;
    Label* _title = nullptr;
    Row* _places = nullptr;
    CelebrationFx& _before;
    ShockwaveRing& _ring;
    ScreenFlash& _flash;
    ContainerCascade* _cascade = nullptr;
};

}

// The panel is added inside the first initializer because it has to come before the rays, or it
// would cover them.
EffectGallery::EffectGallery()
    : _rays((add<Panel>("Surface0").place(anchors::FULL), add<SunRays>())),
      _behind(add<CelebrationFx>()),
      _middle(add<Center>()),
      _before(add<CelebrationFx>()),
      _ring(add<ShockwaveRing>()),
      _flash(add<ScreenFlash>())
{
    place(anchors::FULL);
    // Only these three are stretched here. The ring and the rays are moved to the title in
    // _celebrate() instead.
    for (Control* full : std::initializer_list<Control*>{&_behind, &_middle, &_before})
        full->place(anchors::FULL);
    auto& column = _middle.add<Column>(32);
    _title = &column.add<Label>("Victoire !", "DisplayXL");
    _title->override_theme("text", Tokens::color("accent_primary"));
    _title->set_text_align(HorizontalAlign::CENTER);
    _places = &column.add<Row>(20);
    _places->set_horizontal(Align::CENTER);
    for (int seat : {1, 0, 3, 2})
        _places->add<Avatar>(Avatar::S60).set_seat_id(seat);
    // Added to the same row as the avatars, after them. MANUAL leaves the start to _celebrate(),
    // so the cascade can be played again.
    _cascade = &_places->add<ContainerCascade>();
    _cascade->trigger = ContainerCascade::MANUAL;
    _cascade->celebration = true;
    _cascade->effect = MotionPresets::STAMP;
    _cascade->stagger = 0.12;
    _cascade->item_seconds = 0.32;
    _cascade->use_finale_effect = true;
    _cascade->tilt_min_deg = 4;
    _cascade->tilt_max_deg = 10;
    auto& again = column.add<Button>("Récupérer", "CtaPrimary");
    again.set_horizontal(Align::CENTER);
    again.add<ClaimHalo>().set_active(true);
    again.pressed.connect(this, [this] { _celebrate(); });
    // Comes last, when the button is already below this node.
    ButtonJuice::attach(*this);
}

Task<> EffectGallery::_celebrate()
{
    // The title's centre and the screen's size are read below, so the layout needs a moment to
    // settle first.
    co_await frames(2);
    const Color gold = Tokens::color("accent_primary");
    const Vec2 title = _title->center();
    for (Control* effect : std::initializer_list<Control*>{&_ring, &_rays})
        effect->set_position(title);
    // Not awaited, so the avatars come in while the title is still on its way.
    _cascade->play();
    co_await MotionPresets::play_enter(*_title, MotionPresets::SLAM);
    _flash.flash(gold);
    _ring.play(gold, 24, 230);
    _rays.play(gold.with_alpha(0.4f));
    _before.confetti(title, 90, -90, 150);
    _before.glints(title, 24, {140, 40});
    // Falls across the whole width, from 0 to size().x, and starts 10 above the upper edge so that
    // the particles enter from outside the screen.
    _behind.shower(0, size().x, -10, 120, 2);
}

void add_effect_gallery()
{
    scenes::add<EffectGallery>("scenes/test/effects");
}
