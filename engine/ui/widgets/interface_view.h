#pragma once
#include "engine/ui/interface.h"

/// Shows another interface, whose controls have a size and a focus of their own, and a theme when it is given one. What
/// is added to `content()` stands in it.
class InterfaceView : public Control {
public:
    InterfaceView();
    Interface& content() const { return _content; }
    /// In units of the content, which is then drawn as large as fits; none: the content is as large as this view.
    void set_content_size(std::optional<Vec2> units);
    /// From the content's coordinates to this control's.
    Transform2D from_content() const;

protected:
    void resize() override;
    bool pointer_event(const InputEvent& event) override;
    bool key_event(const InputEvent& event) override;
    void hover_change() override;
    std::string_view theme_type() const override { return "InterfaceView"; }

private:
    void _bring_up_to_date();
    Interface* _inner() const override { return &_content; }
    Transform2D _inner_place() const override { return from_content(); }

    Interface& _content;
    std::optional<Vec2> _content_size;
};
