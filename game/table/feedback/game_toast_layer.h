#pragma once
#include "engine/ui/control.h"
#include "game/interface/widgets/kit/game_toast.h"

class CameraRig;

/// Tells what happens beside the game in short notices: who finished or left, that the match was saved, what went
/// wrong.
class GameToastLayer : public Control {
public:
    static constexpr std::string_view SELECT_PAWN_FIRST_TEXT = "Sélectionne d'abord un pion";

    GameToastLayer();
    /// Whose view the notices stand in: below the panels that cover its upper edge.
    void follow(CameraRig& camera);
    /// What says whose turn it is, and his dice: notices stand below them.
    void leave_free(std::initializer_list<std::reference_wrapper<Control>> parts);
    ToastColumn& column() const { return _toasts; }
    void tell(std::string text, std::string_view icon) { _toasts.push(std::move(text), icon, GameToast::INFO, false); }

protected:
    void ready() override;
    void resize() override { _place_column(); }

private:
    void _player_finished(int seat, int place);
    void _player_left(int seat, const std::string& reason);
    void _look_changed(int seat);
    void _pawn_needed();
    void _place_soon();
    void _place_column();
    float _free_from(float top) const;

    Weak<CameraRig> _camera;
    std::vector<Weak<Control>> _kept_free;
    ToastColumn& _toasts = add<ToastColumn>();
};
