// Checks models built from the records: pawns must fit their cells, emotes must move, and yards and arenas must not
// hide anything.
#include "engine/scene/tree.h"
#include "game/belongings/looks/pawn_skins.h"
#include "game/belongings/looks/toy.h"
#include "game/shared/goods/looks.h"
#include "game/shared/goods/shop_item_definition.h"
#include "game/table/board/table/board_root.h"
#include "game/table/nameplate/plate_frames.h"
#include "tools/validate_content/findings.h"

static void _check_skins(Findings& findings)
{
    // Bounds in the units of the model. The height's limit lies slightly above the 0.28 shown in
    // the message, and a foot may sink by 0.003, so tiny deviations don't count.
    constexpr float WIDEST = 0.17f, LOWEST = 0.1f, HIGHEST = 0.281f, SUNK = -0.003f;
    constexpr int MOST_TRIANGLES = 3300;
    for (const ShopItemDefinition* skin : ShopCatalog::shared().by_category(ShopItemDefinition::Category::SKIN)) {
        const auto worn = drawn_pawn_skin(skin->id, 1).mesh;
        // The measurements below all need a mesh, so an empty one is reported alone.
        if (!worn) {
            findings.fault("Skin « {} » : maillage vide. Sa « shape » a besoin d'une ligne « crown ».", skin->id);
            continue;
        }
        const Vec3 size = worn->bounds().size();
        // The larger of the two sides counts, as neighbours may stand on either: a pawn of 0.15 by
        // 0.18 is 0.18 wide and thus too wide.
        if (const float width = std::max(size.x, size.z); width > WIDEST)
            findings.fault("Skin « {} » : {:.3f} de large, {:.2f} au plus — deux pions voisins se toucheraient.",
                skin->id, width, WIDEST);
        if (size.y > HIGHEST)
            findings.fault("Skin « {} » : {:.3f} de haut — au-delà de {:.2f} un pion masque les cases derrière lui.",
                skin->id, size.y, HIGHEST);
        if (size.y < LOWEST)
            findings.fault(
                "Skin « {} » : {:.3f} de haut — plus bas que {:.1f}, on ne le saisit plus.", skin->id, size.y, LOWEST);
        if (worn->bounds().from.y < SUNK)
            findings.fault("Skin « {} » : son pied est à y = {:.3f} au lieu du sol.", skin->id, worn->bounds().from.y);
        // A board holds sixteen pawns, seen from a distance at which round shapes need at most sixteen corners.
        const auto played =
            std::ranges::find_if(worn->levels(), [](const auto& level) { return level.error > 0.001f; });
        // Takes the first level whose error exceeds 0.001, or the last one if none does. Errors of
        // 0, 0.0005 and 0.002 give level 2; errors of 0 and 0.0005 give level 1. The mesh must
        // have at least one level.
        const int level = int(std::min(played, worn->levels().end() - 1) - worn->levels().begin());
        if (const int triangles = worn->triangle_count(level); triangles > MOST_TRIANGLES)
            findings.fault("Skin « {} » : {} triangles, {} au plus. Moins de copies, ou « corners 8 ».", skin->id,
                triangles, MOST_TRIANGLES);
    }
}

static void _check_emotes(Findings& findings)
{
    for (const EmoteDefinition& emote : EmoteCatalog::shared().all()) {
        const ToyPlan* plan = Toy::plan_of(emote.id);
        if (!plan)
            continue; // drawn by code
        // Also true for a plan without parts, as all_of holds for an empty list.
        if (std::ranges::all_of(plan->parts, [](const ToyPlan::Part& part) { return part.tracks.empty(); }))
            findings.fault(
                "Émote « {} » : rien n'y bouge. Il lui faut une « part » avec « move », « turn » ou « grow ».",
                emote.id);
        // A negative impact means that the plan sets no such moment. Only captures are asked for
        // one, and its absence is just a doubt.
        if (emote.category == EmoteDefinition::Category::CAPTURE && plan->impact < 0)
            findings.doubt("Émote « {} » : pas de ligne « impact » — le jeu attendra la fin du geste.", emote.id);
    }
}

static void _check_frames(Findings& findings)
{
    // Frames are drawn by code rather than from a file, so plate_frame is asked whether it knows
    // the id.
    for (const auto* frame : CustomizationCatalog::shared().by_category(CosmeticItemDefinition::Category::FRAME))
        if (!frame->is_empty_choice() && !plate_frame(frame->id))
            findings.fault("Cadre « {} » : game/table/nameplate/plate_frames.cpp ne le dessine pas encore.", frame->id);
}

// ---------------------------------------------------------------------------------------------------------------------
// Around the pawns

/// Returns true if a part of `toy` stands between the point and a player who looks at the board from that side.
static bool _hides(const Toy& toy, Vec3 point, int side)
{
    constexpr float PITCH = 0.99f; // the camera's pitch in a match
    // Quarter turns: side 0 looks from +z, 1 from +x, 2 from -z and 3 from -x.
    const float around = 1.5707963f * float(side);
    // Runs from the point up towards the player, not from the camera down, so whatever it meets
    // lies in between. For side 1 the direction is about (0.55, 0.84, 0).
    const Ray ray{point, {std::sin(around) * std::cos(PITCH), std::sin(PITCH), std::cos(around) * std::cos(PITCH)}};
    // The ray is moved into each part's own space, which spares transforming the mesh. Parts that
    // cast no shadow don't count as hiding anything.
    return std::ranges::any_of(toy.all<MeshInstance>(), [&](const MeshInstance* part) {
        return part->mesh() && part->casts_shadow()
            && part->mesh()->hit(ray.moved(glm::inverse(part->global_transform())));
    });
}

/// Returns the cells along a yard and the heads of the pawns in it, relative to the middle of the yard.
static std::vector<Vec3> _points_around_yard()
{
    // Yields 16 points: six cells on each of two strips, and four heads.
    std::vector<Vec3> points;
    for (int i = 0; i < 6; i++)
        for (const bool is_across : {false, true}) {
            // `along` follows the yard's edge cell by cell, while `beside` stays on the line next
            // to the yard. Swapping them between x and z gives the second strip. The height of
            // 0.01 keeps the points just above the board.
            const float along = LudoBoardLayout::center_of({i, 0}).x - BoardRoot::HOME;
            const float beside = LudoBoardLayout::center_of({6, 0}).x - BoardRoot::HOME;
            points.push_back(is_across ? Vec3(along, 0.01f, beside) : Vec3(beside, 0.01f, along));
        }
    for (const float x : {-0.17f, 0.17f})
        for (const float z : {-0.17f, 0.17f})
            points.emplace_back(x, 0.2f, z);
    return points;
}

// Leaves the toy in the last pose that was tried, since it stops at the first point that is
// hidden.
static bool _hides_any(Toy& toy, const std::vector<Vec3>& points)
{
    constexpr int MOMENTS = 6;
    // Includes both ends, which makes seven poses: at 0, 1/6, 2/6 and so on up to the full length.
    for (int moment = 0; moment <= MOMENTS; moment++) {
        toy.pose(toy.plan().length * moment / MOMENTS);
        for (const Vec3 point : points)
            for (int side = 0; side < 4; side++)
                if (_hides(toy, point, side))
                    return true;
    }
    return false;
}

static void _check_yards(Tree& tree, Findings& findings)
{
    const std::vector<Vec3> points = _points_around_yard();
    for (const YardSkinDefinition& yard : YardSkinCatalog::shared().all())
        if (const ToyPlan* plan = Toy::plan_of(yard.id)) {
            // The toy stays at the root's origin, which matches the points, as they are relative
            // to the middle of a yard. The tree owns it, so it is released with queue_free. Toys
            // still waiting for that don't disturb the next yard, because _hides only looks at the
            // parts of the toy it is given.
            auto& toy = tree.root().add<Toy>(*plan, 1);
            if (_hides_any(toy, points))
                findings.fault(
                    "Yard « {} » : cache une case ou un pion, vu d'un des quatre côtés. Place ses objets sur les "
                    "deux bandes extérieures, plus bas ou plus loin.",
                    yard.id);
            toy.queue_free();
        }
}

/// Returns true if the place is needed by the board, or by the dice, which lie and roll beside it.
static bool _is_in_the_way(Vec3 place)
{
    // The board is a square up to 1.64 from the middle, and the dice get a strip along each side
    // of it. Height is ignored. (2, 0, 1) is in the way, but (2, 0, 1.5) lies in a free corner and
    // (2.3, 0, 0) beyond the dice.
    constexpr float BOARD = 1.64f, DICE = 2.25f, REACH = 1.25f;
    const float far = std::max(std::abs(place.x), std::abs(place.z)),
                near = std::min(std::abs(place.x), std::abs(place.z));
    return far <= BOARD || (far < DICE && near < REACH);
}

static void _check_arenas(Findings& findings)
{
    for (const ArenaSkinDefinition& arena : ArenaSkinCatalog::shared().all()) {
        const ToyPlan* plan = Toy::plan_of(arena.id);
        if (!plan)
            continue;
        // Stands outside the tree and isn't posed here, so an arena is judged as it is built, not
        // over its movement as yards are.
        const Toy toy(*plan);
        const bool is_in_the_way = std::ranges::any_of(toy.all<MeshInstance>(), [](const MeshInstance* part) {
            return part->mesh()
                && std::ranges::any_of(part->mesh()->levels().front().surfaces, [&](const Surface& surface) {
                       // Vertices are stored in the part's own space and have to be brought to the
                       // arena's before they can be compared with the board.
                       return std::ranges::any_of(surface.vertices,
                           [&](const Vertex& vertex) { return _is_in_the_way(part->to_global(vertex.position)); });
                   });
        });
        if (is_in_the_way)
            findings.fault("Arène « {} » : empiète sur le plateau ou sur la place des dés, large de 2.3.", arena.id);
    }
}

static void _check_shapes(Findings& findings)
{
    // Outlives all the checks below, as it owns the toys that _check_yards adds to it.
    Tree tree;
    _check_skins(findings);
    _check_emotes(findings);
    _check_frames(findings);
    _check_yards(tree, findings);
    _check_arenas(findings);
}

// Shares its name with the check of the records; both are static, so each stays within its own
// file.
static const ContentCheck CHECK(_check_shapes);
