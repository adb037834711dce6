#pragma once
#include "engine/world/camera.h"
#include "engine/world/environment.h"
#include "engine/world/world_picture.h"
#include "game/table/board/table/board_root.h"

class PawnFigure;

/// The board behind the menus, with a pawn in every place of every yard. No match uses it.
class StageWorld : public Node3D {
public:
    StageWorld();

    Camera& camera() const { return _camera; }
    /// Sets the light for the current graphics setting.
    void light();
    /// Darkens the picture along its upper and lower edge, and as a whole, so that a menu in front of it can be read.
    void shade(float edges, float all);

    /// Puts every pawn in its place.
    void reset_pawns();
    /// Makes a random pawn hop.
    void hop();
    /// Returns false if no pawn is hopping.
    bool advance_hop(double seconds);
    /// Makes the pawns fly off one after another, after `delay` seconds.
    void send_pawns_off(double delay);
    void hide_pawns();

private:
    void leave() override;
    void _add_pawns(int seat);
    void _tint(const std::vector<WorldPicture::Tint>& tints) const;

    BoardRoot& _board;
    Environment& _environment;
    Camera& _camera;
    PointLight& _lamp; ///< warm light above the board, which goes out when a match begins
    std::vector<PawnFigure*> _pawns;
    std::vector<Tween> _exits;
    Weak<PawnFigure> _hopping;
    double _hop_time = 0;
};
