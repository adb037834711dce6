/*
 * Follows a new profile picture from the chosen file to the uploaded result, one layer at a time.
 * The first tests drive the crop view with numbers and input events, the next ones let a fake
 * plugin answer the file picker, and the last ones operate the whole dialog against a simulated
 * network. Signals and tasks deliver results over several frames, so the fixtures step the tree
 * before they look at an outcome.
 */
#include "engine/platform/native_plugins.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/slider.h"
#include "game/community/faces/file_dialog.h"
#include "game/community/faces/open.h"
#include "game/community/faces/profile_picture_manager.h"
#include "game/community/faces/profile_picture_modal.h"
#include "game/community/profile/picture_choice.h"
#include "game/connections/online/session/network_manager.h"
#include "game/home/accounts/open.h"
#include "game/interface/widgets/kit/list_row.h"
#include "tests/community/faces/photos.h"
#include "tests/home/menus/desk.h"
#include <fstream>

using Modal = ProfilePictureModal;

// ---------------------------------------------------------------------------------------------------------------------
// Framing

namespace {

// Holds a crop view at a fixed place and counts its change signals, so that tests can compare
// screen distances with photo pixels.
struct Framing : Stage {
    Framing()
    {
        // The numbers are the left, top, right and bottom edges. The view is therefore 360 pixels
        // wide and high, with its centre at (280, 230), and the touches below are placed around
        // that point.
        view.place(anchors::TOP_LEFT, {100, 50, 460, 410});
        view.changed.connect([this] { changes++; });
        step(2);
    }
    void show(int width, int height)
    {
        view.set_image(std::make_shared<const Image>(width, height));
        // Reset after the image is set, so that the counter contains just what the test does
        // afterwards.
        changes = 0;
    }
    void touch(InputEvent::Kind kind, int finger, Vec2 place)
    {
        tree.input().push({.kind = kind, .position = place, .finger = finger, .button = PointerButton::LEFT});
        step();
    }

    PhotoCropView& view = tree.root().add<PhotoCropView>();
    int changes = 0;
};

using Square = ProfilePictureCodec::Square;

}

TEST_F(Framing, ReturnsTheCropInsideTheCircle)
{
    // Without an image the crop is an empty square, and a zoom request leaves the zoom at 1.
    EXPECT_EQ(view.crop_rect(), Square());
    view.set_zoom(3);
    EXPECT_EQ(view.zoom(), 1);
    show(1024, 768);
    // At zoom 1 the crop is the largest centred square: its side is 768 and x is (1024 - 768) / 2
    // = 128. Zoom 2 halves the side to 384, which gives x = 320 and y = 192.
    EXPECT_EQ(view.crop_rect(), (Square{128, 0, 768}));
    view.set_zoom(2);
    EXPECT_EQ(view.crop_rect(), (Square{320, 192, 384}));
    // Setting the zoom it already has must not emit another change.
    view.set_zoom(2);
    EXPECT_EQ(changes, 1);
    view.set_zoom(1);
    // Dragging the photo to the left moves the crop to the right, here up to 1024 - 768 = 256. At
    // this zoom there is no room vertically, so y stays 0.
    view.pan({-500, 90});
    EXPECT_EQ(view.crop_rect(), (Square{256, 0, 768})) << "the crop stays within the photo";
    view.rotate_quarter();
    EXPECT_EQ(view.image()->width, 768);
    // Turning centres the crop again: (1024 - 768) / 2 = 128. A crop still pushed to the edge
    // would be at 0 or 256.
    EXPECT_EQ(view.crop_rect(), (Square{0, 128, 768}));
    // The largest zoom is the side divided by 96, kept between 1 and 4. A side of 200 allows 200 /
    // 96 = 2.08, while 1024 would allow 10.7 and is limited to 4. The crop thus keeps at least 96
    // pixels.
    for (const auto& [side, zoom] : {std::pair(96, 1.f), {200, 200 / 96.f}, {384, 4.f}, {1024, 4.f}}) {
        show(side, side);
        EXPECT_FLOAT_EQ(view.max_zoom(), zoom);
        view.set_zoom(9);
        EXPECT_GE(view.crop_rect().side, 96);
    }
}

TEST_F(Framing, FollowsTouchMouseAndWheel)
{
    using Kind = InputEvent::Kind;
    show(1024, 1024);
    // The fingers start 60 pixels apart, on both sides of the centre, and end 120 apart, which
    // doubles the zoom.
    touch(Kind::PRESS, 0, {250, 230});
    touch(Kind::PRESS, 1, {310, 230});
    touch(Kind::MOVE, 1, {370, 230}); // the fingers are now twice as far apart
    EXPECT_NEAR(view.zoom(), 2, 0.01);
    touch(Kind::RELEASE, 1, {370, 230});
    const Square before = view.crop_rect();
    // The remaining finger goes on dragging after the other one was lifted. It moves left, so the
    // crop moves right.
    touch(Kind::MOVE, 0, {240, 230});
    EXPECT_GT(view.crop_rect().x, before.x);
    touch(Kind::RELEASE, 0, {240, 230});

    // Setting the same image again resets the framing, so one notch of the wheel leads from 1 to
    // 1.1.
    view.set_image(view.image());
    // Builds mouse events: unlike touch(), it sets no finger, and it passes the relative movement
    // along.
    const auto point = [](Kind kind, Vec2 place, Vec2 by = {}) {
        return InputEvent{
            .kind = kind, .position = place, .relative = by, .button = PointerButton::LEFT, .is_held = true};
    };
    tree.input().push(point(Kind::WHEEL, {280, 230}, {0, 1}));
    step();
    EXPECT_FLOAT_EQ(view.zoom(), 1.1f);
    view.set_zoom(2);
    const Square middle = view.crop_rect();
    // The last move comes after the release and must have no effect, although the event says that
    // the button is held.
    for (const auto& event : {point(Kind::PRESS, {280, 230}), point(Kind::MOVE, {270, 230}, {-10, 0}),
             point(Kind::RELEASE, {270, 230}), point(Kind::MOVE, {200, 230}, {-70, 0})}) {
        tree.input().push(event);
        step();
    }
    // At zoom 2 the crop's 512 photo pixels fill a circle 336 pixels wide. Dragging by 10 moves
    // the crop by 10 * 512 / 336, about 15 photo pixels.
    EXPECT_NEAR(view.crop_rect().x - middle.x, 10 * 1024 / 336 / 2, 1);
}

// ---------------------------------------------------------------------------------------------------------------------
// Picking a file

namespace {

// Serves as the plugin registry itself, so a test decides through wanted which plugin the picker
// finds. The picker's three signals all end up in outcome, as one string that is easy to compare.
struct ImagePickerTest : Stage, NativePlugins {
    struct Plugin : NativePlugin {
        void call(std::string method, std::vector<Json> arguments) override { calls.push_back(method); }
        std::vector<std::string> calls;
    };
    ImagePickerTest()
    {
        picker.picked.connect([this](const std::string& file, const std::string& name) {
            outcome = fmt::format("{}: {}", name, file.size());
        });
        picker.cancelled.connect([this] { outcome = "cancelled"; });
        picker.failed.connect([this](const std::string& code) { outcome = code; });
    }
    NativePlugin* find(std::string_view name) override { return name == wanted ? &plugin : nullptr; }
    std::string path(const std::string& name) const { return user_folder().path_of(name).string(); }
    // Runs one request from opening to the plugin's answer. It opens the picker twice on purpose,
    // because a second request must not reach the plugin while the first is running. An empty
    // result means that no signal came.
    std::string answer(const std::string& word, const std::vector<Json>& values)
    {
        outcome.clear();
        picker.open();
        picker.open();
        plugin.answered.emit(word, values);
        step();
        return outcome;
    }

    Plugin plugin;
    // The single name that find() answers to. While it is empty, the picker finds no plugin under
    // its own names.
    std::string_view wanted;
    ImagePicker& picker = tree.root().add<ImagePicker>();
    std::string outcome;
};

}

TEST_F(ImagePickerTest, UsesThePluginOnPhones)
{
    device.script().system = "iOS";
    EXPECT_FALSE(picker.is_available());
    picker.open();
    EXPECT_EQ(outcome, "picker_unavailable");
    tree.provide_service<NativePlugins>(*this);
    wanted = ImagePicker::IOS_SINGLETON;
    EXPECT_TRUE(picker.is_available());
    user_folder().write("tmp/photo.jpg", "12345");
    user_folder().write("tmp/empty.jpg", "");
    // The picker passes on the file's name without its folder, and the contents, of which the
    // fixture notes the size.
    EXPECT_EQ(answer("tpp_picked", {path("tmp/photo.jpg")}), "photo.jpg: 5");
    EXPECT_EQ(plugin.calls, std::vector<std::string>{"tpp_pick_image"})
        << "the second request is ignored while the first one is running";
    EXPECT_EQ(answer("tpp_picked", {path("tmp/empty.jpg")}), "read_failed");
    EXPECT_TRUE(user_folder().list("tmp").empty()) << "the temporary files were deleted";
    EXPECT_EQ(answer("tpp_cancelled", {}), "cancelled");
    std::string warnings;
    const LogCapture log([&](LogLevel, const std::string& line) { warnings += line + "\n"; });
    EXPECT_EQ(answer("tpp_error", {"7", "no"}), "plugin_error");
    // The plugin names a file that does not exist, which the player sees as the same error as an
    // empty file.
    EXPECT_EQ(answer("tpp_picked", {path("gone.jpg")}), "read_failed");
    EXPECT_NE(warnings.find("ImagePicker: erreur du plugin iOS (7 : no)"), warnings.npos);
    EXPECT_NE(warnings.find("gone.jpg, erreur 2)"), warnings.npos);
    EXPECT_FALSE(picker.is_open());
}

TEST_F(ImagePickerTest, UsesTheSystemsDialogOrTheGamesOwn)
{
    tree.provide_service<NativePlugins>(*this);
    wanted = ImagePicker::FILE_DIALOG;
    // Writing one byte after a jump of 20 MiB makes a file of 20,971,521 bytes without producing
    // its contents in memory.
    std::ofstream(path("large.png")).seekp(20 * 1024 * 1024) << "x";
    user_folder().write("photos/zoe.png", "123");
    EXPECT_EQ(answer("chosen", {path("large.png")}), "file_too_large");
    EXPECT_EQ(answer("chosen", {path("photos/zoe.png")}), "zoe.png: 3");
    EXPECT_EQ(answer("chosen", {}), "cancelled");
    // When the system has no dialog, the picker opens the game's own. The request is still running
    // then, hence no outcome yet.
    EXPECT_EQ(answer("unavailable", {}), "");
    EXPECT_TRUE(picker.is_open());

    auto& dialog = *tree.root().all<FileDialog>().at(0);
    // These files cover an extension in capitals, a wrong type, a hidden file and a picture inside
    // a subfolder. Only the first may be listed, besides the folder "old" itself.
    for (const char* name : {"photos/Été.JPG", "photos/letter.txt", "photos/.hidden.png", "photos/old/a.png"})
        user_folder().write(name, "1234");
    dialog.open(user_folder().path_of("photos"));
    step(2);
    const auto rows = dialog.all<ListRow>();
    std::vector<std::string> names;
    for (const ListRow* row : rows)
        names.push_back(row->find<Label>("TitleLabel")->text());
    // The way up comes first, then folders, then pictures. "Été" stands before "zoe", although its
    // first byte is larger than that of "z".
    EXPECT_EQ(names, (std::vector<std::string>{"Dossier au-dessus", "old", "Été.JPG", "zoe.png"}));
    rows.at(2)->press();
    step(60);
    EXPECT_EQ(outcome, "Été.JPG: 4");
    // On Android there is no dialog of the game's own to fall back on, so the same answer ends the
    // request with an error.
    device.script().system = "Android";
    EXPECT_EQ(answer("unavailable", {}), "picker_unavailable");
}

// ---------------------------------------------------------------------------------------------------------------------
// The dialog

namespace {

// Opens the accounts and the faces on a desk of a phone's size, since the dialog needs both:
// guests are sent to the account screen, others upload.
struct PictureChoiceTest : Desk {
    PictureChoiceTest()
    {
        open_accounts(tree);
        open_faces(tree);
        hold({390, 844});
        pictures = &service<ProfilePictureManager>();
    }
    void sign_up()
    {
        service<NetworkManager>().signup_email_async("zoe@example.com", "12345678");
        step(60);
    }
    // Starts a choice and keeps its task, whose result the tests read once the dialog has closed.
    // A former dialog must have left the tree by then, as the first one found is returned.
    Modal& open_modal()
    {
        choice = service<PictureChoice>().choose_picture();
        step(30);
        return *tree.root().all<Modal>().at(0);
    }
    // Treats a hidden label like an empty one, so that a test sees just what the player can read.
    static std::string text(const Modal& modal, std::string_view label)
    {
        const auto* found = modal.find<Label>(label);
        return found->is_shown() ? found->text() : "";
    }
    // The default of 60 frames lets an upload finish. With 0 frames a test can look at the state
    // in between.
    void press(Modal& modal, Button& button, int frames = 60)
    {
        button.press();
        step(frames);
    }

    ProfilePictureManager* pictures;
    Task<PictureChoice::Change> choice;
};

}

TEST_F(PictureChoiceTest, GuestsAreAskedToCreateAnAccount)
{
    Modal& modal = open_modal();
    EXPECT_EQ(modal.primary_button()->text(), "Créer un compte");
    EXPECT_FALSE(modal.avatar_button().is_shown());
    press(modal, *modal.primary_button());
    EXPECT_EQ(nav->current_scene_path(), "scenes/ui/account/account_screen");
    EXPECT_EQ(choice.result(), PictureChoice::NONE);
    EXPECT_TRUE(tree.root().all<Modal>().empty());
}

TEST_F(PictureChoiceTest, APhotoIsCroppedAndUploaded)
{
    sign_up();
    Modal& modal = open_modal();
    EXPECT_EQ(modal.primary_button()->text(), "Choisir une photo");
    modal.simulate_pick("GIF89a, a film");
    EXPECT_EQ(modal.current_state(), Modal::MENU);
    EXPECT_EQ(text(modal, "StatusLabel"), "Format non pris en charge. Choisis une image JPEG, PNG ou WebP.");
    // Orientation 6 means that the photo is stored lying on its side, so 800 x 600 becomes 600 x
    // 800 and the width is 600.
    modal.simulate_pick(phone_photo(scene(800, 600), 6));
    EXPECT_EQ(modal.current_state(), Modal::EDIT);
    EXPECT_EQ(modal.crop_view().image()->width, 600);
    modal.find<Slider>("ZoomSlider")->changed.emit(2);
    EXPECT_EQ(modal.crop_view().zoom(), 2);
    modal.dismiss();
    EXPECT_EQ(modal.current_state(), Modal::MENU) << "the first press on back returns to the menu";

    modal.simulate_pick(encode_png(scene(800, 600)));
    modal.crop_view().set_zoom(2);
    const LogCapture unheard([](LogLevel, const std::string&) { });
    // One failing answer is enough: it is used up by the first attempt, and the retry below
    // succeeds.
    network->answers = {{503}};
    press(modal, *modal.primary_button());
    EXPECT_EQ(modal.current_state(), Modal::EDIT);
    EXPECT_EQ(modal.crop_view().zoom(), 2) << "the framing is kept";
    EXPECT_EQ(text(modal, "StatusLabel"), "Envoi impossible. Vérifie ta connexion et réessaie.");
    EXPECT_EQ(modal.primary_button()->text(), "Réessayer");
    press(modal, *modal.primary_button(), 0);
    EXPECT_EQ(modal.current_state(), Modal::UPLOADING);
    EXPECT_FALSE(modal.can_dismiss_on_outside_click());
    // Closing is refused during the upload, so that the choice cannot end before the result is
    // known.
    modal.dismiss();
    EXPECT_EQ(modal.current_state(), Modal::UPLOADING);
    step(60);
    EXPECT_EQ(choice.result(), PictureChoice::SAVED);
    EXPECT_TRUE(pictures->has_my_picture());
}

TEST_F(PictureChoiceTest, AnAvatarOrItsRemovalIsVisibleToOthers)
{
    sign_up();
    Modal& modal = open_modal();
    // A pick before the grid is open has no effect: the button below is still disabled when the
    // grid appears.
    modal.simulate_avatar_pick(3);
    press(modal, modal.avatar_button(), 2);
    EXPECT_EQ(modal.avatar_grid().tile_count(), 36);
    EXPECT_GE(modal.avatar_grid().tiles_in_first_row(), 5);
    EXPECT_TRUE(modal.primary_button()->is_disabled());
    // Selecting another face deselects the former one.
    modal.simulate_avatar_pick(3);
    modal.simulate_avatar_pick(5);
    EXPECT_EQ(modal.avatar_grid().selected_index(), 5);
    EXPECT_FALSE(modal.avatar_grid().tile_at(3)->is_on());
    press(modal, *modal.primary_button());
    EXPECT_EQ(choice.result(), PictureChoice::SAVED);

    Modal& again = open_modal();
    EXPECT_EQ(again.primary_button()->text(), "Changer de photo");
    Button& remove = *again.find<Button>("RemoveButton");
    // Removal takes two presses in a row. The first one just changes the button's text, and any
    // detour through the avatars starts again from the beginning.
    press(again, remove);
    EXPECT_EQ(remove.text(), "Confirmer la suppression");
    press(again, again.avatar_button());
    again.dismiss();
    EXPECT_EQ(remove.text(), "Supprimer la photo") << "another button was pressed in between";
    press(again, remove);
    press(again, remove);
    EXPECT_EQ(text(again, "StatusLabel"), "Photo supprimée.");
    EXPECT_FALSE(pictures->has_my_picture() || remove.is_shown());
    // The removal has already happened, but the choice reports it only when the dialog closes.
    again.dismiss();
    step(60);
    EXPECT_EQ(choice.result(), PictureChoice::REMOVED);
}
