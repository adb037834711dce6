#pragma once
#include "engine/scene/timer.h"
#include "engine/world/camera.h"
#include "game/shared/goods/cosmetic_preview_payload.h"

class EmoteEffect;

/// The stage on which all looks are shown: a pawn with its skin, a yard with its surroundings, a die, or an emote. Add
/// it to a world that is seen from +z, or use the widget `CosmeticPreview`.
class CosmeticPreviewStage : public Node3D {
public:
    static constexpr std::string_view SCENE = "scenes/cosmetic_preview/cosmetic_preview_stage";
    static constexpr float YARD_PREVIEW_SCALE = 0.5f;
    static constexpr float DIE_PREVIEW_SIZE = 0.16f, DIE_PREVIEW_HEIGHT = 0.1f;

    CosmeticPreviewStage();

    // Show one look at a time. "" is the plain pawn or the bare yard. `camp_seat` is the seat whose colours are used.
    void show_look(const CosmeticPreviewPayload& payload, int camp_seat = 0);
    void show_skin(const std::string& skin_id, int camp_seat = 0);
    void show_yard(const std::string& yard_id, int camp_seat = 0);
    /// Shows nothing if `skin` is null.
    void show_die(const DiceSkinDefinition* skin);
    void show_emote(const std::string& emote_id, bool shows_pawn = true, int camp_seat = 0);
    void replay_emote();
    void clear();
    /// Shows the emote in its still pose, as it is shown after playing.
    void stand_still();

    /// Emitted when an emote begins or has ended: the camera must be placed again.
    Signal<> reframed;

    /// Rotates the look, except for an emote without a pawn. 0 stops the rotation.
    void set_auto_spin(double degrees_per_second);
    /// The parent of everything that is shown.
    Node3D& mount() const { return _mount; }
    /// Places the camera so that everything is visible: with `stands_still` as it is now, else during the whole
    /// rotation or animation.
    void frame(Camera& eye, float aspect = 1, bool stands_still = false) const;

private:
    void shown_change() override { set_auto_spin(_spin); }
    Node3D& _put_on_stage(std::unique_ptr<Node> look);
    void _play();
    Task<> _show_still_pose();
    std::vector<Vec3> _corners() const;
    void _turn();

    Node3D& _front; ///< turned to the viewer
    Node3D& _mount;
    Weak<Node3D> _shown; ///< the part that rotates
    Weak<EmoteEffect> _effect;
    std::string _emote;
    bool _is_at_rest = false; ///< the emote has ended
    bool _is_die = false;
    int _camp_seat = 0;
    double _spin = 0; ///< degrees a second
    std::int64_t _turned_at = 0; ///< by the clock, in microseconds
    Timer _next_picture;
};
