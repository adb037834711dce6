/*
 * Turns the lines of a toy's record into parts, shapes and tracks, and later sends the shapes of a
 * part to a mesh builder. The constructor gives the lines one by one to _read(), which picks a
 * reader by the first word. Shapes and tracks join the part read last, so the order of the lines
 * matters. Words is a cursor over one line and is passed by value, so each reader starts again at
 * the first word. Placing collects the words about places and turns them into one matrix per copy.
 * Lines that can't be read end up in _faults, and reading goes on.
 */
#include "game/belongings/looks/toy_plan.h"
#include "engine/base/number.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/table/glaze.h"
#include <glm/gtc/constants.hpp>
#include <glm/gtc/matrix_transform.hpp>

using Track = ToyPlan::Track;

static constexpr float TURN = glm::two_pi<float>();
static constexpr Vec3 RIGHT{1, 0, 0}, BACK{0, 0, 1};

// _shape() looks here before it tries the forms and the words of Placing, so a paint named like
// one of those would hide it.
static const std::map<std::string_view, Color> PAINTS{{"ivory", Color::hex("#FFF6E3")},
    {"cream", Color::hex("#F0DFC0")}, {"straw", Color::hex("#F2D08A")}, {"brass", Color::hex("#E9B23C")},
    {"bronze", Color::hex("#A0602A")}, {"walnut", Color::hex("#8A4B22")}, {"amber", Color::hex("#FFB347")},
    {"terracotta", Color::hex("#D9643A")}, {"raspberry", Color::hex("#D63A68")}, {"plum", Color::hex("#6B3A8C")},
    {"indigo", Color::hex("#2B3C98")}, {"night", Color::hex("#101A4E")}, {"sea", Color::hex("#2AA7A0")},
    {"mint", Color::hex("#8FD9B0")}, {"leaf", Color::hex("#4F9A3C")}, {"sky", Color::hex("#8CC8F0")},
    {"stone", Color::hex("#B4ABC6")}, {"tomato", Color::hex("#E0322C")}, {"ink", Color::hex("#1A1638")}};

/// The colours of lights. The shader in toy.cpp distinguishes them by their green component.
static const std::map<std::string_view, Color> LIGHTS{
    {"lamp", Color::hex("#FFD48A")}, {"beacon", Color::hex("#FFE68A")}, {"window", Color::hex("#FFC27A")}};

static const std::map<std::string_view, Curve> CURVES{{"smooth", SINE_IN_OUT}, {"even", LINEAR}, {"gather", QUAD_IN},
    {"fall", CUBIC_IN}, {"soft", QUAD_OUT}, {"spring", BACK_OUT}, {"bounce", BOUNCE_OUT}, {"wobble", ELASTIC_OUT}};

void ToyPlan::build(MeshBuilder& b, const Part& part, int seat, Paints which)
{
    for (const Shape& shape : part.shapes) {
        // With SEAT, this skips the shapes that have their own paint; with OTHERS, it skips those
        // in the seat's colour.
        if (which != ALL && shape.is_of_seat != (which == SEAT))
            continue;
        const Color of_seat = seat < 0 ? Color() : painted(PlayerPalette::shared().main(seat));
        b.color(shape.is_of_seat ? of_seat : shape.paint);
        b.corners(shape.corners > 0 ? shape.corners : shape.form->corners_for(shape.numbers));
        for (const Mat4& place : shape.places)
            shape.form->build({b.at(place), place, shape.numbers, shape.crease, seat});
    }
    // The builder keeps its corner count between shapes, so the last one is cleared before the
    // caller builds something else with it.
    b.corners(0);
}

// ---------------------------------------------------------------------------------------------------------------------
// Motions

Vec3 Track::at(double time) const
{
    // Finds the first key that is strictly later. The search needs the ascending times that
    // _track() ensures. If two keys share a time, the second one counts from that moment on, which
    // makes a jump. The division below can't be by zero, because last.time <= time < next->time.
    // With keys 0 at 0 s and 10 at 2 s, time 0.5 gives the curve 0.25, and an even curve then
    // gives 2.5.
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin())
        return keys.front().value;
    if (next == keys.end())
        return keys.back().value;
    const Key& last = *(next - 1);
    return glm::mix(last.value, next->value, float(shape((time - last.time) / (next->time - last.time), next->curve)));
}

// ---------------------------------------------------------------------------------------------------------------------
// Words

namespace {

/// Splits a line into words. Commas and colons are only there for readability.
class Words {
public:
    explicit Words(std::string_view line) : _rest(line) { _skip(); }

    bool is_over() const { return _rest.empty(); }
    std::string_view peek() const { return _rest.substr(0, _rest.find_first_of(BLANKS)); }
    std::string_view next()
    {
        const auto word = peek();
        _rest.remove_prefix(word.size());
        _skip();
        return word;
    }
    // Consumes the word only if it is a number. Otherwise the word stays for next(), which is how
    // numbers() can stop at the first other word.
    std::optional<float> number()
    {
        const auto value = decimal_number(peek());
        if (!value)
            return {};
        next();
        return float(*value);
    }
    std::vector<float> numbers()
    {
        std::vector<float> all;
        while (const auto value = number())
            all.push_back(*value);
        return all;
    }

private:
    static constexpr std::string_view BLANKS = " ,:";
    // If only blanks are left, the search returns npos, which is more than remove_prefix() may
    // take; the minimum then empties the rest.
    void _skip() { _rest.remove_prefix(std::min(_rest.find_first_not_of(BLANKS), _rest.size())); }

    // Starts with a word or is empty, because the constructor and next() both skip blanks.
    // is_over() relies on this.
    std::string_view _rest;
};

/// The place of a shape or part, and of its copies.
class Placing {
public:
    /// Returns false if the word has nothing to do with places.
    bool read(std::string_view word, Words& words)
    {
        // Reads the numbers after the word and fills up with zeros to `least`, so that the indices
        // below exist: "at 1 2" becomes (1, 2, 0).
        const auto numbers = [&](std::size_t least) {
            auto all = words.numbers();
            all.resize(std::max(all.size(), least));
            return all;
        };
        if (word == "at" || word == "tilt") {
            const auto n = numbers(3);
            (word == "at" ? _at : _tilt) = {n[0], n[1], n[2]};
        } else if (word == "size") {
            const auto n = numbers(1);
            // With fewer than three numbers, the first one scales all axes.
            _size = n.size() < 3 ? Vec3(n[0]) : Vec3(n[0], n[1], n[2]);
        } else if (word == "toward")
            _toward = glm::radians(numbers(1)[0]);
        else if (word == "both")
            _is_mirrored = true;
        else if (word == "row") {
            const auto n = numbers(4);
            _row = int(n[0]);
            _step = {n[1], n[2], n[3]};
        } else if (word == "around") {
            const auto n = numbers(2);
            // At least 1, so that "around 0" still leaves one copy.
            _around = std::max(int(n[0]), 1);
            _phase = n[1];
        } else
            return false;
        return true;
    }
    // Returns around × sides × row matrices, with the row changing fastest: "around 2", "both" and
    // "row 3" give 12. A part's lag counts the copies in this order, so changing the loops would
    // change which copy moves first.
    std::vector<Mat4> places() const
    {
        const Vec3 angles = glm::radians(_tilt);
        const Mat4 toward = glm::rotate(Mat4(1), _toward, UP);
        std::vector<Mat4> all;
        for (int turn = 0; turn < _around; turn++)
            for (int side = 0; side <= int(_is_mirrored); side++)
                for (int i = 0; i < _row; i++) {
                    // The phase is a fraction of the angle between two copies: with "around 4 0.5"
                    // the first copy is at 45 degrees, the next at 135.
                    Mat4 place = glm::rotate(Mat4(1), TURN * (float(turn) + _phase) / float(_around), UP);
                    place = glm::scale(place, {side ? -1 : 1, 1, 1}) * toward;
                    // Matrices apply from right to left: a shape is scaled, tilted about z, x and
                    // y, moved, turned by `toward`, mirrored, and only then turned around the
                    // middle. Since the move comes before that last turn, "at 0 0 2" with "around
                    // 4" puts four copies on a circle of radius 2.
                    place = glm::translate(place, _at + _step * float(i));
                    place = glm::rotate(glm::rotate(glm::rotate(place, angles.y, UP), angles.x, RIGHT), angles.z, BACK);
                    all.push_back(glm::scale(place, _size));
                }
        return all;
    }

private:
    Vec3 _at{0}, _tilt{0}, _size{1}, _step{0};
    float _toward = 0, _phase = 0;
    int _row = 1, _around = 1;
    bool _is_mirrored = false;
};

}

// The kinds of lines. All functions return nothing if the line can't be read.

static const std::map<std::string_view, std::pair<Track::Kind, int>> TRACKS{{"move", {Track::MOVE, 3}},
    {"turn", {Track::TURN, 3}}, {"grow", {Track::GROW, 1}}, {"stretch", {Track::GROW, 3}}, {"fade", {Track::FADE, 1}}};

// Reads keys made of an optional curve, a time and `count` values. A curve stays in use until
// another is named. "move 0 0 0 0 fall 1 0 2 0" is at the origin at 0 s and falls in to (0, 2, 0)
// at 1 s. The first word must be in TRACKS, since at() throws otherwise; _read() checks that.
static std::optional<Track> _track(Words words)
{
    const auto [kind, count] = TRACKS.at(words.next());
    Track track{kind, {}};
    Curve curve = SINE_IN_OUT;
    while (!words.is_over()) {
        if (const auto named = CURVES.find(words.peek()); named != CURVES.end()) {
            curve = named->second;
            words.next();
        }
        const auto time = words.number();
        // Times may repeat but not go back, as Track::at() searches them in order.
        if (!time || (!track.keys.empty() && *time < track.keys.back().time))
            return {};
        Vec3 value(0);
        for (int i = 0; i < count; i++)
            if (const auto number = words.number())
                value[i] = *number;
            else
                return {};
        // A single number fills all three axes, so "grow" scales evenly.
        if (count == 1)
            value = Vec3(value.x);
        track.keys.push_back({*time, kind == Track::TURN ? glm::radians(value) : value, curve});
    }
    // A track without keys is refused, because Track::at() and the constructor of ToyPlan use the
    // first or last key unchecked.
    return track.keys.empty() ? std::nullopt : std::optional(track);
}

static std::optional<ToyPlan::Part> _part(Words words, const std::vector<ToyPlan::Part>& others)
{
    words.next();
    ToyPlan::Part part{.name = std::string(words.next())};
    Placing placing;
    while (!words.is_over()) {
        const auto word = words.next();
        if (word == "in") {
            // Only parts from earlier lines can be found, so a parent's index is below that of its
            // child and parts can't form a loop.
            const auto parent = std::ranges::find(others, words.next(), &ToyPlan::Part::name);
            if (parent == others.end())
                return {};
            part.parent = int(parent - others.begin());
        } else if (word == "each")
            part.lag = words.number().value_or(0);
        else if (word == "plain")
            part.is_plain = true;
        else if (word == "stays")
            part.stays = true;
        else if (!placing.read(word, words))
            return {};
    }
    part.places = placing.places();
    return part;
}

/// `before` is the previous shape. Its colour is used unless the line names another one.
static std::optional<ToyPlan::Shape> _shape(Words words, const ToyPlan::Shape& before)
{
    // Only the colour carries over from the previous shape. Form, numbers, crease, corners and
    // places start afresh.
    ToyPlan::Shape shape{.paint = before.paint, .is_of_seat = before.is_of_seat, .shines = before.shines};
    Placing placing;
    while (!words.is_over()) {
        const auto word = words.next();
        const auto paint = PAINTS.find(word), light = LIGHTS.find(word);
        if (paint != PAINTS.end() || light != LIGHTS.end() || word == "seat") {
            shape.is_of_seat = word == "seat";
            shape.shines = light != LIGHTS.end();
            // "seat" leaves a default colour here, because build() replaces it with the seat's.
            shape.paint = shape.shines ? light->second : paint != PAINTS.end() ? paint->second : Color();
        } else if (word == "corners")
            shape.corners = int(words.number().value_or(0));
        else if (word == "crease")
            shape.crease = words.number().value_or(shape.crease);
        else if (const ToyForm* form = ToyForm::find(word)) {
            shape.form = form;
            shape.numbers = words.numbers();
            if (shape.numbers.size() < form->least || shape.numbers.size() > form->most)
                return {};
        } else if (!placing.read(word, words))
            return {};
    }
    shape.places = placing.places();
    // A line that names a colour or a place but no form counts as unreadable.
    return shape.form ? std::optional(shape) : std::nullopt;
}

// The first part exists before any line is read, so parts.back() is valid and shapes above the
// first "part" line have a place to go.
ToyPlan::ToyPlan(const std::vector<std::string>& lines) : parts(1)
{
    Shape brush;
    for (const std::string& line : lines)
        if (!_read(line, brush))
            _faults.push_back(line);
    // The last copy starts latest: a last key at 2 s, a lag of 0.1 s and 4 copies make 2.3 s.
    for (const Part& part : parts)
        for (const Track& track : part.tracks)
            length = std::max(length, track.keys.back().time + part.lag * double(part.places.size() - 1));
}

bool ToyPlan::_read(std::string_view line, Shape& brush)
{
    Words words(line);
    const auto first = words.peek();
    // Built on each call, since the pointers lead to the members of this very plan.
    const std::map<std::string_view, double*> marks{
        {"impact", &impact}, {"pose", &still_at}, {"crown", &crown}, {"crown_z", &crown_z}};
    if (line == "chalk")
        return is_chalk = true;
    if (first == "model") {
        words.next();
        model = BakedModel::load(words.next());
        return model && words.is_over();
    }
    if (const auto mark = marks.find(first); mark != marks.end()) {
        words.next();
        const auto number = words.number();
        *mark->second = number.value_or(0);
        return number && words.is_over();
    }
    if (TRACKS.contains(first)) {
        const auto track = _track(words);
        if (track)
            parts.back().tracks.push_back(*track);
        return track.has_value();
    }
    if (first == "part") {
        auto part = _part(words, parts);
        if (part)
            parts.push_back(std::move(*part));
        return part.has_value();
    }
    // Whatever no other reader claimed is tried as a shape. The brush changes only on success, so
    // an unreadable line doesn't affect the colour of the next one.
    const auto shape = _shape(words, brush);
    if (shape)
        parts.back().shapes.push_back(brush = *shape);
    return shape.has_value();
}
