#pragma once
#include "engine/base/random.h"
#include "game/table/board/pawns/pawn_controller.h"

class EmoteEffect;
class EmoteManager;

/// How a capture is played: one step before its victim the pawn turns into what its seat has chosen, strikes, and goes
/// on to its victim's cell. Every second or third time the camera comes near.
class CaptureEmotes : public Node {
public:
    CaptureEmotes(PawnController& pawns, EmoteManager& emotes);

private:
    void ready() override;
    Task<> _play(ShownPawn captor, CaptureInfo capture);
    EmoteEffect* _stand_before(PawnFigure& captor, Vec3 victim, const std::string& emote) const;
    void _shake(const ShownPawn& captor, const CaptureInfo& capture, Vec3 place);
    Task<> _squash_early(Weak<EmoteEffect> effect, CaptureInfo capture);
    Task<> _turn_back(Weak<PawnFigure> captor, Weak<EmoteEffect> effect, Color color);
    bool _comes_near();
    Task<> _leave(int shot);

    PawnController& _pawns;
    EmoteManager& _emotes;
    Random _random = Random::from_entropy();
    int _captures_before_next_cinematic = -1; ///< -1: not drawn yet
    int _shots = 0;
    double _move_speed = 1;
    std::vector<Weak<EmoteEffect>> _playing;
};
