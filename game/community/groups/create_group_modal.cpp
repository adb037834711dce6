/*
 * Runs the dialog that collects a name, a picture and friends, and sends them as one request to
 * create a group. `open` resets the form and draws a new reference, each change of the name passes
 * through `_refresh`, and the primary button starts `_create`. `_is_done` blocks the button while
 * a request runs and after it has succeeded. The reference also tells `_create` whether a reply
 * still belongs to the form on screen.
 */
#include "game/community/groups/create_group_modal.h"
#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "game/community/groups/friend_picker.h"
#include "game/community/groups/group_manager.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/part.h"

CreateGroupModal::CreateGroupModal()
    : _name(add_part<TextField>(lay_out(420), "NameEdit", "Nom du groupe")),
      _avatars(std::make_shared<ButtonGroup>()),
      _error(add_part<Label>(*content_box(), "ErrorLabel", "", "BodyS")),
      _friends(content_box()->add<FriendPicker>("Aucun ami sélectionné — tu pourras en inviter plus tard.",
          "Tu n'as pas encore d'amis à inviter : crée le groupe, ils viendront."))
{
    constexpr float TOUCH = 44, ICON = 28;
    hide();
    _name.set_most_characters(GroupManager::MAX_GROUP_NAME_LENGTH);
    _name.changed.connect(this, &CreateGroupModal::_refresh);
    auto& row = content_box()->add<Center>();
    // The label and the friend list were added by the initializers, so the new row is last until
    // it is moved up here.
    content_box()->move_child(row, 1);
    auto& avatars = add_part<Grid>(row, "AvatarRow", 5);
    for (const std::string_view preset : GroupManager::AVATAR_PRESETS) {
        // The preset becomes the name of the button. `open` finds the default button by that name,
        // and `_create` sends the name of the chosen button as the avatar.
        auto& avatar = add_part<Button>(avatars, std::string(preset), "", "SegmentedTab");
        IconCatalog::decorate_button(avatar, "", preset, ICON);
        avatar.set_minimum_size(Vec2(TOUCH));
        avatar.set_toggle(true);
        avatar.set_group(_avatars);
    }
    _error.set_wrap(true);
    _error.override_theme("text", Tokens::color("accent_danger"));
    set_header("Nouveau groupe");
    set_actions("Créer le groupe");
    primary_pressed.connect(this, &CreateGroupModal::_create);
}

void CreateGroupModal::open()
{
    _reference = secrets::make_id();
    _is_done = false;
    _name.set_text("");
    set_optional_text(_error, "");
    find<Button>(GroupManager::DEFAULT_AVATAR)->set_on(true);
    // One place in the group is taken by the player who creates it, hence the 1 less.
    _friends.offer({}, GroupManager::MAX_GROUP_MEMBERS - 1);
    _refresh();
    show();
    _name.grab_focus();
}

void CreateGroupModal::_refresh()
{
    // Counts the name without the spaces around it, as `_create` sends it: "  ab  " counts as 2
    // characters, not 6.
    const bool is_short = text_length(trimmed(_name.text())) < GroupManager::MIN_GROUP_NAME_LENGTH;
    primary_button()->set_disabled(_is_done || is_short);
}

Task<> CreateGroupModal::_create()
{
    // Must happen before the request is sent: `_refresh` then disables the button, so a second
    // press can't start another request meanwhile.
    _is_done = true;
    _refresh();
    set_optional_text(_error, "");
    // A copy, because `open` may replace the member while the request is under way.
    const std::string reference = _reference;
    const GroupInvites result = co_await service<GroupManager>().create_group_async(
        trimmed(_name.text()), _avatars->chosen()->name(), _friends.ticked_ids(), reference);
    if (reference != _reference) // the player has closed the dialog and opened it again for another group
        co_return;
    // After a failure the button works again and the next attempt reuses the reference. If the
    // group exists but some invitations were refused, the dialog stays open to list the reasons,
    // with the button still disabled.
    _is_done = result.ok;
    _refresh();
    if (!result.ok)
        set_optional_text(_error, GroupManager::map_error(result.error));
    else if (result.rejected.empty())
        close();
    else
        set_optional_text(_error,
            tr("Groupe créé. %d invitation(s) non envoyée(s) : %s", int(result.rejected.size()),
                rejections_text(result.rejected)));
}
