/*
 * Opens the dialog for the profile picture in the state that each scene wants, and offers the
 * other gallery scenes a way to give a player a drawn face. A node on the tree's root signs the
 * player in unless a guest is wanted, goes to the main menu, opens the dialog and then works its
 * controls as a player would. The page for files skips the dialog and opens the picker directly.
 */
#include "tools/gallery/community/faces/open.h"
#include "engine/images/codec.h"
#include "engine/images/edit.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "game/community/faces/avatar_catalog.h"
#include "game/community/faces/image_picker.h"
#include "game/community/faces/profile_picture_manager.h"
#include "game/community/faces/profile_picture_modal.h"
#include "game/community/profile/picture_choice.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/nav_stack.h"
#include "server/faces/pictures.h"
#include "tools/gallery/community/faces/choose_face.h"

// Stores both sizes, full and thumbnail, at the back end itself, without an upload by the player.
void choose_face(BackEnd& back_end, const std::string& user_id, int face)
{
    const auto pair = AvatarCatalog::upload_pair(face);
    back_end.part<Pictures>().set(user_id, pair.full, pair.thumb);
}

namespace {

/// Opens the dialog for choosing a picture over the home screen, and then one of its pages.
class Choice final : public Node {
public:
    enum Page { MENU, GUEST, PHOTO, FACES, FILES };
    explicit Choice(Page page) : _page(page) { }

private:
    void ready() override { _go(); }
    Task<> _go();

    const Page _page;
};

}

/// Draws a photo of six friends behind a table.
static Image _group_photo()
{
    // Six square tiles in three columns and two rows: face 4 lands at x = 320, y = 320.
    constexpr int SIDE = 320;
    Image photo(3 * SIDE, 2 * SIDE);
    fill(photo, Color::hex("#7A5230"));
    for (int i = 0; i < 6; i++)
        blend(photo, load_image(fmt::format("pictures/faces/{}.png", AvatarCatalog::id_of(i * 5))), i % 3 * SIDE,
            i / 3 * SIDE);
    return photo;
}

Task<> Choice::_go()
{
    if (!find_service<InsideNetwork>())
        co_return;
    auto& network = service<NetworkManager>();
    if (_page != GUEST) {
        co_await network.signup_email_async("mai@example.com", "12345678");
        co_await network.set_display_name_async("Maïmouna D.");
    }
    service<NavStack>().push(std::string(NavStack::MAIN_MENU_SCENE));
    // Gives the main menu time to appear before something is opened over it.
    co_await seconds(0.5);
    if (_page == FILES) {
        tree().root().add<ImagePicker>().open();
        co_return;
    }
    // Uploads a picture first, so that the menu is shown to a player who already has one.
    if (_page == MENU) {
        const auto pair = AvatarCatalog::upload_pair(5);
        co_await service<ProfilePictureManager>().upload_my_picture_async(pair.full, pair.thumb);
    }
    service<PictureChoice>().choose_picture();
    // The dialog must exist by now, since `choose_picture` has just been called and the first one
    // found is used.
    auto& modal = *tree().root().all<ProfilePictureModal>().at(0);
    if (_page == PHOTO) {
        modal.simulate_pick(encode_jpeg(_group_photo()));
        // Must follow the pick, which supplies the photo to be framed.
        modal.crop_view().set_zoom(1.8f);
    } else if (_page == FACES) {
        modal.avatar_button().press();
        modal.simulate_avatar_pick(12);
    }
}

void open_gallery_faces(Tree& tree)
{
    for (const auto& [name, page] : {std::pair("picture", Choice::MENU), {"picture_guest", Choice::GUEST},
             {"picture_photo", Choice::PHOTO}, {"picture_faces", Choice::FACES}, {"picture_files", Choice::FILES}})
        scenes::add(std::string("scenes/test/") + name, [&tree, page] {
            tree.root().add<Choice>(page);
            return std::make_unique<Control>();
        });
}
