#pragma once
#include "engine/ui/control.h"

/// Shows how far something has progressed. Theme: boxes "track", "fill"; number "height".
class ProgressBar : public Control {
public:
    explicit ProgressBar(double to = 1) : _to(to) { }
    double value() const { return _value; }
    void set_value(double value);
    void set_range(double to);
    /// For work of unknown duration: shows a moving bar instead of the value.
    void set_endless(bool endless);

protected:
    float content_height(float width) const override;
    void draw(Canvas& canvas) override;
    void process(double seconds) override;
    std::string_view theme_type() const override { return "ProgressBar"; }

private:
    double _to;
    double _value = 0;
    double _phase = 0;
    bool _is_endless = false;
};
