#pragma once
#include "engine/world/camera.h"
#include "engine/world/environment.h"
#include "engine/world/world_picture.h"
#include "game/table/board/table/board_root.h"

class PawnFigure;

/// The board as a picture behind the menus, with a pawn in every place of every yard. No match knows of it.
class StageWorld : public Node3D {
public:
    StageWorld();

    Camera& camera() const { return _camera; }
    /// In the light of the present graphics tier.
    void light();
    /// Darkens the picture along its upper and lower edge, and all of it, so that a menu can be read over it.
    void shade(float edges, float all);

    /// Every pawn in its place.
    void reset_pawns();
    /// One of them jumps for joy.
    void hop();
    /// False when it is down again.
    bool advance_hop(double seconds);
    /// They fly up and away one after another, some time from now.
    void send_pawns_off(double delay);
    void hide_pawns();

private:
    void leave() override;
    void _add_pawns(int seat);
    void _tint(const std::vector<WorldPicture::Tint>& tints) const;

    BoardRoot& _board;
    Environment& _environment;
    Camera& _camera;
    PointLight& _lamp; ///< warm, right above the board, and out when a match begins
    std::vector<PawnFigure*> _pawns;
    std::vector<Tween> _exits;
    Weak<PawnFigure> _hopping;
    double _hop_time = 0;
};
