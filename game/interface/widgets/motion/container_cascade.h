#pragma once
#include "engine/base/flow.h"
#include "game/interface/widgets/motion/motion_presets.h"

/// Animates the children of the container that it is added to, so that they appear one after another. An ordinary
/// cascade is over within `max_total` seconds, however many children there are. A celebration isn't shortened.
/// Times are in seconds.
class ContainerCascade : public Node {
public:
    enum Trigger { READY, VISIBLE, MANUAL };
    static constexpr double MAX_REVEAL_WAIT = 2;

    Weak<Control> container; ///< instead of the parent
    std::vector<std::string> items; ///< paths below the container; empty: all its children
    std::vector<std::string> skip; ///< paths of children that aren't animated
    MotionPresets::Enter effect = MotionPresets::SLIDE_UP;
    Trigger trigger = READY;
    double start_delay = 0;
    double stagger = 0.06; ///< between the starts of two items
    double item_seconds = 0.18;
    double max_total = MotionPresets::INTERACTION_CEILING;
    float distance = MotionPresets::SLIDE_DISTANCE;

    // Celebrations: not shortened, and with a special effect for the last item
    bool celebration = false;
    bool use_finale_effect = false;
    MotionPresets::Enter finale_effect = MotionPresets::DROP;
    double finale_pause = 0;
    float finale_distance = MotionPresets::DROP_DISTANCE;
    float tilt_min_deg = 0, tilt_max_deg = 0; ///< the range of the random angle at which an item starts

    bool wait_for_transition = true; ///< starts when the screen has been uncovered, or after MAX_REVEAL_WAIT
    std::string focus_target; ///< the path of the item that gets the keyboard focus

    void play();
    /// Hides the items until `play` is called.
    void prepare();
    bool is_running() const { return _is_running; }
    /// Ends the animation at once, with all items in their places.
    void finish_now();

    Signal<> finished;
    Signal<int, Control*> item_started; ///< index, item
    Signal<int, Control*> item_landed; ///< index, item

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
    void _end();

    std::vector<Item> _items;
    Tween _playing;
    /// Cancels a run that is still waiting, when a later one starts or the items are put in their places.
    Generation _runs;
    bool _is_running = false;
    bool _is_done = false;
};
