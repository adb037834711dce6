// Converts an animation from a 3D program into the strike of a capture emote.
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "tools/gltf/gltf.h"

namespace {

constexpr const char* HELP =
    R"(Converts an animation from a 3D program (glTF: .glb or .gltf) into the strike of a capture emote.

    ./tool.sh convert_hammer_animation swing.glb     writes the lines for the emote's shape to build/hammer_strike.cfg

    --impact=SECONDS     the time of the impact, if it can't be found in the animation
    --landing=METRES     how far from the captor the head lands (0.2); "raw" keeps the place that the animator chose
    --target=FILE        writes to another file

The animation must turn a single node about the z axis, with the end of the handle at the node's position.
docs/looks.md describes the lines.
)";

constexpr float PIVOT_LIFT = 0.0894f; ///< from the node to the point that it turns about, along the handle
constexpr float HEAD_FORWARD = 0.13f; ///< from that point to the head
// Both tracks are read anew at this step, so the keys written lie 1/60 s apart however the
// animator spaced theirs; only the last step may be shorter.
constexpr double SAMPLE_STEP = 1. / 60;

// One moment of the strike. `position` is the point that the hammer turns about, PIVOT_LIFT from
// the node along the handle, not the node itself.
struct Sample {
    double time;
    Vec3 position;
    Quat turn;
    double angle; ///< of the handle, in degrees
};

struct Wishes {
    std::filesystem::path source, target = "build/hammer_strike.cfg";
    // Negative means that no time was given, so _convert looks for one; 0 counts as given.
    double impact = -1;
    float landing = 0.2f;
    bool is_raw = false;
};

int _fail(const std::string& why)
{
    fmt::print(stderr, "convert_hammer_animation : {}\n", why);
    return 1;
}

}

// Compared with the x and y of a quaternion, which hold the sine of half the angle: 0.02 is a tilt
// of about 2.3°.
constexpr float PLANAR = 0.02f; ///< rotations about x or y up to this are ignored

/// Some programs use another up axis, and animate an object that lies on its back. Returns the rotation that sets it
/// upright.
static Quat _to_upright(const Gltf::Track& turns)
{
    // The start alone decides. An object that begins at −90° about x has x = −0.71, so it counts
    // as lying. The 90° returned here cancels that tilt, because _sample multiplies it in on the
    // right, where it acts before the animated turn.
    const Quat first = turns.turn_at(0);
    const bool stands = std::max(std::abs(first.x), std::abs(first.y)) <= PLANAR;
    return stands ? Quat(1, 0, 0, 0) : glm::angleAxis(glm::radians(90.f), Vec3(1, 0, 0));
}

static std::vector<Sample> _sample(const Gltf::Track& places, const Gltf::Track& turns)
{
    const double length = std::max(places.times.back(), turns.times.back());
    const Quat axis_fix = _to_upright(turns);
    // The small deduction keeps a rounding error from adding a step of almost no length: 0.5 s
    // gives 30 steps and 31 samples, 0.51 s gives 31 steps. A length of 0 still gives one sample,
    // so the result is never empty.
    const int count = int(std::ceil(length / SAMPLE_STEP - 0.001));
    std::vector<Sample> samples;
    for (int i = 0; i <= count; i++) {
        const double time = i < count ? i * SAMPLE_STEP : length;
        Quat turn = turns.turn_at(time) * axis_fix;
        // A quaternion and its negative are the same rotation, but `angle` differs by 360° between
        // them. Keeping the sign close to the previous sample's lets a swing go from 170° to 190°
        // rather than jump to −170°.
        if (!samples.empty() && glm::dot(samples.back().turn, turn) < 0)
            turn = -turn;
        samples.push_back({time, places.place_at(time) + turn * Vec3(0, PIVOT_LIFT, 0), turn,
            glm::degrees(2. * std::atan2(double(turn.z), double(turn.w)))});
    }
    return samples;
}

/// Returns the time of the impact: the first rebound, or else the lowest point. Negative if the hammer never strikes.
static double _find_impact(const std::vector<Sample>& samples)
{
    // Both are in degrees. REBOUND is the rise from one sample to the next that must be exceeded,
    // so tiny jitter doesn't count.
    constexpr double LEAST_SWING = 10, REBOUND = 0.01;
    const auto apex = std::ranges::max_element(samples, {}, &Sample::angle);
    // The search for a rebound starts below half the apex, so that a wobble at the top isn't taken
    // for one: with an apex of 80° it begins under 40°.
    const auto strike =
        std::find_if(apex, samples.end(), [&](const Sample& sample) { return sample.angle < apex->angle / 2; });
    if (apex->angle < LEAST_SWING || strike == samples.end())
        return -1;
    // With angles of 20, 5 and 12, the rise after 5 makes that sample the impact.
    for (auto at = strike; at + 1 != samples.end(); ++at)
        if ((at + 1)->angle > at->angle + REBOUND)
            return at->time;
    // Of several equally low samples this is the first, so a hammer that stays down strikes when
    // it arrives.
    return std::ranges::min_element(strike, samples.end(), {}, &Sample::angle)->time;
}

/// Returns the rotation as degrees about y, x and z, applied in that order. Of the two possible results, it is the one
/// that is closer to `before`.
static Vec3 _angles(const Quat& turn, Vec3 before)
{
    const glm::mat3 m = glm::mat3_cast(turn);
    // The matrix is Ry · Rx · Rz and glm indexes it by column, then row, so m[2][1] is −sin x.
    // Rounding may push it just past ±1, where asin would give NaN; hence the clamp.
    const Vec3 one{
        std::asin(std::clamp(-m[2][1], -1.f, 1.f)), std::atan2(m[2][0], m[2][2]), std::atan2(m[0][1], m[1][1])};
    const float half = glm::radians(180.f);
    Vec3 best(0);
    float nearest = 1e9f;
    // (180° − x, y + 180°, z + 180°) is the same rotation. As asin stops at ±90°, a swing beyond
    // that needs this second form to continue without a jump.
    for (const Vec3 solution : {one, Vec3(half - one.x, one.y + half, one.z + half)}) {
        Vec3 degrees = glm::degrees(solution);
        // Adds or takes away whole turns to get near `before`: −175 after 170 becomes 185.
        degrees -= 360.f * glm::round((degrees - before) / 360.f);
        if (const float distance = glm::distance(degrees, before); distance < nearest) {
            nearest = distance;
            best = degrees;
        }
    }
    return best;
}

/// Returns the lines for the emote's record. Models there face −z, whereas the animator's face x.
static std::string _as_lines(const std::vector<Sample>& samples, double impact)
{
    const Quat ahead = glm::angleAxis(glm::radians(90.f), UP);
    std::string move = "move even", turn = "turn even";
    // Each result is the reference for the next sample, which keeps the written angles from
    // jumping by 360°.
    Vec3 angles(0);
    for (const Sample& sample : samples) {
        const Vec3 place = ahead * sample.position;
        // A position only needs turning, but a rotation must be wrapped from both sides to mean
        // the same motion in the new axes: the animator's turn about z becomes one about x.
        angles = _angles(ahead * sample.turn * glm::inverse(ahead), angles);
        const char* comma = &sample == &samples.front() ? "" : ",";
        // Adding 0 turns -0 into 0.
        const auto plain = [](float value, float grain) { return std::round(value / grain) * grain + 0.f; };
        move += fmt::format("{} {:.4f}: {:.4f} {:.4f} {:.4f}", comma, sample.time, plain(place.x, 1e-4f),
            plain(place.y, 1e-4f), plain(place.z, 1e-4f));
        turn += fmt::format("{} {:.4f}: {:.2f} {:.2f} {:.2f}", comma, sample.time, plain(angles.x, 1e-2f),
            plain(angles.y, 1e-2f), plain(angles.z, 1e-2f));
    }
    return fmt::format("    \"part Pivot\",\n    \"{}\",\n    \"{}\",\n    \"impact {:.4f}\",\n", move, turn, impact);
}

static int _convert(const Wishes& wishes)
{
    const Gltf source(wishes.source);
    if (!source.is_readable())
        return _fail(fmt::format("animation source introuvable ou illisible : {}", wishes.source.string()));
    const Gltf::Track places = source.first_track("translation"), turns = source.first_track("rotation");
    // _sample takes the last key of both tracks, so neither may be empty.
    if (places.is_empty() || turns.is_empty())
        return _fail(fmt::format("la source doit porter une piste de position ET une piste de rotation "
                                 "(trouvé : position={}, rotation={})",
            places.is_empty() ? -1 : 0, turns.is_empty() ? -1 : 0));
    auto samples = _sample(places, turns);
    fmt::print("Source : {} — {:.3f} s, piste « {} » (position: {} clés, rotation: {} clés)\n", wishes.source.string(),
        samples.back().time, places.node, places.times.size(), turns.times.size());
    // Measured after the correction by _to_upright. A tilt only leads to a warning: it is still
    // written to the file, but `angle` leaves it out.
    float out_of_plane = 0;
    for (const Sample& sample : samples)
        out_of_plane = std::max({out_of_plane, std::abs(sample.turn.x), std::abs(sample.turn.y)});
    if (out_of_plane > PLANAR)
        fmt::print(stderr,
            "le geste n'est pas plan (composante hors-Z : {:.3f}) : l'impact est cherché sur l'angle autour de Z "
            "seulement.\n",
            out_of_plane);

    const double impact = wishes.impact >= 0 ? wishes.impact : _find_impact(samples);
    if (impact < 0)
        return _fail("impact introuvable automatiquement : relancer avec --impact=SECONDES");
    // A given time may fall between two samples, so the nearest one stands for it: 0.5167 s for
    // 0.51 s.
    const Sample& struck =
        *std::ranges::min_element(samples, {}, [&](const Sample& sample) { return std::abs(sample.time - impact); });
    fmt::print("Impact posé à {:.4f} s{} (l'angle du manche passe de {:.1f}° au sommet à {:.1f}° au point bas).\n",
        impact, wishes.impact >= 0 ? " (imposé)" : "", std::ranges::max(samples, {}, &Sample::angle).angle,
        struck.angle);
    if (wishes.is_raw)
        fmt::print("Atterrissage : repère de l'animateur conservé (--landing=raw), aucun décalage.\n");
    else {
        // The head's place must be taken before the loop moves the samples, `struck` among them.
        // With the pivot at x = 0.35 and the handle at 0°, the head is at 0.48, so a landing of
        // 0.2 shifts every sample by −0.28. Only x changes.
        const float head = struck.position.x + (struck.turn * Vec3(HEAD_FORWARD, 0, 0)).x,
                    shift = wishes.landing - head;
        for (Sample& sample : samples)
            sample.position.x += shift;
        fmt::print("Atterrissage : la tête retombait à {:.3f} m du pion capturant ; geste décalé de {:+.3f} m pour "
                   "qu'elle tombe à {:.2f} m.\n",
            head, shift, wishes.landing);
    }

    const auto& target = wishes.target;
    // A bare file name has no parent path, so it is written to the working directory.
    if (!Folder(target.has_parent_path() ? target.parent_path() : ".")
            .write(target.filename().string(), _as_lines(samples, impact)))
        return _fail(fmt::format("écriture impossible dans {} (erreur {})", target.string(), errno));
    fmt::print("Écrit : {} — {:.3f} s, {} clés par piste.\n", target.string(), samples.back().time, samples.size());
    // These two only serve the messages below; neither changes the file or the exit code.
    constexpr double CAPTURE_STAGING_SEC = 0.3, IMPACT_BUDGET_SEC = 0.8;
    fmt::print("Rythme : une capture bloque le jeu ≈ {:.2f} s (impact {:.2f} s + {:.1f} s de mise en scène).\n",
        impact + CAPTURE_STAGING_SEC, impact, CAPTURE_STAGING_SEC);
    if (impact > IMPACT_BUDGET_SEC)
        fmt::print(stderr,
            "impact à {:.2f} s : au-delà du repère ({:.1f} s). Ce n'est pas une erreur — c'est l'animation qui décide "
            "— mais chaque capture durera ≈ {:.2f} s.\n",
            impact, IMPACT_BUDGET_SEC, impact + CAPTURE_STAGING_SEC);
    return 0;
}

int main(int count, char** arguments)
{
    Wishes wishes;
    // Later arguments replace earlier ones. An unknown option prints the help and exits with 1,
    // --help with 0.
    for (const std::string argument : std::span(arguments + 1, arguments + count)) {
        const std::size_t sign = argument.find('=');
        const std::string name = argument.substr(0, sign),
                          value = sign == argument.npos ? "" : argument.substr(sign + 1);
        if (name == "--impact")
            wishes.impact = std::strtod(value.c_str(), nullptr);
        else if (name == "--landing") {
            // For "raw", strtof gives a landing of 0, which _convert then leaves unused.
            wishes.is_raw = value == "raw";
            wishes.landing = std::strtof(value.c_str(), nullptr);
        } else if (name == "--target")
            wishes.target = value;
        else if (argument.starts_with("-"))
            return fmt::print("{}", HELP), argument != "--help";
        else
            wishes.source = argument;
    }
    if (wishes.source.empty())
        return fmt::print("{}", HELP), 1;
    return _convert(wishes);
}
