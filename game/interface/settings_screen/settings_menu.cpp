/*
 * Builds the settings either as a screen of its own or as a dialog over another one. ready()
 * decides which, lays out the matching frame and gets back the container that _fill puts the cards
 * into. What is offered depends on SettingsOffers: a card or row whose feature is absent there is
 * left out. The values live in SettingsManager, so the menu only shows and assigns them, and reads
 * them again each time the dialog is shown.
 */
#include "game/interface/settings_screen/settings_menu.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/slider.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/settings/localization.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/settings_screen/account_removal.h"
#include "game/interface/settings_screen/audio_mute_button.h"
#include "game/interface/settings_screen/section_columns.h"
#include "game/interface/settings_screen/settings_offers.h"
#include "game/interface/settings_screen/settings_section.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/sounds.h"

static constexpr float MIN_CARD_WIDTH = 320;

// ---------------------------------------------------------------------------------------------------------------------
// The frame

void SettingsMenu::ready()
{
    // Must be known before anything is laid out: _fill and dismiss() rely on it as well.
    _is_standalone = tree().current_scene() == this;
    _fill(_is_standalone ? _lay_out_screen() : _lay_out_dialog());
}

Control& SettingsMenu::_lay_out_dialog()
{
    // If the cards get the whole 760, they form two columns: 780 / 340 is 2.29, which leaves 370
    // for each column.
    auto& cards = lay_out(760).add<SectionColumns>(MIN_CARD_WIDTH);
    set_header("Paramètres");
    set_actions("Fermer");
    primary_pressed.connect(this, &SettingsMenu::dismiss);
    shown_changed.connect(this, &SettingsMenu::_refresh);
    Responsive::bind(this, &SettingsMenu::_fit_height);
    return cards;
}

/// On a phone in landscape, the settings need the space of the "close" button. The cross in the header is enough.
void SettingsMenu::_fit_height()
{
    const bool is_low = Responsive::height_class() == DisplayMetrics::COMPACT;
    // Hides the whole row around the buttons, not just the button, so that the row takes no space
    // either. The panel is fitted afterwards, because its content has changed.
    static_cast<Control*>(find(ACTIONS_NODE)->parent())->set_visible(!is_low);
    _clamp_panel();
}

Control& SettingsMenu::_lay_out_screen()
{
    shown_changed.disconnect(this); // a screen opens without animation and fills the window
    // Added before the scroll view, so that it lies behind the cards.
    add<Panel>("Surface0").place(anchors::FULL);
    auto& scroll = add<ScrollView>();
    scroll.place(anchors::FULL);
    auto& frame = scroll.add<Margin>();
    // At the full 1180 there are three columns of 380: 1200 / 340 is 3.53, and (1180 - 40) / 3 is
    // 380.
    auto& cards = frame.add<Narrow>(1180.f).add<SectionColumns>(MIN_CARD_WIDTH);
    auto& bar = add<TopBar>("Paramètres");
    bar.set_back_label("Retour");
    ScreenFrame::apply(&frame, &bar);
    ButtonJuice::attach(*this);
    show();
    return cards;
}

void SettingsMenu::dismiss()
{
    // As a screen there is no dialog to close, so leaving means going back in the navigation.
    if (_is_standalone)
        service<NavStack>().back();
    else
        ModalBase::dismiss();
}

/// Some settings can also be changed elsewhere.
void SettingsMenu::_refresh()
{
    // shown_changed also comes when the dialog closes, and then there is nothing to update.
    if (is_shown())
        for (SettingsSection* section : all<SettingsSection>())
            section->refresh();
}

// ---------------------------------------------------------------------------------------------------------------------
// The cards

void SettingsMenu::_fill(Control& cards)
{
    // The order matters for the layout as well: SectionColumns takes the cards in this order and
    // puts each into the column that is shortest at that point.
    _add_sound(cards);
    _add_display(cards);
    _add_board(cards);
    _add_play(cards);
    _add_notices(cards);
    // Other features contribute their cards as functions. They are called for each menu, so every
    // menu gets cards of its own.
    for (const auto& make : service<SettingsOffers>().sections)
        cards.add_child(make());
    _add_help(cards);
    // The dialog has neither card. There, _ask_to_delete_account can't be reached, and the
    // question it needs isn't created.
    if (_is_standalone) {
        _add_account(cards);
        _add_legal_pages(cards);
    }
}

/// The slider is dimmed while its channel is muted. Moving it unmutes the channel.
static void _connect_mute(Slider& slider, Setting<bool>& muted, Signal<bool>& muted_changed)
{
    auto& volume = *static_cast<Control*>(slider.parent());
    // Reads the setting at each call and keeps references, not copies, to it and to the row. The
    // setting must therefore outlive the slider, which it does as part of a service.
    const auto dim = [&] { volume.set_opacity(muted ? 0.45f : 1); };
    muted_changed.connect(&slider, dim);
    // The signal comes only with an assignment, so a channel that is already muted has to be
    // dimmed here.
    dim();
    slider.changed.connect(&slider, [&muted](double value) {
        // Moving the slider to 0 leaves the channel muted. From 0.3 it is unmuted, and the
        // assignment's signal then removes the dimming and updates the mute button.
        if (muted && value > 0)
            muted = false;
    });
}

void SettingsMenu::_add_sound(Control& cards)
{
    auto& settings = service<SettingsManager>();
    auto& section = cards.add<SettingsSection>("volume_on", "Son");
    auto& music = section.add_slider("MusicVolumeSlider", "Musique", settings.music_volume,
        std::make_unique<AudioMuteButton>(AudioMuteButton::MUSIC));
    _connect_mute(music, settings.music_muted, settings.music_muted_changed);
    auto& effects = section.add_slider("SfxVolumeSlider", "Effets sonores", settings.sfx_volume,
        std::make_unique<AudioMuteButton>(AudioMuteButton::SFX));
    _connect_mute(effects, settings.sfx_muted, settings.sfx_muted_changed);
    // A sound of medium loudness, so that the chosen volume suits all the others.
    effects.settled.connect(this, [] { Sounds::play("sfx_spawn"); });
    // Nothing may follow the commentator's rows in this method unless it depends on the commentary
    // too, because this return skips it.
    if (!service<SettingsOffers>().has_commentary)
        return;
    section.add_choice("CommentatorOption", "Commentateur", "Il raconte la partie à voix haute.",
        settings.commentator_mode,
        {{"Désactivé", SettingsManager::OFF}, {"Discret", SettingsManager::DISCREET},
            {"Bavard", SettingsManager::CHATTY}});
    section.add_slider("CommentatorVolumeSlider", "Volume du commentateur", settings.commentator_volume);
}

void SettingsMenu::_add_display(Control& cards)
{
    auto& settings = service<SettingsManager>();
    auto& section = cards.add<SettingsSection>("globe", "Langue et affichage");
    std::vector<MenuItem> languages;
    // The names are already in their own languages. Translating them would make it harder for
    // players to find theirs.
    for (const auto& [code, name] : Localization::LANGUAGES)
        languages.push_back({.text = std::string(name), .is_translated = false});
    auto& language = section.add_choice("LanguageOption", "Langue", "", std::move(languages));
    const auto codes = Localization::codes();
    // The menu works with positions, the setting with codes, so codes() must have the order of
    // LANGUAGES: "en" is at 1. The search finds an entry because Localization::normalize has
    // replaced unsupported codes.
    language.choose_index(int(std::ranges::find(codes, settings.language_code.get()) - codes.begin()));
    // Connected after the first choice, so that showing the current language neither assigns it
    // nor plays the sound. The list is captured by value, as the local one ends with this method.
    language.changed.connect(this, [codes](int chosen) {
        // The assignment does the rest: SettingsManager switches the texts, announces the change
        // and schedules the write.
        service<SettingsManager>().language_code = codes[std::size_t(chosen)];
        Sounds::play("sfx_ui_confirm");
    });
    // An assignment here also marks the quality as chosen, so a later load no longer replaces it
    // with the device's default.
    section.add_choice("GraphicsQualityOption", "Qualité graphique", "Plus elle est faible, moins l'appareil chauffe.",
        settings.graphics_quality,
        {{"Faible", SettingsManager::LOW}, {"Moyenne", SettingsManager::MEDIUM}, {"Élevée", SettingsManager::HIGH}});
    section.add_switch("ReduceMotionCheck", "Réduire les animations", "Moins de mouvements à l'écran.",
        settings.reduce_motion_enabled);
}

void SettingsMenu::_add_board(Control& cards)
{
    auto& settings = service<SettingsManager>();
    auto& section = cards.add<SettingsSection>("view_3d", "Vue du plateau");
    section.add_choice("BoardViewOption", "Vue", "Automatique : vue du dessus dans une partie locale sans ordinateur.",
        settings.board_view_mode,
        {{"Automatique", SettingsManager::AUTO}, {"Immersive", SettingsManager::IMMERSIVE},
            {"Vue du dessus", SettingsManager::TOP_DOWN}});
    section.add_switch("BoardPanZoomCheck", "Déplacer et zoomer", "Avec les doigts ou la souris, vu du dessus.",
        settings.board_pan_zoom_enabled);
    section.add_switch("CameraFocusCheck", "Suivre le joueur", "La caméra se tourne vers la couleur qui joue.",
        settings.camera_auto_focus_enabled);
    section.add_switch(
        "CameraShakeCheck", "Secousses", "L'image tremble lors des captures.", settings.camera_shake_enabled);
    // This setting has no signal, unlike the others in this card. Other code notices a change only
    // when it reads the value.
    section.add_switch("IdleDriftCheck", "Rotation au repos", "Le plateau tourne doucement quand rien ne se passe.",
        settings.idle_drift_setting_enabled);
}

void SettingsMenu::_add_play(Control& cards)
{
    auto& settings = service<SettingsManager>();
    auto& section = cards.add<SettingsSection>("dice", "Jouer ses coups");
    std::vector<MenuItem> levels;
    // A label's position is its level, so the labels must stay in the order of DragMagnetLevel.
    // The size before the insertion is the value: 0 for "Normale", 1 for "Forte", 2 for
    // "Maximale".
    for (const std::string_view label : SettingsManager::DRAG_MAGNET_LEVEL_LABELS)
        levels.push_back({std::string(label), int(levels.size())});
    section.add_choice("DragMagnetOption", "Aimantation",
        "Le pion que tu glisses est attiré par les cases où il peut aller.", settings.drag_magnet_level,
        std::move(levels));
    section.add_switch("PieMenuCheck", "Dés autour du pion", "Garde le doigt sur un pion pour choisir son dé.",
        settings.pie_menu_enabled);
    section.add_switch("ValidateMovesCheck", "Valider chaque tour",
        "Jusque-là, tu peux annuler tes coups. Valable dès le tour suivant.", settings.validate_moves_enabled);
}

void SettingsMenu::_add_notices(Control& cards)
{
    auto& settings = service<SettingsManager>();
    const auto& offers = service<SettingsOffers>();
    // Checked before the card is created, or it would be empty when neither feature exists. With
    // just one of them, the card has one row.
    if (!offers.has_mission_feedback && !offers.has_friend_notices)
        return;
    auto& section = cards.add<SettingsSection>("notification", "Notifications");
    if (offers.has_mission_feedback)
        section.add_switch("MissionFeedbackCheck", "Progrès des missions", "Montrés pendant la partie.",
            settings.mission_feedback_enabled);
    if (offers.has_friend_notices)
        section.add_switch("FriendOnlineCheck", "Amis en ligne", "Un petit signe quand un ami se connecte.",
            settings.friend_online_notifications_enabled);
}

void SettingsMenu::_add_help(Control& cards)
{
    // The function is empty if no feature provides tips that can be shown again. Calling it then
    // would throw, so the button exists only with it.
    if (!service<SettingsOffers>().reset_tutorial_tips)
        return;
    auto& section = cards.add<SettingsSection>("lightbulb", "Aide");
    section
        .add_action("TutorialHintsResetButton", "Conseils de jeu", "Ceux que tu as fermés reviendront.", "Réafficher")
        .pressed.connect(this, [] {
            service<SettingsOffers>().reset_tutorial_tips();
            Sounds::play("sfx_ui_confirm");
        });
}

// ---------------------------------------------------------------------------------------------------------------------
// Account and legal pages

void SettingsMenu::_add_account(Control& cards)
{
    // Without this function AccountRemoval has nothing to call, so neither the button nor the
    // question is created.
    if (!service<SettingsOffers>().delete_account)
        return;
    auto& section = cards.add<SettingsSection>("profile", "Compte");
    section.caption().set_name("AccountCaption");
    auto& button = section.add_action(
        "DeleteAccountButton", "Supprimer mon compte", "Et toutes ses données, pour toujours.", "Supprimer");
    button.parent()->set_name("DeleteAccountRow");
    button.pressed.connect(this, &SettingsMenu::_ask_to_delete_account);
    // Created once with the card and kept, as each press of the button asks through the same
    // dialog.
    _question = &add_part<ConfirmModal>(*this, "AccountConfirm");

    auto& removal = service<AccountRemoval>();
    // Both captures refer to objects that outlast this method: the button belongs to the card, and
    // the removal is a service.
    const auto follow = [&] {
        button.set_disabled(removal.is_running());
        button.set_text(removal.is_running() ? "Suppression…" : "Supprimer");
    };
    removal.running_changed.connect(&button, follow);
    // A removal may have started from an earlier instance of this screen. The button must then
    // show it at once, not only at the next change.
    follow();
}

Task<> SettingsMenu::_ask_to_delete_account()
{
    const auto answer = co_await _question->ask("Supprimer ton compte ?",
        "C'est définitif. Tes pièces, gemmes, objets, ta progression du Pass et des missions, ton historique de "
        "parties, tes amis, tes groupes et tes messages seront effacés. Ils ne pourront pas être récupérés.",
        "Supprimer définitivement", "Annuler", true);
    // Cancelling or closing the question changes nothing. After a confirmation the service does
    // the work, so this coroutine ends without waiting for the result.
    if (answer == ConfirmModal::CONFIRMED)
        service<AccountRemoval>().begin();
}

void SettingsMenu::_add_legal_pages(Control& cards)
{
    const auto& offers = service<SettingsOffers>();
    // The last element is a std::string, so the addresses are copied and don't depend on the
    // offers afterwards.
    const std::tuple<const char*, const char*, std::string> PAGES[] = {
        {"PrivacyPolicyButton", "Politique de confidentialité", offers.privacy_policy_url},
        {"TermsButton", "Conditions d'utilisation", offers.terms_url},
        {"AccountDeletionInfoButton", "Suppression du compte", offers.account_deletion_url},
    };
    // Prevents a card with a title and no rows. If only some addresses are empty, the loop below
    // skips just those.
    if (std::ranges::all_of(PAGES, [](const auto& page) { return std::get<2>(page).empty(); }))
        return;
    auto& section = cards.add<SettingsSection>("shield", "Informations légales");
    section.set_name("LegalSection");
    // The handler takes its own copy of the address, because PAGES is gone by the time the button
    // is pressed.
    for (const auto& [name, title, address] : PAGES)
        if (!address.empty())
            section.add_action(name, title, "", "Ouvrir").pressed.connect(this, [this, address] { _open(address); });
}

void SettingsMenu::_open(const std::string& address)
{
    // If link_opener is set, it replaces the device's way of opening an address, and the device
    // isn't asked at all.
    if (link_opener)
        link_opener(address);
    else
        service<Device>().open_address(address);
}
