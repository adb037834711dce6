/*
 * Registers a screen whose buttons open a short question, a long one and a sheet, or move between
 * screens. The constructor creates the one ConfirmModal and the one Sheet, and the buttons reuse
 * them at each press. Movement goes through NavStack.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/dialogs/sheet.h"
#include "tools/gallery/interface/widgets/open.h"

namespace {

/// Opens every kind of dialog over a screen.
class DialogGallery : public Control {
public:
    DialogGallery();

private:
    Button& _button(std::string text);
    Task<> _ask(bool is_long);

    // The constructor sets all three. `_column` has to be set before the first call of _button(),
    // which adds to it.
    Column* _column = nullptr;
    ConfirmModal* _question = nullptr;
    Sheet* _sheet = nullptr;
};

}

DialogGallery::DialogGallery()
{
    place(anchors::FULL);
    add<Panel>("Surface0").place(anchors::FULL);
    auto& middle = add<Center>();
    middle.place(anchors::FULL);
    _column = &middle.add<Column>(12);
    _column->add<Label>("Boîtes de dialogue", "DisplayL").set_text_align(HorizontalAlign::CENTER);
    _button("Poser une question").pressed.connect(this, [this] { _ask(false); });
    _button("Dire beaucoup").pressed.connect(this, [this] { _ask(true); });
    _button("Ouvrir une feuille").pressed.connect(this, [this] { _sheet->open(); });
    // Opens this same scene once more, so the stack can be made as deep as wanted; "Retour" then
    // asks to go back.
    _button("Aller plus loin").pressed.connect(this, [] { service<NavStack>().push("scenes/test/dialogs"); });
    _button("Commencer une partie").pressed.connect(this, [] { service<NavStack>().push("scenes/main"); });
    _button("Retour").pressed.connect(this, [] { service<NavStack>().back_requested(); });

    // Added after the column, so that both lie over it. The handlers above read these pointers
    // only when a button is pressed, by which time they are set.
    _question = &add<ConfirmModal>();
    _sheet = &add<Sheet>(420);
    _sheet->set_title("Choisir un plateau");
    _sheet->set_cta_text("Valider");
    for (const char* name : {"Bois clair", "Porcelaine", "Nuit étoilée", "Jardin d'été", "Banquise"})
        _sheet->content_slot().add<Button>(name, "CtaSecondary");
}

// The common minimum width of 280 keeps short and long captions aligned, while the height is left
// to the button.
Button& DialogGallery::_button(std::string text)
{
    auto& button = _column->add<Button>(std::move(text), "CtaSecondary");
    button.set_minimum_size({280, 0});
    return button;
}

Task<> DialogGallery::_ask(bool is_long)
{
    std::string message = "Les autres joueurs continueront sans toi, et ta place sera prise par l'ordinateur.";
    // Each round doubles the text, so four rounds turn one sentence into 16 copies, enough to test
    // a long message. If `is_long` is false the loop doesn't run.
    for (int i = 0; is_long && i < 4; i++)
        message += " " + message;
    // The answer is ignored, as only the look of the dialog matters here. `message` lives in the
    // coroutine until the question has been answered.
    co_await _question->ask("Quitter la partie ?", message, "Quitter", "Rester", is_long);
}

void add_dialog_gallery()
{
    scenes::add<DialogGallery>("scenes/test/dialogs");
}
