#include "game/interface/navigation/nav_stack.h"
#include "engine/base/log.h"
#include "engine/platform/device.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/interface/display/notices.h"
#include "game/interface/navigation/scene_loader.h"
#include "game/interface/widgets/dialogs/exit_confirm_modal.h"
#include <glm/geometric.hpp>

namespace {

/// Whoever taps twice means the button that led here, not what has come up beneath his finger; whoever drags means the
/// new screen. Back may be hurried.
class SecondTaps : public Node {
    void ready() override
    {
        tree().scene_changed.connect(this, [this] {
            const int depth = service<NavStack>().depth();
            if (depth >= std::exchange(_depth, depth))
                _came_forward_at = tree().clock().milliseconds();
        });
        tree().input().listen(*this, Input::FIRST, [this](const InputEvent& event) { return _holds_back(event); });
    }

    bool _holds_back(const InputEvent& event)
    {
        constexpr int PAUSE_MS = 500;
        constexpr float REACH = 48, DRAG_START = 10;
        const float distance = glm::distance(event.position, _last.position);
        if (event.is_tap_down()) {
            _last = event;
            return _is_second = distance < REACH && tree().clock().milliseconds() - _came_forward_at < PAUSE_MS;
        }
        if (event.is_tap_up())
            _is_second = false;
        else if (_is_second && event.kind == InputEvent::Kind::MOVE && event.finger == _last.finger
            && distance >= DRAG_START) {
            _came_forward_at -= PAUSE_MS;
            tree().input().dispatch(InputEvent(_last));
        }
        return false;
    }

    int _depth = 0;
    std::int64_t _came_forward_at = 0;
    InputEvent _last; ///< press
    bool _is_second = false; ///< and nobody has heard of it
};

}

/// The fields are empty afterwards, whether it comes to the visit or not.
NavStack::Visit NavStack::_asked_visit(std::string_view scene_path)
{
    Visit visit{std::string(scene_path)};
    for (const scenes::Question& question : scenes::about(scene_path).asked)
        visit.asked.push_back(question.take());
    return visit;
}

void NavStack::_put(const Visit& visit)
{
    const std::vector<scenes::Question>& questions = scenes::about(visit.path).asked;
    for (std::size_t i = 0; i < visit.asked.size(); i++)
        questions[i].put(visit.asked[i]);
}

void NavStack::push(const std::string& scene_path)
{
    Way way = _stack;
    const std::string current = current_scene_path();
    const auto differs = [&](const Visit& visit) { return visit.path != current; };
    const auto repeated = std::find_if(way.rbegin(), way.rend(), differs) - way.rbegin();
    if (!current.empty() && repeated < MAX_CONSECUTIVE)
        way.push_back(current == _shown.path ? _shown : Visit{current});
    _go(_asked_visit(scene_path), std::move(way));
}

void NavStack::replace(const std::string& scene_path)
{
    _go(_asked_visit(scene_path), _stack);
}

void NavStack::back()
{
    if (_is_loading)
        return;
    if (_stack.empty()) {
        _perform(current_scene_path() == MAIN_MENU_SCENE ? Back::CONFIRM_EXIT_APP : Back::HOME_TAB);
        return;
    }
    Way way = _stack;
    Visit target = std::move(way.back());
    way.pop_back();
    _go(std::move(target), std::move(way));
}

void NavStack::reset(const std::string& scene_path, const std::vector<std::string>& beneath)
{
    Way way;
    for (const std::string& path : beneath)
        way.push_back(_asked_visit(path));
    _go(_asked_visit(scene_path), std::move(way));
}

void NavStack::_go(Visit visit, Way way)
{
    if (_is_loading || visit.path.empty())
        return;
    std::swap(_stack, way);
    if (simulated) {
        simulated_scene = visit.path;
        _put(visit);
    } else if (visit.path == MATCH_SCENE)
        _start_match(std::move(way));
    else
        _change(std::move(visit), std::move(way));
}

Task<> NavStack::_start_match(Way former_way)
{
    if (!co_await service<SceneLoader>().goto_scene(std::string(MATCH_SCENE)))
        _stack = std::move(former_way);
}

Task<> NavStack::_change(Visit visit, Way former_way)
{
    _is_loading = true;
    _report_time(visit.path);
    const auto preparation = service<SceneLoader>().prepare(visit.path);
    const bool is_ready = co_await ended(preparation) && preparation.result();
    tree().defer(*this, [=, this] {
        _is_loading = false;
        if (is_ready && _show(visit))
            return;
        log_warning("NavStack: échec du changement de scène vers {}.", visit.path);
        _stack = former_way;
        Notices::screen_failed();
    });
}

bool NavStack::_show(const Visit& visit)
{
    _put(visit);
    auto screen = scenes::build(visit.path);
    const bool is_built = screen != nullptr;
    if (is_built)
        tree().change_scene(std::move(screen));
    Visit shown = _asked_visit(visit.path); // without what the screen has taken out
    if (is_built)
        _shown = std::move(shown);
    return is_built;
}

std::vector<std::string> NavStack::paths() const
{
    std::vector<std::string> paths;
    for (const Visit& visit : _stack)
        paths.push_back(visit.path);
    return paths;
}

std::string NavStack::destination_label() const
{
    return scenes::about(peek()).name;
}

std::string NavStack::current_scene_path() const
{
    if (simulated)
        return simulated_scene;
    const Node* scene = tree().current_scene();
    return scene ? scenes::path_of(*scene) : "";
}

void NavStack::ready()
{
    _layer = &add<Layer>(LAYER);
    add<SecondTaps>();
    tree().scene_changed.connect(this, &NavStack::_prefetch_if_home);
    tree().defer(*this, [this] { _prefetch_if_home(); });
    if (auto* device = find_service<Device>())
        device->back_requested.connect(this, &NavStack::back_requested);
    // On every screen the key closes a dialog; only a match is left by it.
    tree().input().listen(*this, Input::REST, [this](const InputEvent& event) {
        const bool is_escape = event.kind == InputEvent::Kind::KEY_DOWN && event.key == Key::ESCAPE;
        ModalBase* dialog = is_escape ? topmost_popup() : nullptr;
        if (!dialog || !dialog->can_dismiss_on_outside_click())
            return false;
        dialog->dismiss();
        return true;
    });
}

void NavStack::reset_for_tests()
{
    _stack.clear();
    service<SceneLoader>().forget_prepared();
    simulated = _is_loading = false;
    simulated_scene.clear();
    if (_exit_confirm)
        _exit_confirm->hide();
}
