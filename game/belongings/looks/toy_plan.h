#pragma once
#include "engine/base/curve.h"
#include "game/belongings/looks/baked_model.h"
#include "game/belongings/looks/toy_forms.h"

/// How a Toy is built, as described by its record: simple shapes in a few colours, one per line, and parts that move by
/// themselves. docs/looks.md explains the words.
class ToyPlan {
public:
    /// An animation: values, and the times at which they are reached.
    struct Track {
        enum Kind { MOVE, TURN, GROW, FADE };
        struct Key {
            double time;
            Vec3 value; ///< position, rotation in radians, scale, or the opacity as x
            Curve curve; ///< from the key before
        };

        Kind kind;
        std::vector<Key> keys;
        Vec3 at(double time) const;
    };
    struct Shape {
        const ToyForm* form = nullptr;
        std::vector<float> numbers;
        Color paint;
        bool is_of_seat = false; ///< painted in the colour of the toy's seat
        bool shines = false;
        float crease = 0.9f; ///< radians; sharper corners stay sharp
        int corners = 0; ///< 0: depends on the size
        std::vector<Mat4> places;
    };
    struct Part {
        std::string name;
        int parent = -1; ///< the index of the part that this one moves with; -1: the first part
        std::vector<Mat4> places{Mat4(1)}; ///< one for each copy
        double lag = 0; ///< how much later each copy moves than the one before
        bool is_plain = false; ///< without outline and shadow
        bool stays = false; ///< stays behind when the rest of the toy moves on
        std::vector<Shape> shapes;
        std::vector<Track> tracks;
    };

    explicit ToyPlan(const std::vector<std::string>& lines);
    /// The lines that could not be read and were ignored.
    const std::vector<std::string>& faults() const { return _faults; }

    /// The first part contains everything that doesn't move.
    std::vector<Part> parts;
    double length = 0; ///< seconds until all parts have stopped
    double impact = -1; ///< time of the impact; negative: none
    double still_at = 0; ///< time of the still pose, which is shown if the player has reduced motion
    double crown = 0, crown_z = 0; ///< of a pawn: the height and z of the seat's symbol; 0: not a pawn
    bool is_chalk = false; ///< of a pawn: made of chalk instead of porcelain
    std::optional<BakedModel> model; ///< of a pawn: added to the shapes

    /// Which shapes to build: all, only those in the seat's colour, or only the others.
    enum Paints { ALL, SEAT, OTHERS };
    /// `seat` is the seat whose colour is used; white for -1.
    static void build(MeshBuilder& b, const Part& part, int seat, Paints which = ALL);

private:
    /// `brush` is the previous shape.
    bool _read(std::string_view line, Shape& brush);

    std::vector<std::string> _faults;
};
