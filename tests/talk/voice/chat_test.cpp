/*
 * Plays voice chat through from the buttons to what the other player sees, with simulated homes
 * that each have their own scene tree. A test presses buttons or calls the voice manager, lets
 * time pass with run(), and then reads badges, notices, button states and the roster. Services are
 * looked up in the tree that is current, so at(), kind() and state() switch trees before they ask,
 * and direct service calls have to come after such a switch. Some tests connect real transports
 * through Wires with a tone instead of a microphone; others use a slow transport or a pretended
 * roster.
 */
#include "engine/base/translation.h"
#include "engine/ui/widgets/drop_down.h"
#include "engine/ui/widgets/progress_bar.h"
#include "game/connections/online/remote_config.h"
#include "game/interface/settings_screen/settings_menu.h"
#include "game/ludo/match/game_events.h"
#include "game/talk/voice/open.h"
#include "game/talk/voice/seen/voice_chip_indicator.h"
#include "game/talk/voice/seen/voice_mic_button.h"
#include "game/talk/voice/seen/voice_open_sign.h"
#include "game/talk/voice/voice_chat_manager.h"
#include "game/talk/voice_transport/voice_transport_webrtc.h"
#include "tests/community/lobby/gathering.h"
#include "tests/talk/voice_transport/wires.h"

namespace {

// Refuses to open, so no sound can come from the machine that runs the tests. What is heard comes
// from set_test_tone().
struct NoMicrophone : Microphone {
    bool open(bool) override { return false; }
    void start(std::shared_ptr<SoundStream>) override { }
    void stop() override { }
};

/// Its microphone opens when the test emits `opened`, unless it was closed meanwhile.
struct SlowTransport : VoiceTransport {
    explicit SlowTransport(Signal<>& opened) : opened(opened) { }
    bool is_available() const override { return true; }
    Task<bool> set_microphone_enabled(bool enabled) override
    {
        // Every call begins a new generation before it waits, also one that switches the
        // microphone off. After on, off, on, the first call finds its generation outdated when it
        // resumes and returns false, while the last one returns true.
        const auto opening = openings.begin();
        if (enabled)
            co_await opened;
        // A call that disables the microphone gets here without waiting, so its own generation is
        // still the current one.
        co_return opening.is_current();
    }
    Signal<>& opened;
    Generation openings;
};

/// Replaces the system's dialog: the test answers for the player.
struct Permissions : NativePlugins, NativePlugin {
    // The object is both the plugin list and the single plugin in it; other names find nothing.
    NativePlugin* find(std::string_view name) override { return name == "Permissions" ? this : nullptr; }
    // Notes only the method's name, followed by a space. No answer follows by itself, so a request
    // stays pending until the test calls answer().
    void call(std::string method, std::vector<Json> arguments) override { calls += method + " "; }
    void answer(bool is_granted, bool may_ask_again = true)
    {
        // The listener gets the permission's name, the answer, and whether the system would ask
        // another time. A refusal with false as the last value counts as permanent.
        answered.emit("permission_result", {VoicePermission::ANDROID_PERMISSION, is_granted, may_ask_again});
    }
    std::string calls;
};

/// Players in a private room, whose microphones record a tone.
struct Voices : Gathering {
    // The flag is static and outlives the fixture. Without the reset, a test that cuts the wires
    // would also cut them for the tests that run after it.
    ~Voices() override { Wires::is_cut = false; }
    // Makes the new home's tree current before voice(), which looks up the manager in the current
    // tree.
    Home& come(const char* name, double tone = 440)
    {
        Home& home = add(name);
        home.tree.make_current();
        voice(home, tone);
        return home;
    }
    void voice(Home& home, double tone)
    {
        auto transport =
            std::make_unique<VoiceTransportWebRTC>(std::make_unique<Wires>(), std::make_shared<NoMicrophone>());
        // The tone has to be set here, because the next line gives the transport away.
        transport->set_test_tone(tone);
        open_voice(home.tree, std::move(transport));
        // The handler keeps a reference to the home and uses its address as the key, so notices of
        // several homes stay apart.
        service<VoiceChatManager>().notice_raised.connect(
            [this, &home](const std::string& text) { notices[&home] += text + "|"; });
    }
    // Zoé becomes homes[0] and hosts the room; Naïm becomes homes[1] and joins with her code. The
    // tests use these indices throughout.
    void meet()
    {
        come("Zoé");
        come("Naïm");
        for (const std::size_t home : {0, 1})
            at(home).set_mic_enabled(true); // has no effect yet
        press(*homes[0], "CreateRoomButton");
        join(*homes[1], homes[0]->manager->private_match_code);
        run(1);
    }
    // Also leaves that home's tree current. This is why a bare at(0) can stand before a service
    // call.
    VoiceChatManager& at(std::size_t home)
    {
        homes[home]->tree.make_current();
        return service<VoiceChatManager>();
    }
    // Returns the kind of the voice badge that one home shows for a seat, or an empty string if it
    // shows none. The tooltip of the badge's parent tells which badges count.
    std::string kind(std::size_t home, int seat)
    {
        homes[home]->tree.make_current();
        for (const VoiceChipIndicator* badge : homes[home]->tree.current_scene()->all<VoiceChipIndicator>())
            if (static_cast<Control*>(badge->parent())->tooltip().starts_with("Vocal") && badge->seat() == seat)
                return std::string(badge->get_kind());
        return "";
    }
    static VoiceMicButton& button(Home& home) { return home.part<VoiceMicButton>("VoiceMicButton"); }
    // Like at(), leaves this home's tree current.
    static std::string state(Home& home)
    {
        home.tree.make_current();
        return std::string(button(home).get_visual_state());
    }

    // Texts are appended in the order in which they were raised, each closed by "|", so a notice
    // that is raised twice appears twice.
    std::map<const Home*, std::string> notices;
};

}

TEST_F(Voices, AreAudibleFromTheRoomOn)
{
    meet();
    Home &zoe = *homes[0], &naim = *homes[1];
    EXPECT_EQ(at(0).get_channel_state(), VoiceChatManager::OPEN);
    EXPECT_EQ(at(1).get_channel_state(), VoiceChatManager::OPEN);
    // The first roster entry at Zoé's home is Naïm, so this seat is his, whichever home is asked
    // about it.
    const int seat = at(0).get_roster().at(0).seat;
    EXPECT_EQ(kind(0, seat), "mic_off");
    EXPECT_EQ(at(0).voice_state(seat), "micro coupé");
    EXPECT_EQ(state(naim), "off");
    // The manager raises the untranslated text, and the status line translates it when showing it.
    // With this entry installed, the notice stays French while the status is English, which tells
    // the two apart.
    set_locale("en", "msgid \"Micro activé — les autres t'entendent quand tu parles\"\nmsgstr \"They hear you\"\n");
    press(naim, *button(naim).all<Button>()[0]);
    EXPECT_EQ(notices[&naim], "Micro activé — les autres t'entendent quand tu parles|");
    EXPECT_EQ(naim.status(), "They hear you");
    set_locale("fr");
    EXPECT_EQ(state(naim), "talking");
    EXPECT_EQ(kind(1, seat), "speaking");
    EXPECT_EQ(kind(0, seat), "speaking");
    EXPECT_EQ(at(0).voice_state(seat), "parle");

    // If a dialog covers the button, another sign shows that the microphone is on.
    const auto& sign = *naim.tree.root().all<VoiceOpenSign>()[0];
    EXPECT_FALSE(sign.is_visible());
    // Fills the screen and stops pointer events, so the microphone button can't be reached
    // although it is still in the scene.
    auto& dialog = naim.tree.current_scene()->add<Control>();
    dialog.place(anchors::FULL);
    dialog.set_pointer_mode(PointerMode::STOP);
    run(0.3);
    EXPECT_TRUE(sign.is_visible());
    dialog.queue_free();
    run(0.3);
    EXPECT_FALSE(sign.is_visible());
    // Nothing covers the button now. It is moved 5000 units to the left instead, which is the
    // other way to lose sight of it.
    button(naim).set_visual_offset({-5000, 0});
    run(0.3);
    EXPECT_TRUE(sign.is_visible()) << "the button is outside the screen";
    button(naim).set_visual_offset({});

    // A player who reconnects can be heard again. Those whom they have muted stay muted.
    const std::string muted = zoe.manager->get_user_id();
    // Muted before the sockets end, to show that the mute outlasts the loss and the return of the
    // connection.
    at(1).mute_player(muted);
    naim.network->end_sockets();
    EXPECT_FALSE(at(1).is_channel_active());
    run(20);
    EXPECT_EQ(at(1).get_channel_state(), VoiceChatManager::OPEN);
    EXPECT_TRUE(at(1).is_muted(muted));
    // A muted player doesn't receive this player's voice either. Zoé's badge for Naïm can
    // therefore show "speaking" only after he has unmuted her.
    at(1).unmute_player(muted);
    // Waits at most 30 × 0.1 = 3 seconds and stops as soon as the badge changes.
    for (int i = 0; i < 30 && kind(0, seat) != "speaking"; i++)
        run(0.1); // the time depends on the game's pause between two attempts
    EXPECT_EQ(kind(0, seat), "speaking");

    // One tap mutes the other player.
    naim.tree.make_current();
    naim.seats().at(0)->press();
    EXPECT_FALSE(naim.part("RemoveButton").is_visible()) << "only the host can remove players";
    press(naim, "VoiceMuteButton");
    EXPECT_TRUE(at(1).is_muted(zoe.manager->get_user_id()));
    EXPECT_EQ(naim.part<Button>("VoiceMuteButton").text(), "Réactiver sa voix");
    // Now Zoé mutes Naïm, by seat rather than by user id. The speaking flag has to be cleared at
    // once, and the second check shows that it isn't set again in the next two seconds.
    at(0).set_seat_muted(seat, true);
    EXPECT_EQ(kind(0, seat), "muted");
    EXPECT_FALSE(at(0).get_participant_for_seat(seat)->speaking);
    run(2);
    EXPECT_FALSE(at(0).get_participant_for_seat(seat)->speaking);
    at(0).set_seat_muted(seat, false);

    // The match uses the same connections as the room.
    const auto wires = Wires::living;
    // One entry for each of the two players. The copy is compared after the match has started; if
    // it is equal, no connection was closed or replaced on the way.
    EXPECT_EQ(wires.size(), 2u);
    zoe.tree.make_current();
    service<MatchLink>().send_start_now();
    run(3);
    EXPECT_FALSE(zoe.manager->last_match_start().empty());
    EXPECT_EQ(Wires::living, wires);
    EXPECT_EQ(at(0).get_channel_state(), VoiceChatManager::OPEN);
    EXPECT_EQ(at(0).get_roster().at(0).name, "Naïm");
    naim.tree.make_current();
    // Naïm's departure leaves Zoé alone, so her channel closes too and no wires remain.
    naim.manager->leave_match_async();
    run(1);
    EXPECT_FALSE(at(0).is_channel_active());
    EXPECT_EQ(at(1).get_mic_state(), VoiceChatManager::DISABLED);
    EXPECT_TRUE(Wires::living.empty());

    // In the next room, the microphone opens automatically.
    notices.clear();
    // Naïm is the host this time. Nobody touches his microphone button in this room, so the notice
    // below comes from the automatic opening; the earlier notices were cleared to make that
    // visible.
    naim.nav->reset(std::string(ModeSelectOnline::SCENE));
    run(1);
    press(naim, "CreateRoomButton");
    join(come("Awa"), naim.manager->private_match_code);
    run(1);
    EXPECT_EQ(at(1).get_mic_state(), VoiceChatManager::ACTIVE);
    EXPECT_EQ(notices[&naim], "Micro activé — les autres t'entendent quand tu parles|") << "Awa may be a stranger";
}

TEST_F(Voices, BlockedPlayersAreMutedFromTheStart)
{
    meet();
    const std::string naim = homes[1]->manager->get_user_id();
    // Makes Zoé's tree current, so that the block below is hers.
    at(0);
    service<SocialManager>().block_user_async(naim);
    run(1);
    EXPECT_TRUE(at(0).is_muted(naim));
    // Zoé's own seat. Her home shows her as speaking, while the same seat at Naïm's home shows a
    // microphone that is off.
    const int own_seat = at(0).get_local_participant()->seat;
    at(0).set_mic_enabled(true);
    run(1);
    EXPECT_EQ(kind(0, own_seat), "speaking");
    EXPECT_EQ(kind(1, own_seat), "mic_off") << "blocked players can't hear the player either";
    at(0).unmute_player(naim);
    run(1.5);
    EXPECT_EQ(kind(1, own_seat), "speaking");
    at(0);
    // These events are emitted by hand at Zoé's home. The end of the game alone keeps her decision
    // to unmute Naïm, but the lobby state after it applies the block again, although the channel
    // stays open.
    service<GameEvents>().net_game_over.emit({});
    EXPECT_FALSE(at(0).is_muted(naim)) << "the player stays unmuted while both are there";
    service<GameEvents>().net_lobby_state.emit(2, -1, 2, "");
    EXPECT_TRUE(at(0).is_channel_active());
    EXPECT_TRUE(at(0).is_muted(naim));
    at(0).unmute_player(naim);
    // An updated friends list applies blocks too, but must not overrule an unmute that was made
    // since the lobby state.
    service<SocialManager>().friends_updated.emit();
    EXPECT_FALSE(at(0).is_muted(naim)) << "the player has unmuted Naïm";
    // Muting oneself is ignored.
    at(0).mute_player(homes[0]->manager->get_user_id());
    EXPECT_FALSE(at(0).is_muted(homes[0]->manager->get_user_id()));
}

TEST_F(Voices, RelayServersComeOnlyFromTheBackEnd)
{
    meet();
    // The comma operator runs at(0) first, so the events come from Zoé's tree.
    auto& events = (at(0), service<GameEvents>());
    const auto servers = [&] { return int_in(at(0).get_debug_snapshot()["transport"], "ice_servers"); };
    // Two servers, against the one in use at first. The count stays at 1 when another player sends
    // them and rises to 2 when the sender is empty, which marks the back end.
    const Json wish{{"iceServers", {{{"urls", {"stun:a"}}}, {{"urls", {"stun:b"}}}}}};
    events.net_voice_signal.emit(homes[1]->manager->get_user_id(), "cfg", wish);
    EXPECT_EQ(servers(), 1);
    // A number where a list belongs leaves the present servers in place.
    events.net_voice_signal.emit("", "cfg", {{"iceServers", 7}});
    EXPECT_EQ(servers(), 1);
    events.net_voice_signal.emit("", "cfg", wish);
    EXPECT_EQ(servers(), 2);
}

TEST_F(Voices, AreSentWhileTheKeyIsHeld)
{
    meet();
    Home& naim = *homes[1];
    at(1).set_input_mode(VoiceChatManager::PUSH_TO_TALK);
    EXPECT_EQ(state(naim), "ptt");
    const int seat = at(0).get_roster().at(0).seat;
    // Sends the V key to Naïm's tree, runs 0.7 seconds so that the effect reaches the other home,
    // and returns whether Zoé sees him speaking.
    const auto key = [&](InputEvent::Kind kind, bool is_repeat = false) {
        InputEvent event{.kind = kind};
        event.key = Key::V;
        event.is_repeat = is_repeat;
        naim.tree.make_current();
        naim.tree.input().push(event);
        run(0.7);
        return at(0).get_participant_for_seat(seat)->speaking;
    };
    EXPECT_TRUE(key(InputEvent::Kind::KEY_DOWN));
    // A held key sends further KEY_DOWN events. They must neither release nor toggle anything.
    key(InputEvent::Kind::KEY_DOWN, true);
    EXPECT_TRUE(at(1).is_push_to_talk_pressed());
    key(InputEvent::Kind::KEY_UP);
    run(0.5);
    EXPECT_FALSE(at(0).get_participant_for_seat(seat)->speaking);
    EXPECT_EQ(notices[&naim], "Micro prêt — maintiens le bouton (ou V) pour parler|");
    press(naim, *button(naim).all<Button>()[0]);
    EXPECT_EQ(at(1).get_mic_state(), VoiceChatManager::ACTIVE) << "a short tap changes nothing";

    // The player is heard while the button is held, wherever the finger is lifted.
    at(1).set_mic_enabled(false);
    // The microphone was just switched off, so the press below has to open it and put the player
    // on the air in one go.
    Button& held = *button(naim).all<Button>()[0];
    // Unlike key(), this asks Naïm's own manager whether he is on the air, not what Zoé sees.
    const auto touch = [&](InputEvent::Kind kind) {
        naim.tree.make_current();
        naim.tree.input().push({.kind = kind, .position = held.center(), .button = PointerButton::LEFT});
        run(0.3);
        return at(1).is_on_air();
    };
    EXPECT_TRUE(touch(InputEvent::Kind::PRESS)) << "this works from the first press on";
    EXPECT_FALSE(touch(InputEvent::Kind::RELEASE));
    key(InputEvent::Kind::KEY_DOWN);
    // Focus moves while the key is down, so the release goes to the text field. The transmission
    // has to end nevertheless.
    naim.part<TextField>("ChatInput").grab_focus();
    key(InputEvent::Kind::KEY_UP);
    EXPECT_FALSE(at(1).is_on_air()) << "the text field handles the key itself";
    naim.part<TextField>("ChatInput").release_focus();

    key(InputEvent::Kind::KEY_DOWN);
    // After the focus is lost, no KEY_UP arrives here. The manager has to let go of the key by
    // itself, or the player would stay on the air.
    naim.device.focus_lost.emit();
    EXPECT_FALSE(at(1).is_push_to_talk_pressed()) << "the game wouldn't notice that the key is released";
    at(1).set_input_mode(VoiceChatManager::VOICE_ACTIVATION);
    // Pausing stops the capture but not the player's choice: the button still says "on", and
    // resuming starts the capture again without a tap.
    naim.device.paused.emit();
    EXPECT_EQ(state(naim), "on");
    EXPECT_EQ(at(1).get_debug_snapshot()["transport"]["mic_capturing"], false) << "the game is in the background";
    naim.device.resumed.emit();
    EXPECT_EQ(at(1).get_debug_snapshot()["transport"]["mic_capturing"], true);
    naim.tree.change_scene(SettingsMenu::SCENE);
    run(0.2);
    EXPECT_EQ(at(1).get_debug_snapshot()["transport"]["mic_capturing"], false)
        << "the microphone button is not visible there";
    // Naïm's tree is still current after at(1) above, so the setting takes effect at his home,
    // with the channel already open.
    service<RemoteConfig>().apply_config({{"features", {{"voice_chat", {{"enabled", false}}}}}});
    EXPECT_FALSE(at(1).is_channel_active()) << "the voice chat was disabled";
}

TEST_F(Voices, ThePermissionIsRequestedAgain)
{
    Permissions permissions;
    Home& home = add("Zoé");
    home.tree.make_current();
    // The system and the plugin are set before voice(), so that the voice chat has them from its
    // beginning.
    home.device.script().system = "Android";
    home.tree.provide_service<NativePlugins>(permissions);
    voice(home, 440);
    auto& voices = service<VoiceChatManager>();
    // Fills the roster without a room or a second home: the local player in seat 0 and another in
    // seat 2.
    voices.pretend_for_tests({{.user_id = "a", .seat = 0, .is_local = true}, {.user_id = "b", .seat = 2}});
    // Requests the microphone, answers the dialog after the given seconds and returns the
    // resulting permission state. Until the answer, the microphone has to be in the ENABLING
    // state.
    const auto ask = [&](bool is_granted, double after, bool may_ask_again = true) {
        voices.set_mic_enabled(true);
        run(after);
        home.tree.make_current();
        EXPECT_EQ(voices.get_mic_state(), VoiceChatManager::ENABLING);
        permissions.answer(is_granted, may_ask_again);
        return voices.get_permission_state();
    };
    EXPECT_EQ(ask(false, 2), VoicePermission::DENIED);
    EXPECT_EQ(ask(false, 2, false), VoicePermission::DENIED_PERMANENTLY);
    // This answer says that the game may ask again, yet comes after only 0.1 seconds. The state
    // stays permanent, and no third notice is raised.
    EXPECT_EQ(ask(false, 0.1), VoicePermission::DENIED_PERMANENTLY)
        << "a refusal that comes so fast was not made by the player";
    EXPECT_EQ(notices[&home],
        "Micro refusé — tu entends toujours les autres|Micro bloqué — autorise-le dans les réglages de l'appareil|");
    // Switched on and off again while the dialog is open. The late consent must not open the
    // microphone.
    voices.set_mic_enabled(true);
    voices.set_mic_enabled(false);
    permissions.answer(true);
    EXPECT_EQ(voices.get_mic_state(), VoiceChatManager::DISABLED) << "the player has changed their mind";
    EXPECT_EQ(voices.get_permission_state(), VoicePermission::DENIED_PERMANENTLY);
    // Becomes active without a new question. The four requests counted below are the three from
    // ask() and the one that was withdrawn.
    voices.set_mic_enabled(true);
    EXPECT_EQ(voices.get_mic_state(), VoiceChatManager::ACTIVE);
    EXPECT_EQ(permissions.calls, "check request request request request ");
}

TEST_F(Voices, WaitForASlowMicrophone)
{
    Signal<> opened;
    Home& home = add("Zoé");
    home.tree.make_current();
    open_voice(home.tree, std::make_unique<SlowTransport>(opened));
    auto& voices = service<VoiceChatManager>();
    voices.pretend_for_tests({{.user_id = "a", .seat = 0, .is_local = true}, {.user_id = "b", .seat = 2}});
    // On, off, on, all before the transport has answered. Only the wish that stands at the end may
    // decide, so one emission leads to ACTIVE.
    voices.toggle_mic();
    voices.toggle_mic();
    voices.toggle_mic();
    EXPECT_EQ(voices.get_mic_state(), VoiceChatManager::ENABLING);
    opened.emit();
    EXPECT_EQ(voices.get_mic_state(), VoiceChatManager::ACTIVE) << "the last request counts";

    home.tree.change_scene(std::make_unique<Control>()); // the microphone is suspended on the game's menus
    // Off and on again while the microphone is suspended, so the wish is the same as before.
    voices.toggle_mic();
    voices.toggle_mic();
    home.device.paused.emit(); // by the system's question whether the game may use the microphone
    home.device.resumed.emit();
    // Emitted twice: a call that begins to wait only after the first emission is resumed by the
    // second.
    opened.emit();
    opened.emit();
    EXPECT_EQ(voices.get_mic_state(), VoiceChatManager::ACTIVE);
}

TEST_F(Voices, NeedNoRedrawsInAQuietRoom)
{
    Signal<> opened;
    Home& home = add("Zoé");
    home.tree.make_current();
    open_voice(home.tree, std::make_unique<SlowTransport>(opened));
    auto& voices = service<VoiceChatManager>();
    voices.pretend_for_tests({{.user_id = "a", .seat = 0, .is_local = true, .mic = true}, {.user_id = "b", .seat = 2}});
    home.tree.current_scene()->add<VoiceMicButton>(false);
    run(2);
    int pictures = 0;
    home.tree.drawing.connect([&] { pictures++; });
    // Reports a level, runs 0.1 seconds and returns how many pictures were drawn meanwhile. The
    // exchange sets the counter back to 0, so each call counts its own pictures.
    const auto hear = [&](double level) {
        voices.input_level_changed.emit(level);
        run(0.1);
        return std::exchange(pictures, 0);
    };
    hear(0); // from now on, the button shows that the microphone is on
    // Levels up to 0.04 are too quiet to change the button, so they must cost no picture; 0.2 has
    // to be drawn.
    for (const double level : {0.01, 0.04, 0.02})
        EXPECT_EQ(hear(level), 0);
    EXPECT_GT(hear(0.2), 0);
}

TEST_F(Voices, CanBeTestedInTheSettings)
{
    Permissions permissions;
    Home& home = add("Zoé");
    home.tree.make_current();
    home.device.script().system = "Android";
    home.tree.provide_service<NativePlugins>(permissions);
    voice(home, 440);
    auto& voices = service<VoiceChatManager>();
    home.go(SettingsMenu::SCENE);
    auto& test = home.part<Button>("VoiceTestButton");
    const auto status = [&] { return home.part<Label>("VoiceStatusLabel").text(); };
    EXPECT_EQ(status(), "Le chat vocal s'active tout seul en partie en ligne.");
    EXPECT_FALSE(home.part("VoiceDeviceSettingsButton").is_shown());

    test.press();
    // The pause must not end the test, or the answer that follows would find nothing waiting for
    // it.
    home.device.paused.emit(); // the system's own dialog pauses the game
    run(1);
    permissions.answer(false);
    home.device.resumed.emit();
    EXPECT_EQ(status(), "Micro refusé — tu peux toujours écouter les autres.");

    // If the test is stopped before the player answers, the microphone stays off.
    test.press();
    // The first press starts the test and this one stops it while the question is open. The
    // consent that comes afterwards must not start the capture.
    test.press();
    permissions.answer(true);
    run(0.5);
    EXPECT_FALSE(voices.is_mic_test_active());
    EXPECT_EQ(voices.get_debug_snapshot()["transport"]["mic_capturing"], false);
    // The permission has been granted by now, so the test begins at once without a dialog.
    test.press();
    EXPECT_EQ(status(), "Parle : la barre doit bouger.");
    run(0.7);
    EXPECT_EQ(status(), "Le micro t'entend.");
    // The level comes from the 440 Hz tone, as no microphone is opened.
    EXPECT_GT(home.part<ProgressBar>("VoiceLevelBar").value(), 0.25);

    // Reports silence by hand. Changing the language to English and back then writes the status
    // anew, and the first text returns in place of the error.
    voices.error_raised.emit("mic_no_signal", "");
    EXPECT_TRUE(status().starts_with("Aucun son capté")) << status();
    for (const char* language : {"en", "fr"})
        service<SettingsManager>().language_code = language;
    EXPECT_EQ(status(), "Le chat vocal s'active tout seul en partie en ligne.");
    test.press();

    home.part<DropDown>("VoiceModeOption").choose_id(1);
    service<SettingsManager>().voice_input_mode = VoiceChatManager::PUSH_TO_TALK;
    // The sensitivity matters only for voice activation, so its row is hidden in push-to-talk
    // mode.
    EXPECT_FALSE(home.part("VoiceSensitivityRow").is_visible());
    // Leaving the settings must end the microphone test.
    home.nav->back();
    run(0.7);
    EXPECT_FALSE(voices.is_mic_test_active());
}

TEST_F(Voices, AFailedConnectionIsReportedOnce)
{
    // Cut before the players meet, so their voice connection can't come about at all. The room
    // itself still works, and the destructor repairs the wires for later tests.
    Wires::is_cut = true;
    meet();
    run(70);
    const int seat = at(0).get_roster().at(0).seat;
    EXPECT_EQ(kind(0, seat), "unreachable");
    EXPECT_EQ(at(0).voice_state(seat), "injoignable (réseau)");
    EXPECT_EQ(notices[homes[0].get()], "Vocal : un joueur est injoignable (réseau)|");
}
