#pragma once
#include "engine/scene/timer.h"
#include "engine/world/camera.h"
#include "game/shared/goods/cosmetic_preview_payload.h"

class EmoteEffect;

/// The little set on which every look is shown: a pawn in its skin, a yard with what lies around it, a die, or an
/// emote. It stands in a world of whoever shows it, seen from +z; `CosmeticPreview` is a widget with one.
class CosmeticPreviewStage : public Node3D {
public:
    static constexpr std::string_view SCENE = "scenes/cosmetic_preview/cosmetic_preview_stage";
    static constexpr float YARD_PREVIEW_SCALE = 0.5f;
    static constexpr float DIE_PREVIEW_SIZE = 0.16f, DIE_PREVIEW_HEIGHT = 0.1f;

    CosmeticPreviewStage();

    // One thing at a time; "" is the plain pawn or the bare yard. `camp_seat`: in whose colours, the nearest that there
    // is
    void show_look(const CosmeticPreviewPayload& payload, int camp_seat = 0);
    void show_skin(const std::string& skin_id, int camp_seat = 0);
    void show_yard(const std::string& yard_id, int camp_seat = 0);
    /// Empty without one.
    void show_die(const DiceSkinDefinition* skin);
    void show_emote(const std::string& emote_id, bool shows_pawn = true, int camp_seat = 0);
    void replay_emote();
    void clear();
    /// An emote stands as it is seen best, as it does when it has played.
    void stand_still();

    /// An emote begins, or has come to rest: it is seen from elsewhere.
    Signal<> reframed;

    /// Turns all but an emote without a pawn; 0 stops it.
    void set_auto_spin(double degrees_per_second);
    /// Where everything stands that is shown.
    Node3D& mount() const { return _mount; }
    /// Has the eye see all of it: as it stands now, or however it turns and plays.
    void frame(Camera& eye, float aspect = 1, bool stands_still = false) const;

private:
    void shown_change() override { set_auto_spin(_spin); }
    Node3D& _stand(std::unique_ptr<Node> thing);
    void _play();
    Task<> _rest();
    std::vector<Vec3> _corners() const;
    void _turn();

    Node3D& _front; ///< turned to whoever looks
    Node3D& _mount;
    Weak<Node3D> _shown; ///< what turns
    Weak<EmoteEffect> _effect;
    std::string _emote;
    bool _is_at_rest = false; ///< the emote
    bool _is_die = false;
    int _camp_seat = 0;
    double _spin = 0; ///< degrees a second
    std::int64_t _turned_at = 0; ///< by the clock, in microseconds
    Timer _next_picture;
};
