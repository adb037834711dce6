#pragma once
#include "engine/ui/control.h"

class Texture;

/// Shows a texture.
class Picture : public Control {
public:
    /// FIT: whole, with its proportions. COVER: fills the control, cut where it is too long. STRETCH: as it comes.
    enum Mode { FIT, COVER, STRETCH };

    explicit Picture(std::shared_ptr<Texture> texture = nullptr, Mode mode = FIT);
    void set_texture(std::shared_ptr<Texture> texture);
    const std::shared_ptr<Texture>& texture() const { return _texture; }
    void set_mode(Mode mode);
    /// A part of the texture, in pixels; empty: all of it.
    void set_source(const Rect& source);
    /// Of the picture alone, not of the children.
    void set_color(Color color);

protected:
    void draw(Canvas& canvas) override;

private:
    std::shared_ptr<Texture> _texture;
    Rect _source;
    Color _color;
    Mode _mode;
};
