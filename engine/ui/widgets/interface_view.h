#pragma once
#include "engine/ui/interface.h"

/// Shows another interface inside this control. Add controls to `content()`. They have their own units and focus, and
/// their own theme if one is set.
class InterfaceView : public Control {
public:
    InterfaceView();
    Interface& content() const { return _content; }
    /// The size of the content in its own units; it is scaled to fit into this view. Empty: the content is as large as
    /// this view.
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
