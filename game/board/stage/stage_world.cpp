/*
 * Shows the board with its pawns as a backdrop and lays three shades over it: a lamp, dark edges
 * and an even fill. The constructor builds everything once; light, shade and hang_lamp then only
 * adjust it. _pawns points to figures that the board owns, and _motions holds the tweens that hop
 * and send_pawns_off start, so that reset_pawns can stop them.
 */
#include "game/board/stage/stage_world.h"
#include "engine/base/random.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/panel.h"
#include "game/board/match_scene.h"
#include "game/board/pawns/pawn_figure.h"
#include "game/board/pawns/pawn_looks.h"
#include "game/board/render_quality.h"
#include <glm/gtc/constants.hpp>

/// Over the board, under all screens.
static constexpr int SHADE_LAYER = -1;

namespace {

/// The warm light of a lamp right above the board.
class LampLight : public Control {
public:
    static constexpr float RADIUS = 100;

private:
    void draw(Canvas& canvas) override
    {
        static constexpr Color WARM{1, 0.62f, 0.25f, 0.22f};
        constexpr int CORNERS = 40;
        // Vertex 0 is the middle in full colour; the rim has alpha 0, so the light fades by
        // interpolation between them.
        std::vector<CanvasVertex> corners{{{}, {}, WARM}};
        std::vector<std::uint16_t> indices;
        for (int i = 0; i < CORNERS; i++) {
            const float angle = glm::two_pi<float>() * float(i) / CORNERS;
            corners.push_back({RADIUS * Vec2(std::cos(angle), 0.75f * std::sin(angle)), {}, WARM.with_alpha(0)});
            // Rim corner i is vertex i + 1. The modulo closes the fan: the last triangle, for i =
            // 39, is 0, 40, 1.
            for (const int corner : {0, i + 1, (i + 1) % CORNERS + 1})
                indices.push_back(std::uint16_t(corner));
        }
        canvas.push_shine();
        canvas.triangles(corners, indices);
        canvas.pop();
    }
};

/// Night that comes in from above and below.
class EdgeShade : public Control {
    void draw(Canvas& canvas) override
    {
        static constexpr std::pair<float, float> STOPS[] = {
            {0, 0.62f}, {0.22f, 0.12f}, {0.5f, 0}, {0.7f, 0.18f}, {1, 0.72f}};
        std::vector<CanvasVertex> corners;
        std::vector<std::uint16_t> indices;
        for (const auto& [height, opacity] : STOPS) {
            const auto first = std::uint16_t(corners.size());
            for (const float x : {0.f, size().x})
                corners.push_back({{x, height * size().y}, {}, {0.02f, 0.04f, 0.12f, opacity}});
            // Each stop adds a left and a right vertex. From the second stop on, two triangles
            // join them to the pair before: with first = 2 these are 0, 1, 2 and 2, 1, 3.
            if (first > 0)
                for (const int corner : {-2, -1, 0, 0, -1, 1})
                    indices.push_back(std::uint16_t(first + corner));
        }
        canvas.triangles(corners, indices);
    }
};

}

// The order of the members matters: _edges and _all are added to the layer that is found through
// _lamp.
StageWorld::StageWorld()
    : _board(add<BoardRoot>()),
      _environment(add<Environment>()),
      _camera(add<Camera>()),
      _lamp(add<Layer>(SHADE_LAYER).add<LampLight>()),
      _edges(_lamp.parent()->add<EdgeShade>()),
      _all(_edges.parent()->add<ColorFill>(Color{0.03f, 0.05f, 0.13f}))
{
    set_name("BoardStage");
    _edges.place(anchors::FULL);
    _all.place(anchors::FULL);
    // The shades cover the picture but must not catch the pointer, and they stay invisible until
    // shade() is called.
    for (Control* shade : std::initializer_list<Control*>{&_lamp, &_edges, &_all}) {
        shade->set_pointer_mode(PointerMode::IGNORE);
        shade->set_opacity(0);
    }
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        _add_pawns(seat);
}

void StageWorld::_add_pawns(int seat)
{
    const auto* yard = _board.yards.at<Node3D>(fmt::format("Player{}", seat));
    for (const Node3D* place : yard->all<Node3D>()) {
        // The cast needs a scene whose root is a Node3D, which holds for the pawn scenes, as they
        // build a MeshInstance. release() hands the look over to the figure.
        auto look = scenes::build(PawnLooks::SCENES[std::size_t(seat)]);
        auto& pawn =
            _board.add<PawnFigure>(int(_pawns.size()), std::unique_ptr<Node3D>(static_cast<Node3D*>(look.release())));
        pawn.set_position(place->position());
        // Each pawn faces the middle of the board.
        pawn.set_heading(PawnFigure::heading_of(LudoBoardLayout::CENTER - place->position()));
        _pawns.push_back(&pawn);
    }
}

void StageWorld::light()
{
    _environment.set_settings(MatchScene::surroundings());
    // Without a RenderQuality service the plain surroundings of the match remain.
    if (auto* quality = find_service<RenderQuality>())
        quality->apply_scene_quality(&_environment, &_board.key_light, &_board.fill_light);
}

void StageWorld::shade(float edges, float all)
{
    _lamp.set_opacity(edges);
    _edges.set_opacity(edges);
    _all.set_opacity(all);
}

void StageWorld::hang_lamp(Vec2 middle, float reach)
{
    _lamp.set_visual_offset(middle);
    // LampLight is drawn with a fixed radius of 100, so a reach of 250 becomes a scale of 2.5.
    _lamp.set_scale(reach / LampLight::RADIUS);
}

// ---------------------------------------------------------------------------------------------------------------------
// Pawns

void StageWorld::reset_pawns()
{
    // Comes before show(), as a send-off still under way would hide its pawn again at its end.
    for (Tween& motion : _motions)
        motion.kill();
    _motions.clear();
    for (PawnFigure* pawn : _pawns) {
        pawn->show();
        pawn->stand();
    }
}

void StageWorld::hide_pawns()
{
    for (PawnFigure* pawn : _pawns)
        pawn->hide();
}

void StageWorld::hop()
{
    constexpr float HEIGHT = 0.11f;
    constexpr double LENGTH = 0.42;
    // Needs at least one pawn to choose from.
    PawnFigure& pawn = *_pawns[chance().below(std::uint32_t(_pawns.size()))];
    // Of the 0.42, the way up takes 0.189 and the fall with its bounce 0.231.
    _motions = {tween(pawn.mesh_root)
            .height(HEIGHT)
            .over(0.45 * LENGTH)
            .curve(QUAD_OUT)
            .then()
            .height(0)
            .over(0.55 * LENGTH)
            .curve(BOUNCE_OUT)};
}

void StageWorld::send_pawns_off(double delay)
{
    constexpr double STAGGER = 0.035, LENGTH = 0.34;
    constexpr float HEIGHT = 0.35f;
    reset_pawns();
    // A copy is shuffled, so that _pawns keeps its order by seat.
    auto pawns = _pawns;
    for (std::size_t i = pawns.size(); i > 1; i--)
        std::swap(pawns[i - 1], pawns[chance().below(std::uint32_t(i))]);
    // Each pawn starts 0.035 after the one before: with a delay of 0.5, the fourth leaves at
    // 0.605. It is hidden only once its own flight is over.
    for (PawnFigure* pawn : pawns) {
        _motions.push_back(
            tween(pawn->mesh_root).height(HEIGHT).scale(0.02f).over(LENGTH).delay(delay).curve(BACK_IN).call([pawn] {
                pawn->hide();
            }));
        delay += STAGGER;
    }
}
