/*
 * Registers the profile picture manager and the dialog for choosing a picture as services of the
 * tree. Each call of choose_picture() creates a new modal, waits until it is closed, and reports
 * what the player did in it.
 */
#include "game/community/faces/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/community/faces/profile_picture_manager.h"
#include "game/community/faces/profile_picture_modal.h"
#include "game/community/profile/picture_choice.h"
#include "game/interface/navigation/nav_stack.h"

namespace {

/// Lets the player choose their picture in a dialog over any screen.
class PictureDesk : public Node, public PictureChoice {
public:
    Task<Change> choose_picture() override
    {
        auto& modal = _layer.add<ProfilePictureModal>();
        Change change = NONE;
        // Both handlers write to a local variable of this coroutine, which stays alive while it
        // waits. The later signal wins if a picture is saved and then removed.
        modal.picture_saved.connect([&change] { change = SAVED; });
        modal.picture_removed.connect([&change] { change = REMOVED; });
        modal.open();
        co_await modal.closed;
        modal.queue_free();
        co_return change;
    }

private:
    Layer& _layer = add<Layer>(NavStack::LAYER);
};

}

void open_faces(Tree& tree)
{
    tree.provide_service<ProfilePictures>(tree.start_service<ProfilePictureManager>());
    tree.provide_service<PictureChoice>(tree.start_service<PictureDesk>());
}
