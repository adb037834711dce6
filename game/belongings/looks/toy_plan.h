#pragma once
#include "engine/base/curve.h"
#include "game/belongings/looks/baked_model.h"
#include "game/belongings/looks/toy_forms.h"

/// How a thing out of the toy box is built, as its record says it: simple shapes in a few paints, one a line, and parts
/// that move by themselves. docs/looks.md explains the words.
class ToyPlan {
public:
    /// A motion: values with the moments at which they are reached.
    struct Track {
        enum Kind { MOVE, TURN, GROW, FADE };
        struct Key {
            double time;
            Vec3 value;
            Curve curve; ///< on the way there
        };

        Kind kind;
        std::vector<Key> keys;
        Vec3 at(double time) const;
    };
    struct Shape {
        const ToyForm* form = nullptr;
        std::vector<float> numbers;
        Color paint;
        bool is_of_seat = false; ///< painted in the colour of whoever it belongs to
        bool shines = false;
        float crease = 0.9f;
        int corners = 0; ///< 0: by its size
        std::vector<Mat4> places;
    };
    struct Part {
        std::string name;
        int parent = -1;
        std::vector<Mat4> places{Mat4(1)}; ///< one for each copy
        double lag = 0; ///< how much later each copy moves than the one before
        bool is_plain = false; ///< neither ink line nor shadow
        bool stays = false; ///< where it was, when what it belongs to moves on
        std::vector<Shape> shapes;
        std::vector<Track> tracks;
    };

    explicit ToyPlan(const std::vector<std::string>& lines);
    /// What could not be read and was left out.
    const std::vector<std::string>& faults() const { return _faults; }

    /// The first holds what stands still.
    std::vector<Part> parts;
    double length = 0; ///< until all has come to rest
    double impact = -1; ///< when it strikes; negative: never
    double still_at = 0; ///< when it is seen best: where nothing may move, it stands like that
    double crown = 0, crown_z = 0; ///< of a pawn: where the seat's sign lies
    bool is_chalk = false; ///< of a pawn: instead of porcelain
    std::optional<BakedModel> model; ///< of a pawn: what it is beside its shapes

    enum Paints { ALL, SEAT, OTHERS };
    /// `seat`: whose colour is meant; white for -1.
    static void build(MeshBuilder& b, const Part& part, int seat, Paints which = ALL);

private:
    /// `brush`: the shape before.
    bool _read(std::string_view line, Shape& brush);

    std::vector<std::string> _faults;
};
