/*
 * Collects a name for a match and hands both to the SaveManager. open() takes over the match and
 * prepares the fields; the main button and Enter in the name field both lead to _save(), which
 * closes the dialog only on success.
 */
#include "game/table/pause/save_game_dialog.h"
#include "engine/base/translation.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/drop_down.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/save_manager.h"

/// Lists the existing saves. A choice doesn't stay selected, so that the player can make it again.
class SaveChoice : public DropDown {
public:
    void offer(std::vector<MenuItem> saves)
    {
        set_items(std::move(saves));
        deselect();
    }
    void deselect()
    {
        // The index -1 means no choice, so the button shows a prompt instead of a name.
        choose_index(-1);
        set_text("Choisir…");
    }

protected:
    float content_width() const override { return 0; } // names may be long
};

SaveGameDialog::SaveGameDialog()
    : _content(lay_out()),
      _name(add_part<TextField>(_content, "NameField", "nom de la sauvegarde")),
      _hint(_content.add<Label>("Sauvegardes existantes (cliquer pour écraser) :", "Caption")),
      _saves(add_part<SaveChoice>(_content, "ExistingSaves")),
      _repeats_turn(add_part<Label>(_content, "TurnLabel", "Le tour en cours sera rejoué depuis son début.", "BodyS")),
      _error(add_part<Label>(
          _content, "ErrorLabel", "La partie n'a pas pu être sauvegardée. Ton appareil est-il plein ?", "BodyM"))
{
    set_name("SaveGameDialog");
    set_header("Sauvegarder la partie", false);
    set_actions("Sauvegarder", "Annuler");
    _name.set_clear_button(true);
    _hint.set_wrap(true);
    _repeats_turn.set_wrap(true);
    _error.set_wrap(true);
    _error.override_theme("text", Tokens::color("accent_danger"));
    // Choosing a save only copies its name into the field; nothing is replaced until the player
    // saves. The name is read before the choice is cleared.
    _saves.changed.connect(this, [this](int index) {
        _name.set_text(_saves.items()[std::size_t(index)].text);
        _saves.deselect();
    });
    _name.submitted.connect(this, &SaveGameDialog::_save);
    primary_pressed.connect(this, &SaveGameDialog::_save);
}

void SaveGameDialog::open(SavedGame game, bool repeats_turn)
{
    _game = std::move(game);
    const LocalTime now = tree().clock().local();
    // Suggests a name from the local time, such as "Partie du 05/03 09:07".
    _name.set_text(tr("Partie du %02d/%02d %02d:%02d", now.day, now.month, now.hour, now.minute));
    std::vector<MenuItem> saves;
    for (const auto& save : service<SaveManager>().list_saves())
        saves.push_back({.text = save.name, .is_translated = false});
    // Visibility is set before the list is moved away, because `saves` can't be relied on
    // afterwards.
    _hint.set_visible(!saves.empty());
    _saves.set_visible(!saves.empty());
    _saves.offer(std::move(saves));
    _repeats_turn.set_visible(repeats_turn);
    _error.hide();
    show();
    // Focus on the text field could bring up a screen keyboard over the dialog, so the button gets
    // it there, and also when no device is known.
    const auto* device = find_service<Device>();
    if (!device || device->facts().has_screen_keyboard)
        return primary_button()->grab_focus();
    _name.grab_focus(); // with a real keyboard, the player can type a name at once
    _name.select_all();
}

void SaveGameDialog::_save()
{
    // `_game` is kept after a failure, so the player can try again, perhaps with another name.
    if (!service<SaveManager>().save_game(_name.text(), _game)) {
        _error.show();
        // Follows the error label, which changes the height of the content.
        _clamp_panel();
        Motion::error_shake(*panel());
        return;
    }
    hide();
    saved.emit();
}

void SaveGameDialog::_dismiss()
{
    hide();
    cancelled.emit();
}
