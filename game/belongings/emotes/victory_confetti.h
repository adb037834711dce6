#pragma once
#include "engine/world/mesh_layer.h"
#include "game/belongings/looks/emote_effect.h"

/// Five stars rise around the pawn to a crown over its head, and burst into sparks and paper in its colours.
class VictoryConfetti : public EmoteEffect {
public:
    static constexpr std::string_view ID = "victory_confetti";

    VictoryConfetti();

private:
    struct Spark {
        float offset, outward, upward, size;
        Color color;
    };
    struct Paper {
        float angle, radius, upward, phase, speed;
        Vec3 axis;
        Color color;
    };

    void set_up(const Context& context) override;
    void pose(double time) override;

    Vec3 _star_at(int star, float time) const;
    Mat4 _facing(Vec3 place, float size, float roll) const;
    void _add_star(int star, float time);
    void _add_trail(int star, float time);
    void _add_sparks(float time);
    void _add_waves(float time);
    void _add_rays(float time);
    void _add_confetti(float time);

    enum Layer { RAYS, STARS, SPARKLES, CONFETTI };
    std::array<MeshLayer*, 4> _layers;
    std::array<std::vector<MeshLayer::Copy>, 4> _copies; ///< for the moment that is drawn
    std::vector<Spark> _sparks;
    std::vector<Paper> _confetti;
    float _height = 0.23f; ///< of the pawn, if there is one; all sizes are relative to it
    Color _tint, _light;
    glm::mat3 _to_viewer{1}; ///< rotation of a flat shape that faces the viewer
};
