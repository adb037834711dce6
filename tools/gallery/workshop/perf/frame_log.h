#pragma once
#include "engine/base/object.h"
#include <vector>

class Tree;

/// Microseconds since the program began, by the clock on the wall.
std::int64_t wall_time();

/// When each frame was drawn, and what it cost. While it records, every frame is drawn.
class FrameLog : public Object {
public:
    struct Frame {
        std::int64_t at = 0; ///< it was drawn
        double process_ms = 0, render_ms = 0;
    };

    explicit FrameLog(Tree& tree);
    void record(bool records);
    void clear() { _frames.clear(); }
    const std::vector<Frame>& frames() const { return _frames; }
    std::int64_t last_drawn() const { return _last_drawn; }

    // Between one frame and the next; that before the first began at `start`
    static constexpr double HITCH_MS = 33;
    double interval_ms(std::size_t frame, std::int64_t start) const;
    double longest_ms(std::int64_t start) const;
    int hitches(std::int64_t start) const;

private:
    Tree& _tree;
    std::vector<Frame> _frames;
    bool _records = false;
    std::int64_t _begun = 0, _drawing = 0, _last_drawn = 0;
};
