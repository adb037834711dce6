/*
 * Turns the name of a move into a tween on a pawn's pivot, and floats a picture over the pawns
 * meanwhile. build puts the pivot at rest, works out the leaning directions as a Room, and lets
 * the function found in MOVES append its steps; a last call resets the pivot. The moves ask Room
 * for leans and widths, so one share limits how far they reach sideways. spawn_prop runs a tween
 * of its own, which deletes the prop at the end.
 */
#include "game/table/board/gestures/pawn_emote_moves.h"
#include "engine/images/codec.h"
#include "game/table/board/effects/emoji3d.h"
#include <glm/gtc/constants.hpp>

static constexpr float HOP_HEIGHT = 0.3f;
static constexpr float TURN = glm::two_pi<float>();

namespace {

/// The directions in which a pawn leans, and how far it can: `share` is 1 if nothing stands in the way.
struct Room {
    Vec3 ahead, aside;
    float share;

    // With a share of 0 the pawn stays upright, but it still hops, turns and stretches.
    Vec3 bend(float angle) const { return PawnEmoteMoves::lean(ahead, angle * share); }
    Vec3 sway(float angle) const { return PawnEmoteMoves::lean(aside, angle * share); }
    /// Returns a scale of this height and width, but less wide if there is no room.
    Vec3 shape(float width, float height) const
    {
        // Only widths above 1 can touch a neighbour, so only they shrink: with a share of 0.5, a
        // width of 1.2 becomes 1.1, while 0.9 stays 0.9.
        const float fitting = width > 1 ? std::lerp(1.f, width, share) : width;
        return {fitting, height, fitting};
    }
};

struct Move {
    std::string_view name;
    // In seconds, without the stagger. It is entered by hand and times the prop, so it has to
    // follow changes to the steps. For "dance": 3 × (0.16 + 0.14 + 0.1) + 0.18 + 0.08 + 0.04 =
    // 1.5.
    double duration;
    void (*play)(Node3DTween&, const Room&);
};

}

static void _dance(Node3DTween& pawn, const Room& room)
{
    for (const float side : {1.f, -1.f, 1.f}) {
        pawn.height(0.85f * HOP_HEIGHT).rotation(room.sway(0.42f * side) + UP * (0.7f * side));
        pawn.scale(room.shape(0.9f, 1.14f)).over(0.16).curve(QUAD_OUT).then();
        pawn.height(0).scale(room.shape(1.16f, 0.84f)).over(0.14).curve(QUAD_IN).then();
        pawn.scale(1).over(0.1).curve(SINE_OUT).then();
    }
    // Ends on a full turn, which looks the same as no turn, so the reset at the end causes no
    // visible jump. It also takes back the sway of the last hop.
    pawn.height(0.5f * HOP_HEIGHT).rotation(UP * TURN).over(0.18).curve(SINE_OUT).then();
    pawn.height(0).scale(room.shape(1.1f, 0.9f)).over(0.08).curve(QUAD_IN).then();
    pawn.scale(1).over(0.04).curve(SINE_OUT);
}

static void _tease(Node3DTween& pawn, const Room& room)
{
    const Vec3 bend = room.bend(0.4f);
    pawn.rotation(bend).scale(room.shape(1.05f, 0.95f)).over(0.16).curve(SINE_OUT).then();
    for (int i = 0; i < 4; i++) {
        // The bend is added to both yaw angles, because a rotation replaces the whole target;
        // without it the pawn would straighten up while it wiggles.
        pawn.rotation(bend + UP * 0.75f).height(0.3f * HOP_HEIGHT).scale(room.shape(0.95f, 1.08f));
        pawn.over(0.09).curve(SINE_IN_OUT).then();
        pawn.rotation(bend - UP * 0.75f).height(0).scale(room.shape(1.05f, 0.94f));
        pawn.over(0.09).curve(SINE_IN_OUT).then();
    }
    pawn.rotation(Vec3(0)).height(0.45f * HOP_HEIGHT).scale(room.shape(0.92f, 1.1f)).over(0.16).curve(QUAD_OUT).then();
    pawn.height(0).scale(1).over(0.18).curve(BOUNCE_OUT);
}

static void _shrug(Node3DTween& pawn, const Room& room)
{
    pawn.scale(room.shape(1.1f, 0.86f)).over(0.15).curve(QUAD_OUT).then();
    pawn.scale(room.shape(0.86f, 1.3f)).height(0.06f).over(0.18).curve(BACK_OUT).then();
    pawn.rotation(room.sway(0.32f)).over(0.25).curve(SINE_IN_OUT).then();
    pawn.rotation(room.sway(-0.32f)).over(0.3).curve(SINE_IN_OUT).then();
    pawn.rotation(Vec3(0)).height(0).scale(room.shape(1.12f, 0.88f)).over(0.2).curve(QUAD_IN).then();
    pawn.scale(1).over(0.25).curve(SINE_OUT);
}

static void _shush(Node3DTween& pawn, const Room& room)
{
    pawn.rotation(room.bend(0.5f)).scale(room.shape(0.95f, 1.08f)).over(0.2).curve(SINE_OUT).then();
    for (int i = 0; i < 3; i++) {
        pawn.scale(room.shape(0.93f, 1.14f)).rotation(room.bend(0.6f)).over(0.15).curve(SINE_OUT).then();
        pawn.scale(room.shape(0.97f, 1.05f)).rotation(room.bend(0.5f)).over(0.15).curve(SINE_IN).then();
    }
    pawn.rotation(Vec3(0)).scale(1).over(0.3).curve(BACK_OUT);
}

static void _bow(Node3DTween& pawn, const Room& room)
{
    pawn.height(0.04f).scale(room.shape(0.95f, 1.08f)).over(0.15).curve(SINE_OUT).then();
    pawn.height(0).rotation(room.bend(0.95f)).scale(1).over(0.35).curve(BACK_OUT);
    pawn.pause(0.4);
    pawn.rotation(Vec3(0)).over(0.25).curve(SINE_IN_OUT).then();
    pawn.height(0.45f * HOP_HEIGHT).scale(room.shape(0.94f, 1.08f)).over(0.14).curve(QUAD_OUT).then();
    pawn.height(0).scale(room.shape(1.1f, 0.9f)).over(0.12).curve(QUAD_IN).then();
    pawn.scale(1).over(0.06).curve(SINE_OUT);
}

static void _spin(Node3DTween& pawn, const Room& room)
{
    pawn.scale(room.shape(1.2f, 0.78f)).over(0.15).curve(QUAD_OUT).then();
    pawn.height(1.6f * HOP_HEIGHT)
        .scale(room.shape(0.85f, 1.25f))
        .rotation(UP * TURN)
        .over(0.38)
        .curve(QUAD_OUT)
        .then();
    // Angles are absolute: after the first turn on the way up, the second needs 2 × TURN to go on
    // in the same direction. A target of 0 would unwind it.
    pawn.height(0).scale(room.shape(0.9f, 1.15f)).rotation(UP * (2 * TURN)).over(0.38).curve(QUAD_IN).then();
    pawn.scale(room.shape(1.25f, 0.7f)).over(0.08).curve(QUAD_OUT).then();
    pawn.scale(room.shape(0.92f, 1.1f)).over(0.15).curve(SINE_IN_OUT).then();
    pawn.scale(1).over(0.16).curve(SINE_OUT);
}

/// Unknown moves are replaced by the first.
static constexpr Move MOVES[] = {{"dance", 1.5, _dance}, {"tease", 1.42, _tease}, {"shrug", 1.33, _shrug},
    {"shush", 1.4, _shush}, {"bow", 1.47, _bow}, {"spin", 1.3, _spin}};

static const Move& _find(std::string_view name)
{
    const auto* found = std::ranges::find(MOVES, name, &Move::name);
    return found == std::end(MOVES) ? MOVES[0] : *found;
}

bool PawnEmoteMoves::is_known_move(std::string_view move)
{
    // _find answers an unknown name with the first move, so the names have to be compared again to
    // tell the two cases apart.
    return _find(move).name == move;
}

double PawnEmoteMoves::duration_of(std::string_view move)
{
    return _find(move).duration;
}

Tween PawnEmoteMoves::build(Node3D& pivot, std::string_view move, const Stage& stage)
{
    // The moves assume a pivot at rest. An older tween on the same pivot should be killed before
    // this call, as SeatGestures does, or both would drive it.
    reset(pivot);
    auto pawn = tween(pivot);
    // The reduced form ignores the move, the stagger and the room.
    if (stage.is_reduced) {
        pawn.scale(1.12f).over(REDUCED_DURATION / 2).curve(SINE_OUT).then();
        pawn.scale(1).over(REDUCED_DURATION / 2).curve(SINE_IN);
    } else {
        const Vec3 flat = stage.toward * Vec3(1, 0, 1);
        // A pawn in the very middle has no direction to lean in, and normalizing a zero vector
        // would divide by 0, so it leans towards -Z.
        const Vec3 ahead = glm::dot(flat, flat) > 1e-6f ? glm::normalize(flat) : Vec3(0, 0, -1);
        pawn.pause(STAGGER_SECONDS * stage.index);
        // The second vector is `ahead` turned by a quarter on the board: (0, 0, -1) gives (1, 0,
        // 0).
        _find(move).play(pawn, {ahead, {-ahead.z, 0, ahead.x}, stage.room});
    }
    return pawn.call([&pivot] { reset(pivot); });
}

/// `picture` is the path of one of the game's own pictures, or an emoji.
static Sprite3D& _add_prop(Node& host, const std::string& picture, float height)
{
    constexpr char NAME[] = "EmoteProp";
    constexpr int PRIORITY = 11;
    constexpr float MARGINS = 1.6f; // only the game's own pictures have margins
    if (!picture.ends_with(".png"))
        return add_emoji(host, NAME, picture, height, PRIORITY);
    auto& prop = host.add<Sprite3D>();
    prop.set_name(NAME);
    const auto texture = std::make_shared<Texture>(load_image(picture), TextureOptions{.has_mipmaps = true});
    // The texture's full height is made 1.6 times the wanted height, to make up for the margins.
    // At 0.34 that is 0.544, or 0.002125 per pixel for a picture 256 pixels high.
    prop.set_picture({.texture = texture,
        .pixel_size = MARGINS * height / float(std::max(texture->height(), 1)),
        .facing = Facing::CAMERA,
        .is_seen_through_walls = true,
        .priority = PRIORITY});
    return prop;
}

Node3D* PawnEmoteMoves::spawn_prop(Node& host, const std::string& picture, Vec3 place, double duration)
{
    constexpr float PROP_HEIGHT = 0.34f, PROP_LIFT = 0.55f;
    // A host outside the tree also gives null.
    if (picture.empty() || !host.is_in_tree())
        return nullptr;
    Sprite3D& prop = _add_prop(host, picture, PROP_HEIGHT);
    prop.set_global_position(place + UP * PROP_LIFT);
    prop.set_scale(0);
    auto pop = tween(prop);
    pop.scale(1.2f).over(0.16).curve(BACK_OUT).then().scale(1).over(0.1);
    // Popping in and out takes 0.46 seconds, so subtracting 0.5 ends the prop just before
    // `duration`: 1.7 leaves a pause of 1.2 and 1.66 in total. The minimum of 0.1 keeps short
    // durations from giving a negative pause.
    pop.pause(std::max(duration - 0.5, 0.1));
    pop.scale(0).over(0.2).curve(BACK_IN).call([&prop] { prop.queue_free(); });
    // The host owns the prop, which deletes itself, so callers should hold the pointer weakly.
    return &prop;
}
