#pragma once
#include "engine/world/camera.h"
#include "engine/world/environment.h"
#include "game/board/table/board_root.h"

class ColorFill;
class Control;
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
    /// Its light falls there on the picture, and that far.
    void hang_lamp(Vec2 middle, float reach);

    /// Every pawn in its place.
    void reset_pawns();
    /// One of them jumps for joy.
    void hop();
    /// They fly up and away one after another, some time from now.
    void send_pawns_off(double delay);
    void hide_pawns();

private:
    void _add_pawns(int seat);

    BoardRoot& _board;
    Environment& _environment;
    Camera& _camera;
    Control& _lamp;
    Control& _edges;
    ColorFill& _all;
    std::vector<PawnFigure*> _pawns;
    std::vector<Tween> _motions;
};
