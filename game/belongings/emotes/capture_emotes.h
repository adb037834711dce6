#pragma once
#include "engine/base/random.h"
#include "game/table/board/pawns/pawn_controller.h"

class EmoteEffect;
class EmoteManager;

/// Plays captures. One cell before the victim, the pawn turns into the emote that its seat has chosen, strikes, and
/// moves on to the victim's cell. Every second or third capture is shown in a close-up.
class CaptureEmotes : public Node {
public:
    CaptureEmotes(PawnController& pawns, EmoteManager& emotes);

private:
    void ready() override;
    Task<> _play_and_wait(ShownPawn captor, CaptureInfo capture);
    EmoteEffect* _place_emote(PawnFigure& captor, Vec3 victim, const std::string& emote) const;
    void _shake(const ShownPawn& captor, const CaptureInfo& capture, Vec3 place);
    Task<> _squash_early(Weak<EmoteEffect> effect, CaptureInfo capture);
    Task<> _restore_pawn(Weak<PawnFigure> captor, Weak<EmoteEffect> effect, Color color);
    bool _is_close_up_due();
    Task<> _end_close_up(int token);

    PawnController& _pawns;
    EmoteManager& _emotes;
    Random _random = Random::from_entropy();
    int _captures_before_next_cinematic = -1; ///< -1: not chosen yet
    int _capture_cinematic_token = 0; ///< identifies the latest close-up
    double _move_speed = 1;
    std::vector<Weak<EmoteEffect>> _boostable_effects; ///< the emotes that play now; they follow the speed of moves
};
