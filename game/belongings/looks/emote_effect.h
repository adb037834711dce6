#pragma once
#include "engine/world/node3d.h"

class Toy;

/// Base class of the emotes that pawns play when they capture or win. An emote is placed at the pawn, looks along −z,
/// plays once and is then deleted.
class EmoteEffect : public Node3D {
public:
    /// Each emote is a scene, such as "scenes/emotes/victory_gateau".
    static constexpr std::string_view SCENES = "scenes/emotes/";

    /// When a capture that waits for the emote continues: at the end of the emote, or at its impact.
    enum ResumeTrigger { ON_COMPLETE, ON_IMPACT };
    /// All times are in seconds.
    struct Clip {
        double length = 0;
        double impact = -1; ///< time of the impact; negative: none
        double still_at = 0; ///< time of the pose that is shown instead if the player has reduced motion
        double delay_before = 0, delay_after = 0;
        ResumeTrigger capture_resume_trigger = ON_COMPLETE;
    };
    struct Context {
        int player_id = 0; ///< the seat whose pawn plays the emote
        Node3D* pawn = nullptr; ///< the visible pawn, if the emote may move it
        Node* board = nullptr; ///< parent for what stays behind when the pawn moves on; may be null
    };

    /// Connect to the signals before calling this: an emote without a length ends at once.
    void play(const Context& context);
    Signal<> impact;
    /// Emitted when a capture that waits for the emote may continue.
    Signal<> ready_to_resume;

    /// Sets how much faster than normal the emote plays.
    void set_speed_boost(double boost) { _boost = std::max(boost, 0.01); }
    double get_impact_time() const { return _clip.impact; }
    double get_animation_length() const { return _clip.length; }
    /// Returns 0 while the emote isn't playing.
    double get_playback_position() const { return is_animation_playing() ? _clock : 0; }
    bool is_animation_playing() const { return _is_playing && _clock >= 0 && _clock < _clip.length; }
    /// Stops the emote in its still pose.
    void show_still()
    {
        set_process(false);
        pose(_clip.still_at);
    }

protected:
    explicit EmoteEffect(const Clip& clip) : _clip(clip) { }
    virtual void set_up(const Context&) { }
    /// Moves all parts to where they are at that time.
    virtual void pose(double time) = 0;

private:
    void process(double seconds) override;
    void _resume();

    const Clip _clip;
    double _clock = 0; ///< negative during the delay before
    double _boost = 1;
    bool _is_playing = false, _has_struck = false, _has_resumed = false;
};
