#pragma once
#include "engine/scene/node.h"
#include "game/display/notices.h"

class ToastColumn;

/// Shows the game's notices over every screen, until a service with more to tell takes their place.
class NoticeLayer : public Node, public Notices {
public:
    static constexpr int LAYER = 128;
    void notify_local(const std::string& title, const std::string& body, const std::string& kind) override;

protected:
    void enter() override;

private:
    ToastColumn* _toasts = nullptr;
};
