/*
 * Declares a modal dialog that moves between a menu, the framing of a photo and a grid of avatars,
 * with two further states for the time while work is under way. `_state` records where the dialog
 * stands, and `_is_busy` derives from it whether a click outside may dismiss the dialog. The slow
 * actions are coroutines, and the outcome is announced through signals, so the opener need not
 * wait for it.
 */
#pragma once
#include "game/community/faces/avatar_picker_grid.h"
#include "game/community/faces/image_picker.h"
#include "game/community/faces/photo_crop_view.h"
#include "game/interface/widgets/dialogs/modal_base.h"
#include "game/interface/widgets/kit/avatar.h"

class ProgressBar;
class Slider;

/// Lets the player choose their profile picture: a part of a photo, or a drawn avatar.
class ProfilePictureModal : public ModalBase {
public:
    enum State { MENU, LOADING, EDIT, UPLOADING, AVATARS };

    ProfilePictureModal();
    void open();
    void dismiss() override;
    // A stray click must not end the dialog in LOADING or UPLOADING. In the three other states it
    // may.
    bool can_dismiss_on_outside_click() const override { return !_is_busy(); }

    Signal<> picture_saved, picture_removed;
    Signal<> closed;

    // For tools and tests
    void simulate_pick(std::string file) { _decode(std::move(file)); }
    void simulate_avatar_pick(int index);
    State current_state() const { return _state; }
    AvatarPickerGrid& avatar_grid() const { return _grid; }
    Button& avatar_button() const { return _avatar_button; }
    PhotoCropView& crop_view() const { return _crop; }

protected:
    void ready() override;
    void _dismiss() override;
    void _press_tertiary() override;

private:
    bool _is_busy() const { return _state == LOADING || _state == UPLOADING; }

    // Display
    void _enter(State state);
    void _show_menu(std::string status = "");
    void _show_framing();
    void _show_avatars();
    void _show_texts(std::string hint, std::string status = "");
    void _fail(State back_to, const std::string& code);
    void _refresh_preview();
    void _follow_zoom();
    void _fit();

    // Actions
    void _press_primary();
    Task<> _reconnect();
    Task<> _decode(std::string file);
    Task<> _save_photo();
    Task<> _save_avatar();
    Task<> _upload(std::string full, std::string thumb, State from);
    Task<> _remove();
    void _close();

    // References can't be bound later or rebound, so the constructor has to bind each of these,
    // and it does so in the order of declaration.
    Box& _content;
    Avatar& _preview;
    PhotoCropView& _crop;
    Row& _zoom_row;
    Slider& _zoom;
    Button& _rotate;
    AvatarPickerGrid& _grid;
    Label& _hint;
    ProgressBar& _progress;
    Label& _status;
    Button& _avatar_button;
    Button& _remove_button;
    ImagePicker& _picker;

    State _state = MENU;
    bool _is_removal_asked = false;
};
