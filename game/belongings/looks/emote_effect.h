#pragma once
#include "engine/world/node3d.h"

class Toy;

/// What a pawn shows to all when it captures or wins. It stands with the pawn, looks along −z, plays once and is gone.
class EmoteEffect : public Node3D {
public:
    /// Of each emote there is a scene: "scenes/emotes/victory_gateau".
    static constexpr std::string_view SCENES = "scenes/emotes/";

    enum ResumeTrigger { ON_COMPLETE, ON_IMPACT };
    struct Clip {
        double length = 0;
        double impact = -1; ///< when it strikes; negative: never
        double still_at = 0; ///< stands like that all the time where nothing may move
        double delay_before = 0, delay_after = 0;
        ResumeTrigger capture_resume_trigger = ON_COMPLETE;
    };
    struct Context {
        int player_id = 0; ///< whose pawn it is
        Node3D* pawn = nullptr; ///< what is seen of it, if it may be moved
        Node* board = nullptr; ///< for what stays behind when the pawn moves on, if there is one
    };

    /// What plays it listens first: without a length it is over at once.
    void play(const Context& context);
    Signal<> impact;
    /// A capture that waits for it may go on.
    Signal<> ready_to_resume;

    /// How much faster than by itself.
    void set_speed_boost(double boost) { _boost = std::max(boost, 0.01); }
    double get_impact_time() const { return _clip.impact; }
    double get_animation_length() const { return _clip.length; }
    /// 0 while it does not play.
    double get_playback_position() const { return is_animation_playing() ? _clock : 0; }
    bool is_animation_playing() const { return _is_playing && _clock >= 0 && _clock < _clip.length; }
    /// From now on it stands as it is seen best.
    void show_still()
    {
        set_process(false);
        pose(_clip.still_at);
    }

protected:
    explicit EmoteEffect(const Clip& clip) : _clip(clip) { }
    virtual void set_up(const Context&) { }
    /// Everything is as at that moment.
    virtual void pose(double time) = 0;

private:
    void process(double seconds) override;
    void _resume();

    const Clip _clip;
    double _clock = 0; ///< negative during the delay before
    double _boost = 1;
    bool _is_playing = false, _has_struck = false, _has_resumed = false;
};
