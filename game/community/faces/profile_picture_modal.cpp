/*
 * Lets the player choose, frame, upload or remove their own profile picture, as a dialog driven by
 * one state. MENU is the start; a picked file leads through LOADING to EDIT, the avatar button
 * leads to AVATARS, and saving or removing runs in UPLOADING. Each change goes through _enter,
 * which shows and enables the parts for that state, followed by the headers, actions and texts.
 * Slow image work runs on the Worker, while the state blocks further input until the result
 * arrives. A failed save returns to the state it came from, a successful one closes the dialog.
 */
#include "game/community/faces/profile_picture_modal.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/progress_bar.h"
#include "engine/ui/widgets/slider.h"
#include "game/community/faces/avatar_catalog.h"
#include "game/community/faces/profile_picture_manager.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"

using Codec = ProfilePictureCodec;

static constexpr char FRAMING_HINT[] = "Glisse pour cadrer. Pince ou utilise le curseur pour zoomer.",
                      AVATAR_HINT[] = "Touche un avatar, puis « Utiliser cet avatar ».";

static ProfilePictureManager& _pictures()
{
    return service<ProfilePictureManager>();
}

// Members are initialised in the order of their declaration in the class, not of this list, so
// _content has to stay declared before the parts that are added to it, and _zoom_row before its
// slider and button.
ProfilePictureModal::ProfilePictureModal()
    : _content(lay_out()),
      _preview(add_part<Avatar>(add_part<Center>(_content, "PreviewCenter"), "Preview", Avatar::S120)),
      _crop(add_part<PhotoCropView>(add_part<Center>(_content, "CropCenter"), "CropView")),
      _zoom_row(add_part<Row>(_content, "ZoomRow", 12.f)),
      _zoom(add_part<Slider>(_zoom_row, "ZoomSlider", 1, 4)),
      _rotate(add_part<IconButton>(_zoom_row, "RotateButton", "rotate-right")),
      _grid(add_part<AvatarPickerGrid>(_content, "AvatarGrid")),
      _hint(add_part<Label>(_content, "HintLabel", "", "BodyM")),
      _progress(add_part<ProgressBar>(_content, "Progress")),
      _status(add_part<Label>(_content, "StatusLabel", "", "BodyM")),
      _avatar_button(add_part<Button>(_content, "AvatarButton", "Choisir un avatar", "CtaSecondary")),
      _remove_button(add_part<Button>(_content, "RemoveButton", "", "FlatButton")),
      _picker(add<ImagePicker>())
{
    for (Label* text : {&_hint, &_status}) {
        text->set_wrap(true);
        text->set_text_align(HorizontalAlign::CENTER);
    }
    _zoom.set_horizontal(Align::FILL, 1);
    _zoom.set_vertical(Align::CENTER);
    _rotate.set_tooltip("Tourner la photo");
    _progress.set_endless(true);
    _avatar_button.set_minimum_size({0, 48});
    _remove_button.set_minimum_size({0, 48});
    _remove_button.override_theme("text", Tokens::color("accent_danger"));
}

void ProfilePictureModal::ready()
{
    _picker.picked.connect(this, &ProfilePictureModal::_decode);
    // A picker error belongs to the menu only. In another state it would replace the status of
    // what the player is doing now. The hint is passed again so that just the status changes.
    _picker.failed.connect(this, [this](const std::string& code) {
        if (_state == MENU)
            _show_texts(_hint.text(), Codec::error_message(code));
    });
    // The photo and the slider follow each other: a change of the photo updates the slider's range
    // and value, a change of the slider sets the photo's zoom.
    _crop.changed.connect(this, &ProfilePictureModal::_follow_zoom);
    _zoom.changed.connect(this, [this](double zoom) { _crop.set_zoom(float(zoom)); });
    _rotate.pressed.connect(&_crop, &PhotoCropView::rotate_quarter);
    // Picking an avatar clears the error of an earlier attempt and enables the primary button,
    // which _show_avatars has disabled.
    _grid.selected.connect(this, [this] {
        _show_texts(_hint.text());
        primary_button()->set_disabled(false);
    });
    _avatar_button.pressed.connect(this, &ProfilePictureModal::_show_avatars);
    _remove_button.pressed.connect(this, &ProfilePictureModal::_remove);
    primary_pressed.connect(this, &ProfilePictureModal::_press_primary);
    _pictures().my_picture_changed.connect(this, &ProfilePictureModal::_refresh_preview);
    interface().resized.connect(this, &ProfilePictureModal::_fit);
}

void ProfilePictureModal::open()
{
    _show_menu();
    show();
    _fit();
}

// ---------------------------------------------------------------------------------------------------------------------
// Display

void ProfilePictureModal::_enter(State state)
{
    // Has to be set first, as _follow_zoom below reads it. Outside the busy states the loop below
    // enables the buttons again, so a caller that wants one disabled must do that after _enter.
    _state = state;
    if (state != UPLOADING) { // during the upload, everything stays visible
        _preview.parent()->set_visible(state == MENU || state == LOADING);
        _crop.parent()->set_visible(state == EDIT);
        _zoom_row.set_visible(state == EDIT);
        _grid.set_visible(state == AVATARS);
        // Hidden for all states here, because only _show_menu knows whether the player may use
        // them and shows them again.
        _avatar_button.hide();
        _remove_button.hide();
    }
    _progress.set_visible(_is_busy());
    for (Button* button : {primary_button(), tertiary_button(), &_rotate, &_avatar_button, &_remove_button})
        button->set_disabled(_is_busy());
    _grid.set_interactive(!_is_busy());
    _follow_zoom();
}

void ProfilePictureModal::_show_texts(std::string hint, std::string status)
{
    set_optional_text(_hint, std::move(hint));
    set_optional_text(_status, std::move(status));
    _fit();
    // The layout is renewed before scrolling, so that the label's position already accounts for
    // the new texts.
    if (_status.is_shown()) { // on a phone in landscape, it may be outside the visible part
        interface().lay_out();
        find<ModalScroll>(SCROLL_NODE)->reveal(_status);
    }
}

// Rebuilds the menu from the current account and connection, so it also serves as the way back
// from every other state. The status is handed on in each branch, which lets a caller report a
// result together with the fresh menu.
void ProfilePictureModal::_show_menu(std::string status)
{
    _enter(MENU);
    // Lets go of the framed photo; the next one has to be picked again.
    _crop.set_image(nullptr);
    // Leaving the menu and coming back cancels a removal that was asked for but not confirmed.
    _is_removal_asked = false;
    _remove_button.set_text("Supprimer la photo");
    _refresh_preview();
    set_header("Photo de profil");
    const std::string block = _pictures().edit_block_reason();
    if (block == "account_required") {
        set_actions("Créer un compte");
        return _show_texts(
            "Crée un compte pour ajouter une photo de profil : elle sera visible par les autres joueurs.",
            std::move(status));
    }
    // While the player isn't authenticated, block isn't empty, so neither the avatar nor the
    // remove button appears, even if they have a picture.
    const bool has_picture = _pictures().has_my_picture(), has_avatars = block.empty() && AvatarCatalog::count() > 0;
    _remove_button.set_visible(block.empty() && has_picture);
    _avatar_button.set_visible(has_avatars);
    set_actions(has_picture ? "Changer de photo" : "Choisir une photo");
    if (!_picker.is_available()) {
        primary_button()->set_disabled(true);
        const std::string instead = has_avatars ? " " + tr("Tu peux choisir un avatar à la place.") : "";
        return _show_texts(Codec::error_message("picker_unavailable") + instead, std::move(status));
    }
    if (!block.empty()) {
        set_actions("Se reconnecter");
        return _show_texts("Connexion au serveur requise pour changer de photo.", std::move(status));
    }
    const std::string instead = has_avatars ? " " + tr("Pas de photo ? Choisis un avatar.") : "";
    _show_texts(tr("JPEG, PNG ou WebP. Ta photo sera visible par tous les joueurs.") + instead, std::move(status));
}

void ProfilePictureModal::_show_framing()
{
    _enter(EDIT);
    set_header("Cadrer la photo", false);
    set_actions("Enregistrer", "Annuler");
    _show_texts(FRAMING_HINT);
}

void ProfilePictureModal::_show_avatars()
{
    if (_state != MENU)
        return;
    _grid.ensure_built();
    _grid.clear_selection();
    _enter(AVATARS);
    set_header("Choisir un avatar", false);
    set_actions("Utiliser cet avatar", "Retour");
    // Must come after _enter, which has just enabled it. It stays disabled until an avatar is
    // selected, so _save_avatar has an index to work with.
    primary_button()->set_disabled(true);
    _show_texts(AVATAR_HINT);
}

/// Keeps everything as the player had it, so that they only have to press the button again.
void ProfilePictureModal::_fail(State back_to, const std::string& code)
{
    // Neither the photo with its framing nor the selected avatar is touched, and _press_primary
    // goes by the state, so "Réessayer" repeats the same save.
    _enter(back_to);
    set_actions("Réessayer", back_to == EDIT ? "Annuler" : "Retour");
    _show_texts(back_to == EDIT ? FRAMING_HINT : AVATAR_HINT, Codec::error_message(code));
}

void ProfilePictureModal::_refresh_preview()
{
    const auto& identity = service<PlayerIdentity>();
    _preview.set_identity(identity.has_identity() ? identity.my_display_name() : "");
    _preview.set_user_id(service<NetworkManager>().get_user_id());
}

void ProfilePictureModal::_follow_zoom()
{
    constexpr float LEAST_RANGE = 1.05f; // a photo that can hardly be enlarged needs no slider
    // The upper end is kept at 1.01 or more so that the range doesn't shrink to nothing. A photo
    // with a maximum of 1.0 gets 1.01 and a disabled slider; one with 3.0 gets 3.0. The range is
    // set before the value, which belongs to the new range.
    _zoom.set_range(PhotoCropView::MIN_ZOOM, std::max(_crop.max_zoom(), 1.01f));
    _zoom.set_value(_crop.zoom());
    _zoom.set_disabled(_state == UPLOADING || _crop.max_zoom() <= LEAST_RANGE);
}

/// Makes the pictures as large as possible without scrolling.
void ProfilePictureModal::_fit()
{
    constexpr float LARGEST = 320, SMALLEST = 140;
    constexpr Vec2 BESIDE{2 * SIDE_MARGIN + 48, 300}; // for everything else in the dialog
    if (is_in_tree()) {
        const Vec2 room = interface().size() * Vec2(1, MAX_HEIGHT_RATIO) - BESIDE;
        // The shorter side of the free room decides. A room of 500 by 260 gives a square of 260,
        // 700 by 600 is limited to 320, and 500 by 100 is raised to 140, with the small preview.
        _crop.set_minimum_size(Vec2(std::clamp(std::min(room.x, room.y), SMALLEST, LARGEST)));
        _preview.set_avatar_size(room.y < SMALLEST ? Avatar::S60 : Avatar::S120);
    }
    _clamp_panel();
}

// ---------------------------------------------------------------------------------------------------------------------
// Actions

void ProfilePictureModal::_press_primary()
{
    if (_state == EDIT) {
        _save_photo();
    } else if (_state == AVATARS) {
        _save_avatar();
    } else if (_state == MENU) {
        // Asked again instead of relying on the button's text, since the connection may have
        // changed after the menu was drawn.
        const std::string block = _pictures().edit_block_reason();
        if (block == "account_required") {
            service<NavStack>().push(std::string(AccountDoor::SCENE));
            _close();
        } else if (!block.empty()) {
            _reconnect();
        } else {
            // Clears an old error. The state stays MENU while the picker is open, which is what
            // _decode checks for when the file arrives.
            _show_texts(_hint.text());
            _picker.open();
        }
    }
}

void ProfilePictureModal::_press_tertiary()
{
    if (_state == EDIT || _state == AVATARS)
        _show_menu();
}

// Goes back one step: from framing or the avatars to the menu, and only from there out of the
// dialog. While loading or uploading nothing happens, so the dialog stays until the result is
// there.
void ProfilePictureModal::dismiss()
{
    if (_state == MENU)
        ModalBase::dismiss();
    else
        _press_tertiary();
}

void ProfilePictureModal::_close()
{
    // After an upload the state is still UPLOADING, in which dismiss() would do nothing.
    _state = MENU;
    ModalBase::dismiss();
}

void ProfilePictureModal::_dismiss()
{
    hide();
    closed.emit();
}

void ProfilePictureModal::simulate_avatar_pick(int index)
{
    if (_state == AVATARS)
        _grid.select(index);
}

Task<> ProfilePictureModal::_reconnect()
{
    _enter(LOADING);
    _show_texts("Connexion…");
    // Only the error text depends on the answer; the menu itself asks for the block reason again.
    const bool is_online = co_await service<NetworkManager>().ensure_authenticated_async();
    _show_menu(is_online ? "" : Codec::error_message("network"));
}

/// Ignores the file if the player has gone on in the meantime: the system's dialog may still have been open.
Task<> ProfilePictureModal::_decode(std::string file)
{
    if (_state != MENU)
        co_return;
    _enter(LOADING);
    _show_texts("Préparation de l'image…");
    Codec::Source source =
        co_await service<Worker>().run([file = std::move(file)] { return Codec::load_source(file); });
    if (!source.ok)
        co_return _show_menu(Codec::error_message(source.error));
    // Set before _show_framing, whose _enter adjusts the slider to the zoom limits of this photo.
    _crop.set_image(std::make_shared<const Image>(std::move(source.image)));
    _show_framing();
}

Task<> ProfilePictureModal::_save_photo()
{
    _enter(UPLOADING);
    _show_texts("Préparation de la photo…");
    // The image and the square are captured by value at the start, so the worker doesn't read the
    // view while it runs.
    const Codec::Upload upload = co_await service<Worker>().run([image = _crop.image(), square = _crop.crop_rect()] {
        return Codec::build_upload(Codec::crop_square(*image, square));
    });
    if (!upload.ok)
        co_return _fail(EDIT, upload.error);
    _show_texts("Envoi de la photo…");
    co_await _upload(upload.full, upload.thumb, EDIT);
}

Task<> ProfilePictureModal::_save_avatar()
{
    _enter(UPLOADING);
    _show_texts("Enregistrement de l'avatar…");
    const auto pair =
        co_await service<Worker>().run([index = _grid.selected_index()] { return AvatarCatalog::upload_pair(index); });
    if (!pair.ok)
        co_return _fail(AVATARS, pair.error);
    co_await _upload(pair.full, pair.thumb, AVATARS);
}

// Shared by photos and avatars; `from` is the state to return to if the upload fails.
Task<> ProfilePictureModal::_upload(std::string full, std::string thumb, State from)
{
    // The connection may have been lost during framing. The answer isn't checked here, as the
    // result of the upload decides what is shown.
    if (_pictures().edit_block_reason() == "not_authenticated")
        co_await service<NetworkManager>().ensure_authenticated_async();
    const CallResult sent = co_await _pictures().upload_my_picture_async(std::move(full), std::move(thumb));
    if (!sent.ok)
        co_return _fail(from, sent.error);
    picture_saved.emit();
    _close();
}

Task<> ProfilePictureModal::_remove()
{
    if (_state != MENU)
        co_return;
    // The first press finds false, sets it to true and only asks; the second finds true and
    // removes the picture.
    if (!std::exchange(_is_removal_asked, true)) {
        _remove_button.set_text("Confirmer la suppression");
        co_return _show_texts("Ta photo sera retirée pour tous les joueurs.");
    }
    _enter(UPLOADING);
    _show_texts("Suppression de la photo…");
    const CallResult removed = co_await _pictures().remove_my_picture_async();
    // The menu is restored before the signal, so that a receiver finds the dialog in MENU, where
    // it can be dismissed.
    _show_menu(removed.ok ? tr("Photo supprimée.") : Codec::error_message(removed.error));
    if (removed.ok)
        picture_removed.emit();
}
