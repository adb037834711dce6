/*
 * Loads a glTF file and turns its binary data into triangles and keyframes on demand. The
 * constructor finds the JSON document and fills one buffer for each that it lists; parts and
 * first_track then only read them, following indices from one list to another. A wrong index leads
 * to an empty object instead of an error, so the lookups after it fall back on their defaults and
 * the damaged piece is left out. All numbers from the buffers pass through _numbers, which checks
 * the bounds before it reads.
 */
#include "tools/gltf/gltf.h"
#include "engine/base/base64.h"
#include "engine/files/folder.h"
#include <cstring>

/// Returns the entry of the list with that index, or an empty object if there is none.
static const Json& _entry(const Json& document, std::string_view list, std::int64_t index)
{
    // Static, because callers get a reference to it that has to outlive this call.
    static const Json NOTHING = Json::object();
    const Json& all = list_in(document, list);
    return index >= 0 && index < std::int64_t(all.size()) ? all[std::size_t(index)] : NOTHING;
}

/// Returns the chunks of a binary file: the document, then the first buffer. Each is preceded by its length and type.
static std::vector<std::string> _chunks(const std::string& file)
{
    std::vector<std::string> chunks;
    // The file header takes 12 bytes, and each chunk has 8 bytes before its data. If the first
    // chunk is 100 long, the next starts at 12 + 8 + 100 = 120. A length beyond the end of the
    // file gives a shortened chunk and ends the loop.
    for (std::size_t at = 12; at + 8 <= file.size();) {
        std::uint32_t length = 0;
        // Copied as the position may be unaligned. The file stores lengths with the low byte
        // first, and so must the machine.
        std::memcpy(&length, file.data() + at, sizeof length);
        chunks.push_back(file.substr(at + 8, length));
        at += 8 + std::size_t(length);
    }
    return chunks;
}

Gltf::Gltf(const std::filesystem::path& path)
{
    // Buffers are named relative to the model, so they are read from the same folder. A bare file
    // name has no parent, which stands for the current folder.
    const Folder folder(path.has_parent_path() ? path.parent_path() : ".");
    const std::string file = folder.read(path.filename().string()).value_or("");
    // A text file counts as a single chunk that holds the whole document.
    const auto chunks = file.starts_with("glTF") ? _chunks(file) : std::vector{file};
    auto document = parse_json(chunks.empty() ? "" : chunks.front());
    if (!document || !document->is_object())
        return;
    _document = std::move(*document);
    for (const Json& buffer : list_in(_document, "buffers")) {
        const std::string uri = text_in(buffer, "uri");
        const std::size_t data = uri.find(";base64,");
        // Without a URI, the data is the second chunk of the binary file. In a data URI, it starts
        // after the 8 characters of the marker. Otherwise the URI names a file. A buffer that
        // can't be read is still added, empty, so that the indices of the others stay right.
        _buffers.push_back(uri.empty() ? (chunks.size() > 1 ? chunks[1] : "")
                : data != uri.npos     ? from_base64(uri.substr(data + 8))
                                       : folder.read(uri).value_or(""));
    }
    _is_readable = true;
}

std::vector<float> Gltf::_numbers(int index, int& width) const
{
    // Component types as numbered by glTF. The signed ones are not listed, so they get a size of 0
    // and yield nothing.
    enum { BYTE = 5121, SHORT = 5123, INT = 5125, FLOAT = 5126 };
    static const std::map<std::string_view, int> WIDTHS{{"SCALAR", 1}, {"VEC2", 2}, {"VEC3", 3}, {"VEC4", 4}};
    const Json& accessor = _entry(_document, "accessors", index);
    const Json& view = _entry(_document, "bufferViews", int_in(accessor, "bufferView", -1));
    // A missing view gives -1, which becomes a huge unsigned number and fails the check against
    // the number of buffers.
    const std::size_t buffer = std::size_t(int_in(view, "buffer", -1));
    const auto found = WIDTHS.find(text_in(accessor, "type"));
    const auto kind = int_in(accessor, "componentType");
    const std::int64_t size = kind == BYTE ? 1 : kind == SHORT ? 2 : kind == INT || kind == FLOAT ? 4 : 0;
    if (found == WIDTHS.end() || size == 0 || buffer >= _buffers.size())
        return {};
    width = found->second;
    // Without a stride, the rows follow each other directly: 12 bytes for three floats.
    const std::int64_t count = int_in(accessor, "count"), stride = int_in(view, "byteStride", size * width),
                       from = int_in(view, "byteOffset") + int_in(accessor, "byteOffset");
    const std::string& bytes = _buffers[buffer];
    const auto end = std::int64_t(bytes.size());
    // Limiting the count and the stride first keeps their product from overflowing. The last row
    // needs only its own bytes, not a full stride: 10 rows of three packed floats take 9 * 12 + 12
    // = 120 bytes.
    if (count <= 0 || count > end || stride < size * width || stride > 255 || from < 0 || from > end
        || from + (count - 1) * stride + size * width > end)
        return {};
    std::vector<float> numbers;
    for (std::int64_t row = 0; row < count; row++)
        for (std::int64_t column = 0; column < width; column++) {
            const char* place = bytes.data() + from + row * stride + column * size;
            // Starts at zero because one or two bytes only fill the low end. For floats, the same
            // four bytes are then read as a real number. Integers are not scaled: a byte of 255
            // gives 255.
            std::uint32_t whole = 0;
            std::memcpy(&whole, place, std::size_t(size));
            float real = 0;
            std::memcpy(&real, &whole, sizeof real);
            numbers.push_back(kind == FLOAT ? real : float(whole));
        }
    return numbers;
}

std::vector<Vec3> Gltf::_points(int accessor) const
{
    int width = 0;
    const auto numbers = _numbers(accessor, width);
    std::vector<Vec3> points;
    for (std::size_t i = 0; width == 3 && i + 2 < numbers.size(); i += 3)
        points.emplace_back(numbers[i], numbers[i + 1], numbers[i + 2]);
    return points;
}

// ---------------------------------------------------------------------------------------------------------------------
// Shapes

Gltf::Part Gltf::_part(const Json& primitive) const
{
    const Json& material = _entry(_document, "materials", int_in(primitive, "material", -1));
    const Json& attributes = dictionary_in(primitive, "attributes");
    Part part{.material = text_in(material, "name"),
        .positions = _points(int32_in(attributes, "POSITION", -1)),
        .normals = _points(int32_in(attributes, "NORMAL", -1))};
    // A fourth number, the opacity, is ignored. Without a valid list, the part keeps its default
    // colour.
    const Json& color = list_in(dictionary_in(material, "pbrMetallicRoughness"), "baseColorFactor");
    if (color.size() >= 3 && std::ranges::all_of(color, &Json::is_number))
        part.color = Color(color[0].get<float>(), color[1].get<float>(), color[2].get<float>());
    // Drops all normals rather than pairing some of them with the wrong positions.
    if (part.normals.size() != part.positions.size())
        part.normals.clear();
    int width = 0;
    for (const float index : _numbers(int32_in(primitive, "indices", -1), width))
        part.triangles.push_back(std::uint32_t(index));
    // Looks for the key, not for an empty result: indices that are present but unreadable must
    // leave the part without triangles. Without the key, each three positions in a row make a
    // triangle.
    if (!primitive.contains("indices"))
        for (std::uint32_t i = 0; i < part.positions.size(); i++)
            part.triangles.push_back(i);
    // Drops an incomplete triangle at the end: 7 indices become 6.
    part.triangles.resize(part.triangles.size() / 3 * 3);
    // A single index out of range discards all triangles, so users of a part can look up positions
    // without a check. _collect then skips the part.
    if (std::ranges::any_of(part.triangles, [&](std::uint32_t index) { return index >= part.positions.size(); }))
        part.triangles.clear();
    return part;
}

static Mat4 _place_of(const Json& node)
{
    // Copies the numbers only if the list has the right length and holds nothing else. Otherwise
    // the target keeps its default, such as no rotation.
    const auto read = [&](std::string_view name, float* numbers, std::size_t count) {
        const Json& list = list_in(node, name);
        if (list.size() != count || !std::ranges::all_of(list, &Json::is_number))
            return false;
        for (std::size_t i = 0; i < count; i++)
            numbers[i] = list[i].get<float>();
        return true;
    };
    Mat4 place(1);
    // glTF and glm both store matrices column by column, so the 16 numbers can be copied straight
    // through.
    if (read("matrix", &place[0][0], 16))
        return place;
    Vec3 position(0), scale(1);
    Vec4 turn(0, 0, 0, 1);
    read("translation", &position.x, 3);
    read("rotation", &turn.x, 4);
    read("scale", &scale.x, 3);
    // The scale applies first, then the rotation, then the translation. The file puts w last,
    // whereas the quaternion takes it first.
    return glm::scale(glm::translate(Mat4(1), position) * glm::mat4_cast(Quat(turn.w, turn.x, turn.y, turn.z)), scale);
}

void Gltf::_collect(int index, const Mat4& place, int depth, std::vector<Part>& parts) const
{
    constexpr int DEEPEST = 100, TRIANGLES = 4;
    const Json& node = _entry(_document, "nodes", index);
    if (depth > DEEPEST)
        return; // the nodes contain each other
    // The parent's transform stands on the left, so the node's own applies first. The children get
    // the product.
    const Mat4 own = place * _place_of(node);
    for (const Json& primitive : list_in(_entry(_document, "meshes", int_in(node, "mesh", -1)), "primitives"))
        if (int_in(primitive, "mode", TRIANGLES) == TRIANGLES) {
            Part part = _part(primitive);
            part.place = own;
            if (!part.triangles.empty())
                parts.push_back(std::move(part));
        }
    for (const int child : ints_in(node, "children"))
        _collect(child, own, depth + 1, parts);
}

std::vector<Gltf::Part> Gltf::parts() const
{
    std::vector<Part> parts;
    for (const int node : ints_in(_entry(_document, "scenes", int_in(_document, "scene")), "nodes"))
        _collect(node, Mat4(1), 0, parts);
    return parts;
}

// ---------------------------------------------------------------------------------------------------------------------
// Motions

Gltf::Track Gltf::first_track(std::string_view path) const
{
    const Json& animation = _entry(_document, "animations", 0);
    for (const Json& channel : list_in(animation, "channels")) {
        const Json& target = dictionary_in(channel, "target");
        if (text_in(target, "path") != path)
            continue;
        // The samplers belong to the animation, not to the document, so the index is looked up
        // there.
        const Json& sampler = _entry(animation, "samplers", int_in(channel, "sampler", -1));
        int one = 0, width = 0;
        const auto times = _numbers(int32_in(sampler, "input", -1), one);
        const auto numbers = _numbers(int32_in(sampler, "output", -1), width);
        // In a spline, each value stands between two slopes. They are ignored, as they matter little between two close
        // keys.
        const std::size_t step = text_in(sampler, "interpolation") == "CUBICSPLINE" ? 3 : 1;
        // Five rotation keys in a spline need 5 * 3 * 4 = 60 numbers. If the first matching
        // channel doesn't add up, the result is empty; later channels are not tried.
        if (one != 1 || width < 3 || numbers.size() != times.size() * step * std::size_t(width))
            return {};
        Track track{.node = text_in(_entry(_document, "nodes", int_in(target, "node", -1)), "name"),
            .times = {times.begin(), times.end()}};
        for (std::size_t i = 0; i < times.size(); i++) {
            // Half the step, rounded down, is 0 for plain keys and 1 for splines, which picks the
            // middle of the three. For key 2 of a spline of rotations, the value starts at (2 * 3
            // + 1) * 4 = 28.
            const float* value = &numbers[(i * step + step / 2) * std::size_t(width)];
            track.values.emplace_back(value[0], value[1], value[2], width > 3 ? value[3] : 0);
        }
        return track;
    }
    return {};
}

/// Returns the keys before and after the moment, and how far it is between them, from 0 to 1.
static std::tuple<std::size_t, std::size_t, float> _between(const std::vector<double>& times, double time)
{
    // Finds the first key later than the moment, so the times must be in ascending order. With
    // keys at 0, 1 and 3, a time of 2 gives keys 1 and 2 and a share of 0.5.
    const auto next = std::size_t(std::ranges::upper_bound(times, time) - times.begin());
    // Before the first key or from the last one on, both indices name the same key, so the value
    // is held there.
    if (next == 0 || next == times.size())
        return {next == 0 ? 0 : next - 1, next == 0 ? 0 : next - 1, 0.f};
    // The next key is strictly later than the moment and the previous one isn't, so the divisor is
    // above zero.
    return {next - 1, next, float((time - times[next - 1]) / (times[next] - times[next - 1]))};
}

Vec3 Gltf::Track::place_at(double time) const
{
    // Needs at least one key, since an empty track would still give index 0. Callers can ask
    // is_empty first.
    const auto [before, after, share] = _between(times, time);
    return glm::mix(Vec3(values[before]), Vec3(values[after]), share);
}

Quat Gltf::Track::turn_at(double time) const
{
    const auto turn = [&](std::size_t key) {
        const Vec4& value = values[key];
        // Interpolating along the sphere expects unit quaternions, and stored ones may be slightly
        // off.
        return glm::normalize(Quat(value.w, value.x, value.y, value.z));
    };
    const auto [before, after, share] = _between(times, time);
    return glm::slerp(turn(before), turn(after), share);
}
