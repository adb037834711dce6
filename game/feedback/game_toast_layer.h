#pragma once
#include "engine/ui/control.h"
#include "game/widgets/kit/game_toast.h"

class CameraRig;

/// Tells what happens beside the game in short notices: who finished or left, that the match was saved, what went
/// wrong.
class GameToastLayer : public Control {
public:
    static constexpr std::string_view SELECT_PAWN_FIRST_TEXT = "Sélectionne d'abord un pion";

    GameToastLayer();
    /// Whose view the notices stand in: below the panels that cover its upper edge.
    void follow(CameraRig& camera);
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
    void _place_column();
    void _give_way_to_dice();

    Weak<CameraRig> _camera;
    ToastColumn& _toasts = add<ToastColumn>();
};
