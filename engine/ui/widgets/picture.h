#pragma once
#include "engine/ui/control.h"

class Texture;

/// Shows a texture.
class Picture : public Control {
public:
    /// FIT: whole, in its proportions. COVER: fills the control, with the rest cut off. STRETCH: distorted to fill the
    /// control.
    enum Mode { FIT, COVER, STRETCH };

    explicit Picture(std::shared_ptr<Texture> texture = nullptr, Mode mode = FIT);
    void set_texture(std::shared_ptr<Texture> texture);
    const std::shared_ptr<Texture>& texture() const { return _texture; }
    void set_mode(Mode mode);
    /// The part of the texture to show, in pixels. Empty: all of it.
    void set_source(const Rect& source);
    /// Tints the picture, but not the children.
    void set_color(Color color);

protected:
    void draw(Canvas& canvas) override;

private:
    std::shared_ptr<Texture> _texture;
    Rect _source;
    Color _color;
    Mode _mode;
};
