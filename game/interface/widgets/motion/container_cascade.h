#pragma once
#include "engine/base/flow.h"
#include "game/interface/widgets/motion/motion_presets.h"

/// Lets the children of the container that it stands in come in one after another. However many there are, an ordinary
/// cascade is over in `max_total` seconds; a celebration takes its time.
class ContainerCascade : public Node {
public:
    enum Trigger { READY, VISIBLE, MANUAL };
    static constexpr double MAX_REVEAL_WAIT = 2;

    Weak<Control> container; ///< instead of the parent
    std::vector<std::string> items; ///< paths below the container; all its children when empty
    std::vector<std::string> skip; ///< paths of those that take no part
    MotionPresets::Enter effect = MotionPresets::SLIDE_UP;
    Trigger trigger = READY;
    double start_delay = 0;
    double stagger = 0.06;
    double item_seconds = 0.18;
    double max_total = MotionPresets::INTERACTION_CEILING;
    float distance = MotionPresets::SLIDE_DISTANCE;

    // Celebrations: not hurried, with an effect of its own for the last one
    bool celebration = false;
    bool use_finale_effect = false;
    MotionPresets::Enter finale_effect = MotionPresets::DROP;
    double finale_pause = 0;
    float finale_distance = MotionPresets::DROP_DISTANCE;
    float tilt_min_deg = 0, tilt_max_deg = 0;

    bool wait_for_transition = true; ///< until the screen is uncovered
    std::string focus_target; ///< the path of the item that takes the keyboard's focus

    void play();
    /// Hides the items until `play`.
    void prepare();
    bool is_running() const { return _is_running; }
    /// Everything at rest at once.
    void finish_now();

    Signal<> finished;
    Signal<int, Control*> item_started;
    Signal<int, Control*> item_landed;

protected:
    void ready() override;
    void leave() override;

private:
    struct Item {
        Weak<Control> widget;
        MotionPresets::Enter effect;
        float distance, tilt;
        MotionPresets::Rest rest;

        void show(double k) const;
    };
    struct Timing {
        double length, gap;
    };

    void _collect();
    Task<> _run();
    Task<> _wait_for_transition();
    Timing _timing(double delay) const;
    void _animate(const Timing& timing);
    void _settle();

    std::vector<Item> _items;
    Tween _playing;
    Generation _runs; ///< a later run or a settling ends the one that still waits
    bool _is_running = false;
    bool _is_done = false;
};
