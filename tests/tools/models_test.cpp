/*
 * Writes small glTF files, runs the tools that bake pawn skins and convert hammer animations, and
 * compares their results with sizes and angles worked out by hand. Model collects the numbers in
 * one byte string and describes them in a JSON document, which text() joins into a single file.
 * Boxes serve as skins, and _swing() uses the same builder for animations. Both tests also feed
 * the tools files that they must refuse.
 */
#include "engine/base/base64.h"
#include "engine/base/json.h"
#include "tests/tools/run_tool.h"
#include <cmath>

namespace {

/// Builds a file as 3D programs write it.
struct Model {
    /// Adds numbers and returns the index of their accessor.
    int numbers(const std::vector<float>& values, const char* type, std::size_t width)
    {
        // The offset is the length so far, so this entry must be added before the bytes are.
        document["bufferViews"].push_back({{"buffer", 0}, {"byteOffset", bytes.size()}});
        // `count` is in elements, not in floats: a box has 108 floats of width 3, thus 36 points.
        document["accessors"].push_back({{"bufferView", document["bufferViews"].size() - 1}, {"componentType", 5126},
            {"type", type}, {"count", values.size() / width}});
        bytes.append(reinterpret_cast<const char*>(values.data()), values.size() * sizeof(float));
        return int(document["accessors"].size()) - 1;
    }
    /// Adds a box around the origin, made of triangles without indices or normals.
    void box(float width, float height, const char* material, Json node = Json::object())
    {
        // The bits of a corner's number are its sides on x, y and z: corner 5 is binary 101, so it
        // lies at +x, −y, +z. The corners of each face run counterclockwise seen from outside,
        // which makes the volume positive.
        static constexpr int FACES[6][4] = {
            {0, 4, 6, 2}, {1, 3, 7, 5}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 2, 3, 1}, {4, 5, 7, 6}};
        std::vector<float> points;
        // Splits each face into the triangles 0-1-2 and 0-2-3. Shared corners are repeated because
        // there are no indices, which gives 6 × 6 = 36 points. The height applies to y, the width
        // to both x and z.
        for (const auto& face : FACES)
            for (const int corner : {0, 1, 2, 0, 2, 3})
                for (const int axis : {0, 1, 2})
                    points.push_back((face[corner] >> axis & 1 ? 0.5f : -0.5f) * (axis == 1 ? height : width));
        document["materials"].push_back({{"name", material}});
        Json primitive{
            {"attributes", {{"POSITION", numbers(points, "VEC3", 3)}}}, {"material", document["materials"].size() - 1}};
        document["meshes"].push_back({{"primitives", Json::array({primitive})}});
        node["mesh"] = document["meshes"].size() - 1;
        document["nodes"].push_back(node);
        // The scene lists its root nodes; a node that is neither there nor a child of one isn't
        // part of the scene.
        document["scenes"][0]["nodes"].push_back(document["nodes"].size() - 1);
    }
    std::string text()
    {
        // The buffer is embedded, so one file is enough. It is assigned and not appended, so
        // text() can be called again after more additions.
        document["buffers"] = Json::array({{{"uri", "data:application/octet-stream;base64," + to_base64(bytes)}}});
        return to_text(document);
    }

    Json document = Json::object();
    std::string bytes;
};

// Each test gets a folder of its own, which is removed with the fixture.
struct Models : testing::Test {
    ToolFolder folder;
};

}

/// Returns the enclosed volume, which is negative if the triangles face inwards.
static double _volume(const Json& surface)
{
    // Each triangle forms a tetrahedron with the origin, whose signed volume is a · (b × c) / 6.
    // For a closed surface the parts outside cancel out, so the origin needn't lie inside.
    double volume = 0;
    const auto corners = ints_in(surface, "triangles");
    const Json& numbers = surface["vertices"];
    for (std::size_t i = 0; i < corners.size(); i += 3) {
        // A vertex takes nine numbers that begin with its position, so y of vertex 2 is at 2 × 9 +
        // 1 = 19.
        double p[3][3];
        for (std::size_t k = 0; k < 3; k++)
            for (std::size_t axis = 0; axis < 3; axis++)
                p[k][axis] = numbers[std::size_t(corners[i + k]) * 9 + axis].get<double>();
        volume += (p[0][0] * (p[1][1] * p[2][2] - p[1][2] * p[2][1]) + p[0][1] * (p[1][2] * p[2][0] - p[1][0] * p[2][2])
                      + p[0][2] * (p[1][0] * p[2][1] - p[1][1] * p[2][0]))
            / 6;
    }
    return volume;
}

TEST_F(Models, BecomeSkinsOfTheRightSize)
{
    constexpr const char* BAKED = "game/shared/goods/records/models/horse.json";
    Model horse;
    // The scale of −1 mirrors the box, which turns its triangles inside out unless the tool
    // reverses them.
    horse.box(0.28f, 0.4f, "Body", {{"scale", {-1, 1, 1}}, {"translation", {0, 5, 0}}});
    horse.box(0.02f, 0.1f, "Accent_gold", {{"translation", {0, 5.25, 0}}});
    folder.write("horse.gltf", horse.text());
    ASSERT_EQ(folder.run(LUDO_BAKE_PAWN_SKINS " horse.gltf"), 0) << folder.log;
    // The boxes reach from y = 4.8 to 5.2 and from 5.2 to 5.3, so the model is 0.5 high and 0.28
    // wide. Half of that is 0.250 and 0.140. Each box has 12 triangles.
    EXPECT_TRUE(folder.has_said("échelle 0.500 — largeur 0.140, hauteur 0.250, 2 surface(s), 24 triangles"))
        << folder.log;
    const std::string written = folder.read(BAKED);
    const auto baked = parse_json(written);
    ASSERT_TRUE(baked);
    // The body of 0.28 × 0.4 × 0.28 at half size. A negative volume would mean that the triangles
    // face inwards.
    EXPECT_NEAR(_volume((*baked)["camp"]), 0.14 * 0.14 * 0.2, 1e-5) << "mirrored, but not inside out";
    EXPECT_NEAR(_volume((*baked)["accent"]), 0.01 * 0.01 * 0.05, 1e-6);
    // Heights are at 1, 10, 19 and so on. The lowest must be exactly 0, although the model floated
    // at 4.8. The start value of 1 lies above the whole baked model, which is 0.25 high.
    double lowest = 1;
    for (std::size_t i = 1; i < (*baked)["camp"]["vertices"].size(); i += 9)
        lowest = std::min(lowest, (*baked)["camp"]["vertices"][i].get<double>());
    EXPECT_EQ(lowest, 0);
    ASSERT_EQ(folder.run(LUDO_BAKE_PAWN_SKINS " horse.gltf"), 0);
    // Baking the same model again must give the same bytes.
    EXPECT_EQ(folder.read(BAKED), written);

    Model small, crown;
    small.box(0.1f, 0.1f, "");
    crown.box(0.1f, 0.1f, "ACCENT");
    folder.write("small.gltf", small.text());
    folder.write("crown.gltf", crown.text());
    // The node is its own child, and the accessor claims far more points than its buffer holds.
    // The tool must report this rather than go round in circles or read past the end.
    folder.write(
        "spoilt.gltf", R"({"scenes":[{"nodes":[0]}],"nodes":[{"mesh":0,"children":[0]}],"meshes":[{"primitives":[
        {"attributes":{"POSITION":0}}]}],"accessors":[{"bufferView":0,"componentType":5126,"type":"VEC3","count":99999}],
        "bufferViews":[{"buffer":0}],"buffers":[{"uri":"data:;base64,AAAA"}]})");
    // The good model comes last, to show that three failures before it don't stop the run. One
    // failure is still enough for exit code 1.
    EXPECT_EQ(folder.run(LUDO_BAKE_PAWN_SKINS " crown.gltf spoilt.gltf none.glb small.gltf"), 1);
    for (const char* words : {"aucune zone à la couleur du camp", "aucune géométrie dans spoilt.gltf",
             "modèle introuvable (none.glb)", "échelle 1.000", "1 skin(s) cuit(s), 3 échec(s)"})
        EXPECT_TRUE(folder.has_said(words)) << words << "\n" << folder.log;
}

/// Returns an animation of a handle that turns about z by these angles in degrees, as an animator's program writes it.
static std::string _swing(const std::vector<float>& times, const std::vector<float>& degrees, bool has_places = true,
    bool is_on_its_back = true)
{
    Model model;
    std::vector<float> turns, places;
    for (const float angle : degrees) {
        // A quaternion holds half the angle, hence 360 and not 180: 80 degrees become 40, or about
        // 0.698 radians.
        const float half = angle * 3.14159265f / 360, c = std::sqrt(0.5f); // then a quarter turn about x, backwards
        // The product of both turns, in the order x, y, z, w. At 0 degrees it is (−0.707, 0, 0,
        // 0.707), the quarter turn about x alone.
        if (is_on_its_back)
            turns.insert(
                turns.end(), {-c * std::cos(half), -c * std::sin(half), c * std::sin(half), c * std::cos(half)});
        else
            turns.insert(turns.end(), {0, 0, std::sin(half), std::cos(half)});
        places.insert(places.end(), {0, 0, 0});
    }
    // Both samplers share these times, so there must be as many angles as times.
    const int clock = model.numbers(times, "SCALAR", 1);
    Json animation{{"samplers", Json::array({{{"input", clock}, {"output", model.numbers(turns, "VEC4", 4)}}})},
        {"channels", Json::array({{{"sampler", 0}, {"target", {{"node", 0}, {"path", "rotation"}}}}})}};
    // Without this channel the converter has no places to read and must refuse the file.
    if (has_places) {
        animation["samplers"].push_back({{"input", clock}, {"output", model.numbers(places, "VEC3", 3)}});
        animation["channels"].push_back({{"sampler", 1}, {"target", {{"node", 0}, {"path", "translation"}}}});
    }
    model.document["animations"] = Json::array({animation});
    model.document["nodes"] = Json::array({{{"name", "Hammer"}}});
    return model.text();
}

TEST_F(Models, BecomeABlowThatHitsItsTarget)
{
    // The angle is lowest, at −80 degrees, after 0.5 s. No --impact is given, so the tool has to
    // find this moment itself.
    folder.write("swing.gltf", _swing({0, 0.3f, 0.5f, 0.6f, 1}, {0, 40, -80, -60, 0}));
    ASSERT_EQ(folder.run(LUDO_CONVERT_HAMMER_ANIMATION " swing.gltf"), 0) << folder.log;
    const std::string lines = folder.read("build/hammer_strike.cfg");
    // Each key has one colon, as in " 0.5000: -80.00 0.00 0.00".
    EXPECT_EQ(std::ranges::count(lines, ':'), 2 * 61);
    EXPECT_NE(lines.find("\"impact 0.5000\""), lines.npos) << lines;
    // The turn is about z in the model but comes out as the first of the three angles.
    EXPECT_NE(lines.find(" 0.5000: -80.00 0.00 0.00"), lines.npos) << "models face −z in the records\n" << lines;
    EXPECT_TRUE(folder.has_said("pour qu'elle tombe à 0.20 m")) << folder.log;
    folder.write("upright.gltf", _swing({0, 0.3f, 0.5f, 0.6f, 1}, {0, 40, -80, -60, 0}, true, false));
    ASSERT_EQ(folder.run(LUDO_CONVERT_HAMMER_ANIMATION " --target=upright.cfg upright.gltf"), 0) << folder.log;
    EXPECT_EQ(folder.read("upright.cfg"), lines) << "the animator's up axis doesn't matter";
    ASSERT_EQ(folder.run(LUDO_CONVERT_HAMMER_ANIMATION " --landing=raw --impact=0.9 --target=again.cfg swing.gltf"), 0);
    EXPECT_TRUE(folder.has_said("chaque capture durera ≈ 1.20 s")) << folder.log;

    // The first file rises to 9 degrees without a blow, so the tool asks for the moment. The
    // second has turns but no places.
    folder.write("still.gltf", _swing({0, 1}, {0, 9}));
    folder.write("turns.gltf", _swing({0, 1}, {40, 0}, false));
    EXPECT_EQ(folder.run(LUDO_CONVERT_HAMMER_ANIMATION " --target=none.cfg still.gltf"), 1);
    EXPECT_TRUE(folder.has_said("relancer avec --impact=SECONDES"));
    EXPECT_EQ(folder.run(LUDO_CONVERT_HAMMER_ANIMATION " --target=none.cfg turns.gltf"), 1);
    EXPECT_TRUE(folder.has_said("position=-1, rotation=0")) << folder.log;
    // read() returns an empty text for a missing file, so this proves that neither failed run has
    // written anything.
    EXPECT_EQ(folder.read("none.cfg"), "");
}
