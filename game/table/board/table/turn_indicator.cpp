/*
 * Keeps one flag and one ring of lamps and takes them from yard to yard as the match goes on. Game
 * events drive it: a started game places the pair at once, an ended turn runs a coroutine that
 * shrinks the pair, moves it and lets it grow again, and the end of the game hides it. The node
 * itself carries the position of the yard, while the tweens act on its two children, so the move
 * and the animations don't disturb each other.
 */
#include "game/table/board/table/turn_indicator.h"
#include "engine/scene/tree.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/table/board_meshes.h"
#include "game/table/board/table/board_root.h"
#include <glm/gtc/constants.hpp>

static constexpr float HEIGHT_OFFSET = 0.02f;
static constexpr float FLAG_HEIGHT = 0.14f;
static constexpr float FLAG_SIZE = 0.115f;
static constexpr float FLAG_PIXELS = 64;
// The ring turns for 4 * 61 / 30, about 8.1 s, and the flag floats for 4 * (1 + 1) = 8 s, so both
// come to rest at nearly the same time.
static constexpr double LOOP_SECONDS = 61 / 30.0;
static constexpr int LOOPS = 4;
static constexpr int LAMPS = 18;
static constexpr float LEVITATE_AMPLITUDE = 0.05f;
static constexpr double LEVITATE_HALF_DURATION = 1;
static constexpr double SINK_DURATION = 0.18;
static constexpr double RISE_DURATION = 0.18;
static constexpr float SINK_OFFSET = 0.3f;

/// A ring of lamps around the yard's pawns, as on a merry-go-round.
static std::shared_ptr<Mesh> _glow_mesh()
{
    return mesh("turn glow", [](MeshBuilder& b) {
        constexpr float RADIUS = board_meshes::HOME_RADIUS;
        b.surface("glow",
            std::make_shared<Material>(Look{.shading = Shading::UNSHADED, .transparency = Transparency::BLEND}));
        const Color light = Color::hex("#FFF8E0");
        // The two bands meet at RADIUS with the same alpha of 0.85, so there is no seam where the
        // outer fade begins.
        add_glow(b, RADIUS, RADIUS + 0.12f, light.with_alpha(0.85f), light.with_alpha(0));
        add_glow(b, RADIUS - 0.06f, RADIUS, light.with_alpha(0), light.with_alpha(0.85f));
        for (int i = 0; i < LAMPS; i++) {
            const float angle = glm::two_pi<float>() * float(i) / LAMPS;
            b.at(Vec3(std::cos(angle), 0, std::sin(angle)) * RADIUS);
            b.color(Color::hex("#FFC02E")).corners(8).disc(i % 2 ? 0.015f : 0.024f);
        }
    });
}

TurnIndicator::TurnIndicator() : _flag(add<Text3D>()), _glow(add<MeshInstance>(_glow_mesh()))
{
    set_name("TurnIndicator");
    _flag.set_name("FlagLabel");
    auto picture = _flag.picture();
    // Makes a glyph of 64 pixels 0.115 units high, whatever resolution FLAG_PIXELS asks for.
    picture.pixel_size = FLAG_SIZE / FLAG_PIXELS;
    picture.facing = Facing::CAMERA;
    _flag.set_picture(picture);
    _flag.set_position({0, FLAG_HEIGHT, 0});
    _glow.set_casts_shadow(false);
}

void TurnIndicator::ready()
{
    auto& events = service<GameEvents>();
    hide();
    events.game_started.connect(this, &TurnIndicator::_show_for);
    events.turn_ended.connect(this, [this](int, int next) { _pass_to(next); });
    events.game_over.connect(this, [this] { hide(); });
}

void TurnIndicator::_show_for(int seat)
{
    show();
    _stand_at(seat);
    _float();
}

void TurnIndicator::_stand_at(int seat)
{
    const auto* board = above<BoardRoot>();
    if (!board || !BoardConfig::is_seat(seat))
        return;
    set_position(static_cast<Node3D&>(board->yard_anchors_root.child(seat)).position() + UP * HEIGHT_OFFSET);
    const Color color = PlayerPalette::shared().main(seat);
    _flag.set_writing({.text = "▼", .font_size = FLAG_PIXELS, .color = color, .outline = 12, .outline_color = Color()});
}

/// Waits until the board has shown the whole turn.
Task<> TurnIndicator::_pass_to(int seat)
{
    // Makes earlier calls outdated, so if several turns end during the wait, the older ones give
    // up here and the latest goes on.
    const auto turn = _turns.begin();
    if (!co_await service<TurnManager>().all_shown() || !turn.is_current())
        co_return;
    _passing.kill();
    _floating.kill();
    if (!Motion::reduced()) {
        tween(_flag).height(FLAG_HEIGHT - SINK_OFFSET).scale(0.01f).over(SINK_DURATION).curve(EXPO_IN);
        _passing = tween(_glow).scale(0.01f).over(SINK_DURATION).curve(EXPO_IN);
        const Tween passing = _passing;
        // The flag sinks for the same time as the ring, so waiting for the ring covers both. The
        // copy keeps this wait on its own tween if the member is replaced meanwhile.
        co_await passing;
        tween(_flag).height(FLAG_HEIGHT).scale(1).over(RISE_DURATION).curve(EXPO_OUT);
        _passing = tween(_glow).scale(1).over(RISE_DURATION).curve(EXPO_OUT);
    }
    // Nothing suspends between the start of the rise and this move, so the pair is still tiny when
    // it appears in the new yard.
    _stand_at(seat);
    const Tween passing = _passing;
    co_await passing;
    _float();
}

void TurnIndicator::_float()
{
    if (!Motion::loops())
        return;
    _turning.kill();
    _glow.set_rotation(Vec3(0));
    // Two of 18 lamps are 40 degrees. As large and small lamps alternate, the ring looks the same
    // after that angle, and the jump back at the start of a loop can't be seen.
    _turning = tween(_glow).heading(glm::two_pi<float>() * 2 / LAMPS).over(LOOP_SECONDS).loops(LOOPS);
    _floating.kill();
    _floating = tween(_flag)
                    .height(FLAG_HEIGHT + LEVITATE_AMPLITUDE)
                    .over(LEVITATE_HALF_DURATION)
                    .curve(SINE_IN_OUT)
                    .then()
                    .height(FLAG_HEIGHT)
                    .over(LEVITATE_HALF_DURATION)
                    .curve(SINE_IN_OUT)
                    .loops(LOOPS);
}
