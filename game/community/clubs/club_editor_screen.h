#pragma once
#include "game/community/clubs/club_records.h"
#include "game/interface/navigation/list_page.h"

class Button;
class ClubEmblemView;
class EmblemPicker;
class Lamp;
class TextField;

/// Lets the player create a club, or change the one that they manage. The emblem is previewed above the form.
class ClubEditorScreen : public ListPage {
public:
    static constexpr std::string_view SCENE = "scenes/ui/clubs/club_editor_screen";
    enum Mode { CREATE, EDIT };
    static constexpr Mode MODE_CREATE = CREATE, MODE_EDIT = EDIT;
    /// Set it before opening the screen. Players without a club always create one.
    static inline Mode pending_mode = CREATE;

    ClubEditorScreen();

private:
    void ready() override;
    void _find_place();
    TextField& _add_field(
        std::string name, std::string caption, std::string placeholder, const std::string& text, int most_characters);
    void _add_modes();
    void _write_tag();
    void _refresh();
    std::string _name_text() const;
    std::string _tag_text() const;
    bool _may_save() const;

    Task<> _save();
    Task<CallResult> _create() const;
    /// Sends only what has changed.
    Task<CallResult> _change() const;

    Mode _mode = CREATE;
    ClubRecord _club; ///< as it was when the screen opened
    std::string _membership = ClubRules::MODE_REQUEST;
    bool _is_locked = false; ///< the identity can't be changed, as the player isn't the chief
    bool _is_busy = false;

    Column& _form;
    Column& _preview;
    Lamp& _light;
    ClubEmblemView& _emblem;
    Label& _preview_name;
    Label& _preview_tag;
    TextField* _name = nullptr;
    TextField* _tag = nullptr;
    TextField* _motto = nullptr;
    TextField* _announcement = nullptr;
    std::map<std::string, Button*> _modes;
    Label* _mode_help = nullptr;
    EmblemPicker* _picker = nullptr;
    Label& _error;
    Button& _submit;
};
