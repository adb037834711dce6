#pragma once
#include "engine/ui/control.h"
#include "game/interface/widgets/kit/game_toast.h"
#include <deque>

class CameraRig;

/// Short notices about what happens around the match: who has finished or left, that the match was saved, what went
/// wrong.
class GameToastLayer : public Control {
public:
    static constexpr std::string_view SELECT_PAWN_FIRST_TEXT = "Sélectionne d'abord un pion";

    GameToastLayer();
    /// Places notices below the panels that cover the upper edge of the camera's view.
    void follow(CameraRig& camera);
    /// Keeps notices below these controls, which show whose turn it is and the dice.
    void leave_free(std::initializer_list<std::reference_wrapper<Control>> parts);
    ToastColumn& column() const { return _toasts; }
    /// Also removes those that are still waiting.
    void dismiss_all();
    void tell(std::string text, std::string_view icon) { _toasts.push(std::move(text), icon, GameToast::INFO, false); }

protected:
    void ready() override;
    void resize() override { _place_column(); }

private:
    void _player_finished(int seat, int place);
    void _player_left(int seat, const std::string& reason);
    void _look_changed(int seat);
    void _pawn_needed();
    void _show_praise();
    void _place_soon();
    void _place_column();
    float _free_from(float top) const;

    Weak<CameraRig> _camera;
    std::vector<Weak<Control>> _kept_free;
    std::deque<std::string> _praises; ///< the first one is on the screen
    ToastColumn& _toasts = add<ToastColumn>();
};
