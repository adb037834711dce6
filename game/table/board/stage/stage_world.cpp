/*
 * Builds a complete little scene with a board, light, a camera and a pawn on each place of the
 * yards, and animates the pawns. The constructor creates everything once; later calls only change
 * it, so the same world can enter and leave the tree repeatedly. The shade is not part of this
 * world but lies on the pictures of the WorldView. Hops advance through advance_hop(), while the
 * exit before a match runs on tweens kept in _exits.
 */
#include "game/table/board/stage/stage_world.h"
#include "engine/base/random.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/world/world_picture.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_figure.h"
#include "game/table/board/pawns/pawn_looks.h"
#include "game/table/board/render_quality.h"

StageWorld::StageWorld()
    : _board(add<BoardRoot>()),
      _environment(add<Environment>()),
      _camera(add<Camera>()),
      _lamp(add<PointLight>())
{
    set_name("BoardStage");
    _lamp.set_position(LudoBoardLayout::CENTER + UP * 2.f);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        _add_pawns(seat);
}

void StageWorld::_add_pawns(int seat)
{
    const auto* yard = _board.yards_root.at<Node3D>(fmt::format("Player{}", seat));
    for (const Node3D* place : yard->all<Node3D>()) {
        auto look = scenes::build(PawnLooks::SCENES[std::size_t(seat)]);
        // The figure takes over the look that was built. Its number is the count of pawns so far,
        // so numbers run on from seat to seat.
        auto& pawn =
            _board.add<PawnFigure>(int(_pawns.size()), std::unique_ptr<Node3D>(static_cast<Node3D*>(look.release())));
        pawn.set_position(place->position());
        pawn.set_heading(PawnFigure::heading_from_direction(LudoBoardLayout::CENTER - place->position()));
        _pawns.push_back(&pawn);
    }
}

void StageWorld::light()
{
    _environment.set_settings(MatchScene::surroundings());
    // Without this service, the general surroundings set above stay in force.
    if (auto* quality = find_service<RenderQuality>())
        quality->apply_scene_quality(&_environment, &_board.key_light, &_board.fill_light);
}

void StageWorld::shade(float edges, float all)
{
    static constexpr Color NIGHT{0.1f, 0.15f, 0.35f};
    static constexpr std::pair<float, float> EDGES[] = {
        {0, 0.62f}, {0.22f, 0.12f}, {0.5f, 0}, {0.7f, 0.18f}, {1, 0.72f}};
    std::vector<WorldPicture::Tint> tints;
    // Both shades multiply the light that is left. At the height 1, with edges at 1 and all at
    // 0.78, 0.28 * 0.22 = 0.06 remains, so the colour is 94 percent NIGHT.
    for (const auto& [height, darkness] : EDGES)
        tints.push_back({height, Color().mixed(NIGHT, 1 - (1 - darkness * edges) * (1 - all))});
    _tint(tints);
    _lamp.set_light({.color = Color::hex("#FFB066"), .energy = 3.2f * edges, .range = 7});
}

void StageWorld::_tint(const std::vector<WorldPicture::Tint>& tints) const
{
    for (auto* picture : service<WorldView>().all<WorldPicture>())
        picture->set_tints(tints);
}

void StageWorld::leave()
{
    // The pictures belong to the WorldView and stay when this world goes, so the tints would
    // otherwise darken whatever is shown next.
    _tint({});
}

// ---------------------------------------------------------------------------------------------------------------------
// Pawns

void StageWorld::reset_pawns()
{
    // An exit that kept running would shrink its pawn again and hide it after the reset.
    for (Tween& exit : std::exchange(_exits, {}))
        exit.kill();
    _hopping = nullptr;
    for (PawnFigure* pawn : _pawns) {
        pawn->show();
        pawn->stand();
        pawn->set_size(1);
    }
}

void StageWorld::hide_pawns()
{
    for (PawnFigure* pawn : _pawns)
        pawn->hide();
}

void StageWorld::hop()
{
    // Only chooses the pawn and restarts the clock; advance_hop() moves it. There must be at least
    // one pawn.
    _hopping = _pawns[chance().below(std::uint32_t(_pawns.size()))];
    _hop_time = 0;
}

/// Doesn't use a tween, which would make every frame be drawn.
bool StageWorld::advance_hop(double seconds)
{
    constexpr float HOP_HEIGHT = 0.11f;
    constexpr double HOP_DURATION = 0.42, UP_DURATION = 0.45 * HOP_DURATION;
    if (!_hopping)
        return false;
    _hop_time += seconds;
    const double up = std::min(_hop_time / UP_DURATION, 1.0);
    // The pawn rises until 0.189 seconds and then falls until 0.42. At 0.189 it is at the full
    // 0.11; at the end both curves are 1 and cancel out, so it stands exactly on its place again.
    const double down = std::clamp((_hop_time - UP_DURATION) / (HOP_DURATION - UP_DURATION), 0.0, 1.0);
    _hopping->mesh_root.set_position(UP * HOP_HEIGHT * float(shape(up, QUAD_OUT) - shape(down, BOUNCE_OUT)));
    // The clamp yields exactly 1 at the end. This last step still counts as hopping.
    if (down == 1)
        _hopping = nullptr;
    return true;
}

void StageWorld::send_pawns_off(double delay)
{
    constexpr double PAWN_EXIT_STAGGER = 0.035, PAWN_EXIT_SEC = 0.34;
    constexpr float HEIGHT = 0.35f;
    reset_pawns();
    // Shuffles a copy, so that _pawns keeps its order.
    auto pawns = _pawns;
    for (std::size_t i = pawns.size(); i > 1; i--)
        std::swap(pawns[i - 1], pawns[chance().below(std::uint32_t(i))]);
    for (PawnFigure* pawn : pawns) {
        _exits.push_back(tween(pawn->mesh_root)
                .height(HEIGHT)
                .track<float>([pawn] { return pawn->size(); }, [pawn](float size) { pawn->set_size(size); }, 0.02f)
                .over(PAWN_EXIT_SEC)
                .delay(delay)
                .curve(BACK_IN)
                .call([pawn] { pawn->hide(); }));
        // With sixteen pawns and a first delay of 0.16, the last one starts at 0.685 seconds and
        // is gone at 1.025. _glide_until_ready() waits 1.05, so longer times here need a longer
        // wait there.
        delay += PAWN_EXIT_STAGGER;
    }
}
