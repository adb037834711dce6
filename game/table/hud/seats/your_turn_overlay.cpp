/*
 * Announces a turn with a banner and a glow along the screen's edges. Events put a seat into
 * `_pending_seat`, and `_present` shows it once the board has finished the turn before and the
 * seat may roll. It can therefore be called at any time: it takes the seat out when it shows it,
 * so a turn is announced once. The banner leaves after a while or on a roll, while the glow stays
 * until the turn state moves on. Each effect keeps its running tween, which is killed before the
 * next one starts.
 */
#include "game/table/hud/seats/your_turn_overlay.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/gpu/shader.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/dice/board_dice_3d.h"

namespace {

/// A glow along all four edges of the screen, whose brightness is the control's opacity.
class EdgeGlow : public Control {
public:
    EdgeGlow()
    {
        place(anchors::FULL);
        set_pointer_mode(PointerMode::IGNORE);
    }
    void set_color(Color color)
    {
        _color = color;
        queue_redraw();
    }

private:
    /// Draws four bands, so that the middle of the screen costs nothing.
    void draw(Canvas& canvas) override
    {
        // Created at the first draw and shared by all later ones. `corner` turns a place in a band
        // into a place on the whole control, so the four bands join without a seam. At the edge,
        // `t` is 1 and the glow opaque; halfway into the band, `t` is 0.5, the opacity 0.25 and
        // the share of white 0.05.
        static const std::shared_ptr<Shader> GLOW = make_canvas_shader("edge glow", R"(
            uniform vec2 whole;
            uniform vec2 corner;
            uniform vec3 glow;
            uniform float thickness;
            vec4 paint()
            {
                vec2 place = corner + uv * size;
                vec2 edge = min(place, whole - place);
                float t = clamp(1.0 - min(edge.x, edge.y) / thickness, 0.0, 1.0);
                return vec4(mix(glow, vec3(1.0), t * t * t * 0.4), t * t);
            })");
        constexpr float BAND = YourTurnOverlay::EDGE_THICKNESS;
        const Vec2 whole = size();
        // The side bands fill the room between the upper and the lower one, so the corners aren't
        // drawn twice. On a control lower than two bands, they have no height.
        const float height = std::max(whole.y - 2 * BAND, 0.f);
        GLOW->set("whole", whole);
        GLOW->set("glow", Vec3(_color.r, _color.g, _color.b));
        GLOW->set("thickness", double(BAND));
        for (const Rect& band : {Rect{{0, 0}, {whole.x, BAND}}, {{0, whole.y - BAND}, {whole.x, BAND}},
                 {{0, BAND}, {BAND, height}}, {{whole.x - BAND, BAND}, {BAND, height}}}) {
            GLOW->set("corner", band.position);
            canvas.shaded(GLOW, band);
        }
    }

    Color _color;
};

}

YourTurnOverlay::YourTurnOverlay()
    : _glow(add<EdgeGlow>()),
      _banner(add_part<PanelBox>(*this, "Banner")),
      _banner_label(_banner.add<Label>("", "TitleM"))
{
    set_name("YourTurnOverlay");
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    _banner.set_pointer_mode(PointerMode::IGNORE);
    _banner.set_grow(Grow::BOTH, Grow::END);
    _banner_label.set_text_align(HorizontalAlign::CENTER);
    _banner_label.override_theme("outline", Color{0, 0, 0, 0.6f});
    _banner_label.override_theme("outline_size", 4.f);
    _reset();
}

void YourTurnOverlay::ready()
{
    auto& events = service<GameEvents>();
    // Resets first, as the reset would otherwise clear the seat that was just queued.
    events.game_started.connect(this, [this](int seat) {
        _reset();
        _queue(seat);
    });
    events.turn_ended.connect(this, [this](int, int next) {
        _stop_glow();
        _queue(next);
    });
    // The next seat may be queued before its turn can be rolled, so the change to WAITING_FOR_ROLL
    // tries again. Any other state ends the glow.
    events.turn_state_changed.connect(this, [this](TurnState, TurnState state) {
        if (state == TurnState::WAITING_FOR_ROLL)
            _present();
        else
            _stop_glow();
    });
    events.seat_handed_to_ai.connect(this, [this](int seat) {
        if (seat != service<TurnManager>().active_player())
            return;
        // Without this, an announcement that still waits for the board would appear for a seat
        // that the AI now plays.
        _pending_seat = -1;
        _stop_glow();
        _dismiss_banner();
    });
    events.dice_rolled.connect(this, &YourTurnOverlay::_dismiss_banner);
    // Also called when the board becomes busy; `_present` then returns and keeps the seat for the
    // next change.
    events.presentation_busy_changed.connect(this, &YourTurnOverlay::_present);
    events.game_over.connect(this, &YourTurnOverlay::_reset);
}

void YourTurnOverlay::resize()
{
    // Despite its name, BANNER_MIN_WIDTH is the upper limit here: a narrower screen reduces the
    // minimum width to what the gutters leave, and not below 0.
    const float width = std::min(BANNER_MIN_WIDTH, std::max(size().x - 2 * BANNER_SIDE_GUTTER, 0.f));
    _banner.set_minimum_size({width, BANNER_HEIGHT});
    _place_banner();
}

void YourTurnOverlay::keep_below(float top)
{
    // Lays the banner out again only if the limit has changed.
    if (std::exchange(_upper_end, top) != top)
        _place_banner();
}

/// Places the banner in the upper part of the screen, but never over the seats or the dice that it calls for.
void YourTurnOverlay::_place_banner()
{
    constexpr float GAP = 4;
    float top = std::max(BANNER_TOP_RATIO * size().y, _upper_end);
    // The tree can only be searched once the overlay is in it. Without dice, the covered area is
    // empty and the banner keeps its place.
    const auto* dice = is_in_tree() ? BoardDice3D::find_active(tree()) : nullptr;
    const Rect covered = dice ? dice->resting_rect() : Rect();
    const Vec2 needed = _banner.minimum_size();
    const Rect place{{(size().x - needed.x) / 2, top}, needed};
    if (!place.intersection(covered).is_empty()) {
        // Takes the nearer place, but the upper one only if it stays below the seats. With the
        // banner at 100 and 60 high, and dice from 120 to 200, above is 56 and below is 204. Above
        // is nearer, 44 against 104, but if `_upper_end` is 80, the banner goes to 204.
        const float above = covered.position.y - GAP - needed.y, below = covered.end().y + GAP;
        const bool is_above_nearer = above >= _upper_end && top - above < below - top;
        top = is_above_nearer ? above : below;
    }
    _banner.place(anchors::TOP, {0, top, 0, top});
}

/// Players who have rolled want to see the result.
void YourTurnOverlay::_dismiss_banner()
{
    if (!_banner.is_visible())
        return;
    // Ends the running announcement, so that its later steps don't work against this fade.
    _announcing.kill();
    _announcing =
        tween(_banner).opacity(0).over(Motion::dur(BANNER_EXIT_SEC)).curve(SINE_IN).call([this] { _banner.hide(); });
}

Control& YourTurnOverlay::banner() const
{
    return _banner;
}

float YourTurnOverlay::glow_level() const
{
    return _glow.is_visible() ? _glow.opacity() : 0;
}

void YourTurnOverlay::_reset()
{
    // Clears the seats and ends both effects at once, without a fade. The constructor uses it for
    // the initial state, too.
    _pending_seat = _glowing_seat = -1;
    _glowing.kill();
    _announcing.kill();
    _glow.hide();
    _banner.hide();
}

// ---------------------------------------------------------------------------------------------------------------------

bool YourTurnOverlay::announces_seat(int seat)
{
    const auto& setup = service<GameSetup>();
    // The seat is checked first, so -1 never reaches the setup. Online, only this device's seats
    // are announced; otherwise each seat that isn't played by the AI.
    return BoardConfig::is_seat(seat)
        && (setup.mode == GameSetup::ONLINE ? setup.is_local_seat(seat) : !setup.is_ai(seat));
}

std::string YourTurnOverlay::banner_text(int seat)
{
    return service<GameSetup>().is_same_device_multiplayer()
        ? tr("AU TOUR DU CAMP %s", upper(PlayerPalette::shared().player_name(seat)))
        : tr("C'EST TON TOUR");
}

void YourTurnOverlay::_queue(int seat)
{
    // A seat that isn't announced also clears the one before, so no outdated announcement is left
    // waiting.
    _pending_seat = announces_seat(seat) ? seat : -1;
    _present();
}

/// Waits until the board has shown the turn before. Does nothing if the player has already rolled.
void YourTurnOverlay::_present()
{
    const auto& turns = service<TurnManager>();
    // Returns without taking the seat out, so that a later event can still present it.
    if (_pending_seat < 0 || turns.is_presenting() || turns.state() != TurnState::WAITING_FOR_ROLL)
        return;
    // Taken out before the comparison: if the turn has moved on, the seat is dropped and can't
    // come up later.
    const int seat = std::exchange(_pending_seat, -1);
    if (seat != turns.active_player())
        return;
    _show_banner(seat);
    _start_glow(seat);
    if (service<GameSetup>().mode == GameSetup::ONLINE)
        Sounds::play("sfx_notification");
}

void YourTurnOverlay::_show_banner(int seat)
{
    const auto& palette = PlayerPalette::shared();
    StyleBox box = StyleBox::flat(palette.dark(seat).with_alpha(0.86f), 16);
    box.border = Sides::all(3);
    box.border_color = palette.light(seat);
    box.margin = Sides::both(20, 10);
    box.shadow_size = 18;
    box.shadow_color = palette.main(seat).with_alpha(0.55f);
    _banner.override_theme("panel", box);
    _banner_label.set_text(banner_text(seat));
    // Reduce the text until the longest colour fits on the narrowest phone.
    _banner_label.override_theme("text_size", BANNER_FONT_SIZE);
    // The text was set back to full size above, since the natural width would otherwise be that of
    // the last, perhaps reduced, text. If it is 400 wide and there is room for 300, the size
    // becomes three quarters, rounded down. A shorter text isn't enlarged.
    const float room = interface().size().x - BANNER_SIDE_GUTTER - box.margin.total().x;
    const float fitted = std::floor(BANNER_FONT_SIZE * room / _banner_label.natural_width());
    _banner_label.override_theme("text_size", std::min(BANNER_FONT_SIZE, fitted));

    tree().defer(*this, [this] { _place_banner(); }); // the dice are still on their way to the player
    _announcing.kill();
    _banner.show();
    _banner.set_opacity(0);
    // With reduced motion, the banner starts at its final scale, so the scale step below changes
    // nothing.
    _banner.set_scale(Motion::reduced() ? 1 : 0.8f);
    auto announcing = tween(_banner);
    announcing.opacity(1).over(Motion::dur(BANNER_ENTER_SEC)).curve(SINE_OUT);
    announcing.scale(1).over(Motion::dur(BANNER_ENTER_SEC)).curve(BACK_OUT);
    announcing.pause(BANNER_HOLD_SEC);
    announcing.opacity(0).over(Motion::dur(BANNER_EXIT_SEC)).curve(SINE_IN);
    announcing.call([this] { _banner.hide(); });
    _announcing = announcing;
}

/// The glow breathes a few times and then rests, so that a waiting match draws nothing.
void YourTurnOverlay::_start_glow(int seat)
{
    constexpr int BREATHS = 3;
    // Marks the glow as running, which `_stop_glow` needs to do anything.
    _glowing_seat = seat;
    static_cast<EdgeGlow&>(_glow).set_color(PlayerPalette::shared().main(seat));
    _glowing.kill();
    _glow.show();
    _glow.set_opacity(0);
    auto glowing = tween(_glow);
    glowing.opacity(GLOW_PEAK).over(Motion::dur(GLOW_FADE_IN_SEC)).curve(SINE_OUT).then();
    // Without looping motion, the glow settles at its resting level straight after the peak.
    if (!Motion::loops()) {
        glowing.opacity(GLOW_REST).over(Motion::dur(GLOW_FADE_OUT_SEC));
    } else {
        // Falls to rest once and then rises and falls for each breath: with 3 breaths, that makes
        // 7 half pulses after the fade-in. The last one ends at GLOW_REST, where the glow stays
        // until `_stop_glow`.
        glowing.opacity(GLOW_REST).over(GLOW_PULSE_HALF_SEC).curve(SINE_IN_OUT).then();
        for (int i = 0; i < BREATHS; i++) {
            glowing.opacity(GLOW_PEAK).over(GLOW_PULSE_HALF_SEC).curve(SINE_IN_OUT).then();
            glowing.opacity(GLOW_REST).over(GLOW_PULSE_HALF_SEC).curve(SINE_IN_OUT).then();
        }
    }
    _glowing = glowing;
}

void YourTurnOverlay::_stop_glow()
{
    // Several events of one turn can lead here. The first takes the seat, and the others return,
    // so the fade isn't started again.
    if (std::exchange(_glowing_seat, -1) < 0)
        return;
    _glowing.kill();
    auto fading = tween(_glow);
    // Fades from the current opacity, even in the middle of a breath, and hides the glow at the
    // end, after which `glow_level` returns 0.
    fading.opacity(0).over(Motion::dur(GLOW_FADE_OUT_SEC)).curve(SINE_IN);
    fading.call([this] { _glow.hide(); });
    _glowing = fading;
}
