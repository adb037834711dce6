/*
 * Puts a board, its pawns, a camera and the two directors into one scene without a match, plays
 * the intro as soon as the scene is ready, and plays it again on Space, R or many of the controls.
 * The constructor builds the node tree and ready() links the directors to it, in an order where
 * later calls read what earlier ones filled in. The controls write straight into public fields of
 * the directors or into the GameSetup and SettingsManager services. Those services are shared
 * beyond this scene, so ready() saves the values it may change and leave() puts them back.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/check_box.h"
#include "engine/ui/widgets/drop_down.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/slider.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/part.h"
#include "game/ludo/match/game_setup.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_scene.h"
#include "tools/gallery/table/board/open.h"

namespace {

/// Plays the intro of a match on a board without a match, as often as wanted, with controls for all of its settings.
class MatchIntroPreview : public Node {
public:
    MatchIntroPreview();

private:
    void ready() override;
    void leave() override;

    void _add_controls();
    void _add_choice(std::vector<MenuItem> items, int chosen, std::function<void(int)> choose, bool replays = true);
    void _add_switch(std::string text, bool is_on, std::function<void(bool)> turn, bool replays = true);
    template <class Number> void _add_slider(std::string name, Number& value, double from, double to, double step);
    void _set_context(int context);
    void _show_values();
    void _replay();

    // Members are initialised in the order written here, and several depend on earlier ones:
    // _game_root must exist before the managers and directors are added to it, and _interface
    // before _controls and _values, whose initialisers in the constructor add panels to that
    // layer. The references point to nodes that belong to the tree.
    BoardRoot& _board = add<BoardRoot>();
    CameraRig& _camera = add_part<CameraRig>(*this, "CameraRig");
    Node& _game_root = add_part<Node>(*this, "GameRoot");
    BoardManager& _board_manager = add_part<BoardManager>(_game_root, "BoardManager");
    PawnController& _pawns = add_part<PawnController>(_game_root, "PawnController");
    BoardAssemblyDirector& _assembly = add_part<BoardAssemblyDirector>(_game_root, "BoardAssemblyDirector");
    MatchIntroDirector& _intro = add_part<MatchIntroDirector>(_game_root, "MatchIntroDirector");
    Layer& _nameplates = add_part<Layer>(*this, "NameplateLayer");
    Layer& _interface = add_part<Layer>(*this, "UI");
    Column& _controls;
    Label& _values;

    /// The player's settings, which are restored at the end.
    struct {
        GameSetup::Mode mode;
        int local_seat;
        std::array<GameSetup::PlayerType, 4> player_types;
        bool reduce_motion;
    } _restore{};
};

}

// The left and right offsets are equal, as are the top and bottom ones, so the panel starts as a
// single point and grows with its text. It grows away from the edge it is anchored to: with a left
// anchor of 0 it extends to the right, with a top anchor of 1 it extends upwards, which keeps it
// on the screen.
static Label& _add_note(Node& layer, std::string name, const Sides& anchors, Vec2 corner)
{
    auto& panel = add_part<PanelBox>(layer, name + "Panel", "Surface2");
    panel.place(anchors, {corner.x, corner.y, corner.x, corner.y});
    panel.set_grow(anchors.left > 0 ? Grow::START : Grow::END, anchors.top > 0 ? Grow::START : Grow::END);
    return add_part<Label>(panel.add<Margin>(8.f), name + "Label", "", "Caption");
}

static Column& _add_column(Node& layer)
{
    auto& panel = add_part<PanelBox>(layer, "Panel", "Surface2");
    // Both horizontal anchors are at the right edge, so the offsets -450 and -12 give a panel 438
    // units wide that follows the height of the window. The scroll view inside lets the list of
    // controls be taller than that.
    panel.place({1, 0, 1, 1}, {-450, 12, -12, -12});
    return add_part<Column>(panel.add<Margin>(12.f).add<ScrollView>(), "Controls", 6.f);
}

MatchIntroPreview::MatchIntroPreview()
    : _controls(_add_column(_interface)),
      _values(_add_note(_interface, "Values", anchors::BOTTOM_LEFT, {12, -12}))
{
    add<Environment>().set_settings(MatchScene::surroundings());
    _camera.target = _board.arena_anchor;
    _camera.sides_root = _board.sides_root;
    // The style is fixed for the whole preview. None of the controls changes it, and the hero
    // sliders tune fields of this same director.
    _intro.intro_style = MatchIntroDirector::HERO_FLEX;
    _add_note(_interface, "Hint", anchors::TOP_LEFT, {12, 12})
        .set_text("Espace : rejouer l'intro    ·    Molette : zoom    ·    Clic droit + glisser : orbite");
}

// The order matters: the settings are saved before _set_context() overwrites them, the pawns are
// set up from the list that the board manager has filled, and the assembly receives the pawns
// before the intro receives the assembly.
void MatchIntroPreview::ready()
{
    const auto& setup = service<GameSetup>();
    _restore = {setup.mode, setup.local_seat, setup.player_types, service<SettingsManager>().reduce_motion_enabled};
    _board_manager.setup(_board, {0, 1, 2, 3});
    _pawns.board_manager = _board_manager;
    _pawns.board_tuning = load_record<BoardTuning>("resources/board/BoardTuning");
    _pawns.setup(_board_manager.all_pawns);
    _assembly.setup(_board, _pawns);
    _intro.setup(_board, _camera, _nameplates, _assembly);
    // Context 0 is also the entry that _add_controls() shows as chosen in the first list, so the
    // two must stay in step. It has to be applied before the first _replay(), which reads the mode
    // from GameSetup.
    _set_context(0);
    _add_controls();
    _show_values();
    const auto replay_on = [this](const InputEvent& event) {
        // Repeats from a held key are ignored, since each of them would start the intro over
        // again. The handler returns true just for the presses it acts on.
        const bool is_replay = event.kind == InputEvent::Kind::KEY_DOWN && !event.is_repeat
            && (event.key == Key::SPACE || event.key == Key::R);
        if (is_replay)
            _replay();
        return is_replay;
    };
    tree().input().listen(*this, Input::REST, replay_on);
    _replay();
}

// Undoes what _set_context() and the reduce_motion switch did to the shared services. A control
// that changes another shared setting needs a matching field in _restore, filled in ready() and
// written back here.
void MatchIntroPreview::leave()
{
    auto& setup = service<GameSetup>();
    setup.mode = _restore.mode;
    setup.local_seat = _restore.local_seat;
    setup.player_types = _restore.player_types;
    service<SettingsManager>().reduce_motion_enabled = _restore.reduce_motion;
}

void MatchIntroPreview::_replay()
{
    const auto& setup = service<GameSetup>();
    // Reads the services afresh on every call, so a changed context takes effect with the next
    // replay. The seat is -1 unless the mode is ONLINE, where _set_context() has chosen seat 0.
    _intro.play(setup.get_active_players(), setup.mode == GameSetup::ONLINE ? setup.local_seat : -1);
}

// `context` is an index into MODES and must be 0 to 2, in the order of the entries of the context
// list. For example, 2 selects ONLINE, makes seat 0 the local one and supplies names, so seat 1 is
// shown as "Kev".
void MatchIntroPreview::_set_context(int context)
{
    constexpr GameSetup::Mode MODES[] = {GameSetup::LOCAL, GameSetup::VS_COMPUTER, GameSetup::ONLINE};
    auto& setup = service<GameSetup>();
    setup.mode = MODES[context];
    setup.local_seat = setup.mode == GameSetup::ONLINE ? 0 : -1;
    if (setup.mode == GameSetup::VS_COMPUTER)
        setup.player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
    static constexpr const char* FAKE_NAMES[] = {"Toi", "Kev", "Ana", "Sam"};
    // Cleared first, so that the invented names do not remain when the context changes from ONLINE
    // to another one.
    _intro.name_of = nullptr;
    if (setup.mode == GameSetup::ONLINE)
        _intro.name_of = [](int seat) { return FAKE_NAMES[seat]; };
}

// Controls ------------------------------------------------------------------------------------------------------------

void MatchIntroPreview::_add_controls()
{
    auto& again = _controls.add<Button>();
    IconCatalog::decorate_button(again, "Rejouer l'intro  (Espace)", "play");
    again.pressed.connect(this, &MatchIntroPreview::_replay);

    _add_choice({{"Contexte : LOCAL (couleurs)"}, {"Contexte : VS IA (Toi + Ordinateur)"},
                    {"Contexte : ONLINE (pseudos fictifs)"}},
        0, [this](int context) { _set_context(context); });
    // The entry's index is cast directly to CameraTransition and the current value is used as the
    // index, so the labels must follow the order of that enumeration.
    _add_choice({{"Caméra : Jump cut"}, {"Caméra : Travelling (façon carte)"}}, _intro.camera_transition,
        [this](int transition) { _intro.camera_transition = MatchIntroDirector::CameraTransition(transition); });
    // The labels below must stay in this order, because an entry's index selects the curve: 2 is
    // QUAD_OUT. The search turns the director's current curve back into an index, so that curve
    // has to be in this list; otherwise the result would be 8, one past the last entry.
    static constexpr Curve LANDINGS[] = {
        LINEAR, SINE_OUT, QUAD_OUT, CUBIC_OUT, EXPO_OUT, BACK_OUT, BOUNCE_OUT, ELASTIC_OUT};
    _add_choice(
        {{"Atterrissage : Linéaire (aucun ralenti)"}, {"Atterrissage : Sine (ralenti léger)"},
            {"Atterrissage : Quad (défaut)"}, {"Atterrissage : Cubic (ralenti marqué)"},
            {"Atterrissage : Expo (ralenti très marqué)"}, {"Atterrissage : Back (léger rebond)"},
            {"Atterrissage : Bounce (rebond)"}, {"Atterrissage : Elastic (ressort)"}},
        int(std::ranges::find(LANDINGS, _assembly.yard_landing_trans) - LANDINGS),
        [this](int curve) { _assembly.yard_landing_trans = LANDINGS[curve]; }, false);

    _add_switch("intro complète (sinon assemblage seul)", _intro.enabled, [this](bool on) { _intro.enabled = on; });
    // The switch starts from the saved value, which still equals the service's value because
    // nothing has changed it since ready(). From then on it writes to the service, and leave()
    // restores it.
    _add_switch("reduce_motion (saute tout)", _restore.reduce_motion,
        [](bool on) { service<SettingsManager>().reduce_motion_enabled = on; });
    _add_switch(
        "play_landing_sfx (toc)", _assembly.play_landing_sfx, [this](bool on) { _assembly.play_landing_sfx = on; },
        false);

    // These sliders edit the directors' fields in place and do not replay, since a drag reports
    // many values and would restart the intro for each of them. Press Space to see the result.
    _add_slider("yard.offscreen_height", _assembly.offscreen_height, 0.5, 8, 0.1);
    _add_slider("yard.yard_drop_duration", _assembly.yard_drop_duration, 0.08, 0.9, 0.01);
    _add_slider("yard.yard_stagger", _assembly.yard_stagger, 0, 0.5, 0.01);
    _add_slider("yard.pawn_reveal_duration", _assembly.pawn_reveal_duration, 0.08, 0.8, 0.01);
    _add_slider("hero.hero_hold", _intro.hero_hold, 0.1, 2, 0.05);
    _add_slider("hero.hero_blend_in", _intro.hero_blend_in, 0.1, 1.2, 0.05);
    _add_slider("hero.settle_pause", _intro.settle_pause, 0, 0.6, 0.02);
    _add_slider("hero.hero_distance", _intro.hero_distance, 1.6, 6, 0.1);
    _add_slider("hero.hero_pitch_deg", _intro.hero_pitch_deg, 10, 70, 1);
}

// The ids given to the entries are their indices, so `choose` receives a position in `items`. The
// initial choice is made before connecting and thus cannot reach `choose` or start a replay. On a
// change, `choose` runs before _replay(), which then sees the new setting.
void MatchIntroPreview::_add_choice(
    std::vector<MenuItem> items, int chosen, std::function<void(int)> choose, bool replays)
{
    auto& list = _controls.add<DropDown>();
    for (int i = 0; i < int(items.size()); i++)
        list.add_item(items[std::size_t(i)].text, i);
    list.choose_index(chosen);
    list.changed.connect(this, [this, choose, replays](int id) {
        choose(id);
        if (replays)
            _replay();
    });
}

void MatchIntroPreview::_add_switch(std::string text, bool is_on, std::function<void(bool)> turn, bool replays)
{
    auto& box = _controls.add<CheckBox>(std::move(text));
    // Set before the signal is connected, so the starting state neither calls `turn` nor replays
    // the intro.
    box.set_on(is_on);
    box.toggled.connect(this, [this, turn, replays](bool on) {
        turn(on);
        if (replays)
            _replay();
    });
}

// The callback keeps references to `value` and to the figure beside the slider, so `value` must be
// a field that lives as long as the row, such as one of a director, never a local variable. Number
// has to be a floating-point type, because the format with two decimals does not accept integers.
template <class Number>
void MatchIntroPreview::_add_slider(std::string name, Number& value, double from, double to, double step)
{
    auto& row = _controls.add<Row>();
    row.add<Label>(std::move(name), "Caption").set_minimum_size({190, 0});
    auto& slider = row.add<Slider>(from, to, step);
    slider.set_minimum_size({130, 0});
    slider.set_horizontal(Align::FILL, 1);
    slider.set_value(double(value));
    auto& figure = row.add<Label>(fmt::format("{:.2f}", value), "Caption");
    figure.set_minimum_size({48, 0});
    slider.changed.connect(this, [this, &value, &figure](double moved) {
        value = Number(moved);
        figure.set_text(fmt::format("{:.2f}", moved));
        _show_values();
    });
}

// Called once from ready() and again after every slider movement, so the text can be copied at any
// time. The pitch has no decimals because its slider moves in steps of 1.
void MatchIntroPreview::_show_values()
{
    _values.set_text(fmt::format("yard: drop_dur={:.2f}  stagger={:.2f}  pawn_reveal={:.2f}   |   hero: hold={:.2f}  "
                                 "blend_in={:.2f}  settle={:.2f}  dist={:.2f}  pitch={:.0f}\n"
                                 "-> recopier dans scenes/main : GameRoot/BoardAssemblyDirector + MatchIntroDirector",
        _assembly.yard_drop_duration, _assembly.yard_stagger, _assembly.pawn_reveal_duration, _intro.hero_hold,
        _intro.hero_blend_in, _intro.settle_pause, _intro.hero_distance, _intro.hero_pitch_deg));
}

void add_intro_preview()
{
    scenes::add<MatchIntroPreview>("scenes/board/match_intro_preview");
}
