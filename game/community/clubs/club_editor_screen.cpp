/*
 * Lets the player found a club or change their own, with a live preview of emblem, name and tag.
 * The constructor makes the fixed parts; ready() decides between the two modes and adds the fields
 * that each one needs. Every input ends in _refresh(), which derives the preview, the chosen mode
 * and the state of the button from the fields. _save() then hands over to _create() or _change(),
 * and leaves the page only on success.
 */
#include "game/community/clubs/club_editor_screen.h"
#include "engine/base/flow.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "game/community/clubs/club_emblem_view.h"
#include "game/community/clubs/club_manager.h"
#include "game/community/clubs/club_page.h"
#include "game/community/clubs/emblem_picker.h"
#include "game/interface/display/notices.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/ingredients.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/tray.h"

using club_page::add_text;

static constexpr float FORM_WIDTH = 560, TOUCH = 48;

static ClubManager& _clubs()
{
    return service<ClubManager>();
}

static Label& _add_centered(Node& parent, std::string variation)
{
    auto& label = add_text(parent, "", std::move(variation));
    // These labels show what the player typed, which must not be looked up as a text to translate;
    // _refresh() translates the placeholders itself.
    label.set_translated(false);
    label.set_text_align(HorizontalAlign::CENTER);
    return label;
}

ClubEditorScreen::ClubEditorScreen()
    : ListPage("Fonder un club"),
      _form(list.add<Narrow>(FORM_WIDTH).add<Column>(16)),
      _preview(_form.add<Column>(4)),
      _light(_preview.add<Lamp>(Lamp::COOL, 0.7f)),
      _emblem(_preview.add<ClubEmblemView>(120.f)),
      _preview_name(_add_centered(_preview, "TitleM")),
      _preview_tag(_add_centered(_preview, "BodyM")),
      _error(add_text(deck.add<Narrow>(FORM_WIDTH).add<Column>(8), "")),
      _submit(add_part<Button>(*_error.parent(), "SaveButton", "Fonder le club", "CtaPrimary"))
{
    _error.override_theme("text", Color::hex("#ff6b6b"));
    _error.hide();
    _light.set_floating(true);
    _light.place(anchors::FULL, {-80, -60, 80, 60});
    _emblem.set_horizontal(Align::CENTER);
    _submit.pressed.connect(this, &ClubEditorScreen::_save);
    deck.show();
    show_list();
}

void ClubEditorScreen::ready()
{
    // A copy of the club as it was on opening; _change() compares the fields with it.
    _club = _clubs().get_club();
    // Without a club there is nothing to change, so pending_mode counts only for a member.
    _mode = _club.group_id.empty() ? CREATE : pending_mode;
    const bool is_new = _mode == CREATE;
    if (is_new) {
        _club = {};
        _club.emblem = ClubEmblem::random_emblem();
    } else {
        bar.set_title("Modifier le club");
        _submit.set_text("Enregistrer");
        // A member without that right still edits motto and announcement; name, emblem and entry
        // mode are fixed.
        _is_locked = !ClubManager::can_edit_identity(_club.role);
        if (!_club.mode.empty())
            _membership = _club.mode;
    }

    _name = &_add_field("NameEdit", "NOM DU CLUB", "Ex. Les Lions de Lomé", _club.name, ClubRules::LONGEST_NAME);
    _name->set_editable(!_is_locked);
    // The tag has a field only while founding. Later _tag stays null, and _tag_text() takes the
    // tag from _club.
    if (is_new) {
        _tag = &_add_field("TagEdit", tr("TAG (%d À %d LETTRES OU CHIFFRES)", ClubRules::TAG_MIN, ClubRules::TAG_MAX),
            "Ex. LION", "", ClubRules::TAG_MAX);
        _tag->changed.connect(this, &ClubEditorScreen::_write_tag);
        add_text(*_tag->parent(), "Le tag s'affichera devant ton pseudo. Il ne pourra plus changer.");
    }
    _motto = &_add_field("MottoEdit", "DEVISE (FACULTATIF)", "Ex. Rugir ensemble", _club.motto, ClubRules::MOTTO_MAX);
    if (!is_new)
        _announcement = &_add_field("AnnouncementEdit", "ANNONCE (VISIBLE DES MEMBRES)",
            "Ex. Entraînement samedi à 18 h", _club.announcement, ClubRules::ANNOUNCEMENT_MAX);
    _add_modes();
    _picker = &_form.add<Section>("EMBLÈME").add<EmblemPicker>();
    _picker->set_emblem(_club.emblem);
    _picker->changed.connect(this, &ClubEditorScreen::_refresh);
    if (_is_locked)
        _picker->lock();
    Responsive::bind(this, &ClubEditorScreen::_find_place);
    // The first full refresh has to wait until here, because it reads the name field, the picker
    // and the mode buttons.
    _refresh();
}

/// In landscape, the emblem is beside the form, so that it stays visible while the player changes it.
void ClubEditorScreen::_find_place()
{
    const bool is_landscape = Responsive::is_landscape();
    Control& home = is_landscape ? static_cast<Control&>(stage) : _form;
    // Moves the preview only when its home really changes; index 0 puts it above the fields in
    // portrait.
    if (_preview.parent() != &home)
        _preview.move_to(home, 0);
    stage.set_visible(is_landscape);
}

TextField& ClubEditorScreen::_add_field(
    std::string name, std::string caption, std::string placeholder, const std::string& text, int most_characters)
{
    auto& field = add_part<TextField>(_form.add<Section>(std::move(caption)), std::move(name), std::move(placeholder));
    field.set_minimum_size({0, TOUCH});
    field.set_most_characters(most_characters);
    field.set_text(text);
    // Connected after set_text, so that filling a field can't call _refresh() while the later
    // parts are still null.
    field.changed.connect(this, &ClubEditorScreen::_refresh);
    return field;
}

void ClubEditorScreen::_add_modes()
{
    auto& section = _form.add<Section>("QUI PEUT ENTRER ?");
    auto& row = section.add<Row>(6);
    for (const char* mode : {ClubRules::MODE_OPEN, ClubRules::MODE_REQUEST, ClubRules::MODE_CLOSED}) {
        auto& button = row.add<Button>(ClubManager::mode_label(mode), "CtaSecondary");
        button.set_minimum_size({0, TOUCH});
        button.set_horizontal(Align::FILL, 1);
        button.override_theme("text_size", 14.f); // three buttons have to fit on the smallest phone
        button.override_theme("normal", padded(button.theme_box("normal"), Sides::both(6, 0)));
        button.override_theme("pressed", bordered(ink::SURFACES[2], ink::GOLD, 14, 2));
        button.override_theme("text_pressed", ink::GOLD);
        button.set_toggle(true);
        button.set_disabled(_is_locked);
        // _refresh() switches on just the button of the chosen mode, so the three act as one
        // choice, and pressing the chosen one again doesn't turn it off.
        button.pressed.connect(this, [this, mode] {
            _membership = mode;
            _refresh();
        });
        _modes[mode] = &button;
    }
    _mode_help = &add_text(section, "");
}

/// Converts letters to capitals, and removes everything except letters and digits.
void ClubEditorScreen::_write_tag()
{
    std::string tag;
    // "Lion-7" becomes "LION7". Accented letters are dropped as well, since none of their bytes
    // lies in these ranges.
    for (const char letter : upper(_tag->text()))
        if ((letter >= 'A' && letter <= 'Z') || (letter >= '0' && letter <= '9'))
            tag += letter;
    _tag->set_text(tag);
    _refresh();
}

std::string ClubEditorScreen::_name_text() const
{
    return trimmed(_name->text());
}

std::string ClubEditorScreen::_tag_text() const
{
    return _tag ? _tag->text() : _club.tag;
}

bool ClubEditorScreen::_may_save() const
{
    // Both lengths are counted in characters, the name without blanks at its ends. With a locked
    // identity neither is the player's to change, so neither can stand in the way of saving.
    const bool has_name = text_length(_name_text()) >= ClubRules::SHORTEST_NAME;
    return _is_locked || (has_name && text_length(_tag_text()) >= ClubRules::TAG_MIN);
}

void ClubEditorScreen::_refresh()
{
    const std::string name = _name_text(), tag = _tag_text();
    _emblem.set_emblem(_picker->emblem());
    _light.set_light(ClubEmblem::color_of(_picker->emblem().c1));
    _preview_name.set_text(name.empty() ? tr("Nom du club") : name);
    _preview_tag.set_text(tag.empty() ? tr("[TAG]") : fmt::format("[{}]", tag));
    for (const auto& [mode, button] : _modes)
        button->set_on(mode == _membership);
    _mode_help->set_text(ClubManager::mode_description(_membership));
    _submit.set_disabled(_is_busy || !_may_save());
}

// ---------------------------------------------------------------------------------------------------------------------
// Saving

Task<> ClubEditorScreen::_save()
{
    if (_is_busy)
        co_return;
    // While this is raised, a second press returns at once, and the _refresh() below disables the
    // button.
    Raised saving(_is_busy);
    set_optional_text(_error, "");
    _refresh();
    const CallResult saved = co_await (_mode == CREATE ? _create() : _change());
    // Lowered before _refresh(), which would otherwise leave the button disabled after a failure.
    saving.lower();
    _refresh();
    // On failure the page stays open with all fields as they were, so the player can try again.
    if (!saved.ok) {
        set_optional_text(_error, ClubManager::map_error(saved.error));
        co_return;
    }
    if (_mode == CREATE)
        service<Notices>().notify_local("Club fondé !", "Invite tes amis avec le bouton « Inviter ».", "LOCAL");
    service<NavStack>().back();
}

/// If the first reply got lost, the club exists already. That is a success, too.
Task<CallResult> ClubEditorScreen::_create() const
{
    CallResult created = co_await _clubs().create_async(
        {_tag_text(), _name_text(), trimmed(_motto->text()), _picker->emblem(), _membership});
    if (created.error != "already_in_club")
        co_return created;
    // The club is fetched anew and its tag compared with the typed one. If they match, the earlier
    // attempt worked. If not, the player is in another club, and the error stays for _save() to
    // show.
    co_await _clubs().refresh_async();
    created.ok = _clubs().get_club().tag == _tag_text();
    co_return created;
}

Task<CallResult> ClubEditorScreen::_change() const
{
    ClubChanges changes;
    bool has_any = false;
    // Copies a value into the changes only if it differs from the one on opening, so that
    // untouched fields aren't sent.
    const auto note = [&](auto& change, const auto& now, const auto& before) {
        if (now == before)
            return;
        change = now;
        has_any = true;
    };
    note(changes.motto, trimmed(_motto->text()), _club.motto);
    // The field exists here, because _change() runs only outside CREATE, the one mode in which
    // ready() leaves it out.
    note(changes.announcement, trimmed(_announcement->text()), _club.announcement);
    if (!_is_locked) {
        note(changes.name, _name_text(), _club.name);
        note(changes.emblem, _picker->emblem(), _club.emblem);
        note(changes.mode, _membership, _club.mode);
    }
    // Nothing to send counts as success, and the page closes without a call.
    if (!has_any)
        co_return CallResult{true};
    co_return co_await _clubs().update_async(_club.group_id, std::move(changes));
}
