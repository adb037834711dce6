/*
 * Builds a test bench on a bare board, where the same capture can be replayed while sliders change
 * how the other pawns hop. The constructor builds the panel, whose controls write straight into
 * `_tuning`, a reference to the tuning held by the table's pawns, so no step is needed to apply a
 * value. ready() connects the keys and places the pawns, and _place_pawns() restores the same
 * position before each replay. `_is_striking` keeps a second replay from starting during a strike.
 * _reload() and _save() exchange the values with the record through tuning_lines.
 */
#include "tools/gallery/workshop/shockwave/shockwave_test.h"
#include "engine/base/text.h"
#include "engine/files/assets.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/check_box.h"
#include "engine/ui/widgets/drop_down.h"
#include "game/belongings/emotes/capture_emotes.h"
#include "game/belongings/emotes/emote_manager.h"
#include "tools/gallery/workshop/errands/errand.h"
#include "tools/gallery/workshop/shockwave/tuning_lines.h"

// Has no extension, as load_record() takes it; _save() adds ".cfg" to find the file.
static constexpr char TUNING_PATH[] = "resources/board/BoardTuning";
static constexpr char HAMMER[] = "capture_hammer_basic";
// Fills the last field of a pawn, where play_hammer_strike() puts the seat that captured it.
static constexpr int NOBODY = -1;

/// The progress of each seat's pawns on the ring. All other pawns are in their yards.
static const std::vector<int> LAYOUT[] = {{0, 22, 35}, {0, 8, 30}, {5, 19, 41}, {3, 27}};

// Turns a cell of the shared ring into a seat's own progress, counted from that seat's offset. The
// remainder of a negative number is not positive in C++, so the size is added and the remainder
// taken again: on a ring of 52 cells with an offset of 13, index 5 gives -8, then 44.
static int _progress_on(int ring_index, int seat)
{
    constexpr int SIZE = BoardConfig::RING_SIZE;
    return ((ring_index - BoardConfig::get_player_offset(seat)) % SIZE + SIZE) % SIZE;
}

// Keeps two decimals, so a width of 0.723 becomes 0.72 and the record gets short numbers.
static double _rounded(double value)
{
    return std::round(value * 100) / 100;
}

// ---------------------------------------------------------------------------------------------------------------------
// The panel

const std::vector<ShockwaveTest::Measure>& ShockwaveTest::_measures()
{
    // A stretched pawn gets thinner, a squashed one broader.
    static const std::vector<Measure> ALL{
        {"Hauteur du bond", 0, 0.8, 0.01, "%.2f", [](auto& tuning) { return tuning.shockwave_height; },
            [](auto& tuning, double value) { tuning.shockwave_height = value; }},
        {"Durée", 0.2, 1.5, 0.01, "%.2f s", [](auto& tuning) { return tuning.shockwave_duration; },
            [](auto& tuning, double value) { tuning.shockwave_duration = value; }},
        {"Étirement en l'air (hauteur ×)", 1, 2, 0.01, "%.2f",
            [](auto& tuning) { return double(tuning.shockwave_stretch_scale.y); },
            [](auto& tuning, double value) {
                // An exponent of -0.5 would keep the volume (height × width²). With -0.8 the pawn
                // gets thinner than that: a height of 1.5 gives a width of 0.72, and a volume of
                // about 0.78.
                const double width = _rounded(std::pow(value, -0.8));
                tuning.shockwave_stretch_scale = Vec3(width, value, width);
            }},
        {"Écrasement au sol (hauteur ×)", 0.25, 1, 0.01, "%.2f",
            [](auto& tuning) { return double(tuning.shockwave_squash_scale.y); },
            [](auto& tuning, double value) {
                // Keeps height × width² near 1: a height of 0.64 gives a width of 1.25. The
                // slider's lower end of 0.25 keeps the division away from zero.
                const double width = _rounded(1 / std::sqrt(value));
                tuning.shockwave_squash_scale = Vec3(width, value, width);
            }},
        {"Inclinaison", 0, 30, 0.5, "%.1f°", [](auto& tuning) { return tuning.shockwave_tilt_degrees; },
            [](auto& tuning, double value) { tuning.shockwave_tilt_degrees = value; }},
        {"Force des pions lointains", 0.2, 1, 0.01, "%.2f", [](auto& tuning) { return tuning.shockwave_far_amplitude; },
            [](auto& tuning, double value) { tuning.shockwave_far_amplitude = value; }},
        {"Propagation (ms par case)", 0, 30, 0.5, "%.1f ms",
            [](auto& tuning) { return tuning.shockwave_delay_per_cell * 1000; },
            [](auto& tuning, double value) { tuning.shockwave_delay_per_cell = value / 1000; }},
    };
    return ALL;
}

ShockwaveTest::ShockwaveTest()
{
    _tuning.capture_cinematic_skip_min = _tuning.capture_cinematic_skip_max = 0;
    // Must agree with the close-up switch below, which starts off, because adding a switch does
    // not run its handler.
    _tuning.capture_cinematic_enabled = false;
    _panel.place(anchors::TOP_LEFT, {12, 12, 12, 12});
    _panel.set_minimum_size({340, 0});
    // The scale set below then shrinks the panel towards its top left corner, which stays in
    // place.
    _panel.set_pivot({0, 0});
    _panel.resized.connect(this, [this] { // keeps the whole panel visible
        // Leaves 12 units above and below, and never enlarges the panel: in an interface 720 high,
        // a panel of 870 gets 696 / 870 = 0.8. The lower bound of 1 avoids a division by zero
        // before the panel has a height.
        const float scale = std::min(1.f, (_panel.interface().size().y - 24) / std::max(_panel.size().y, 1.f));
        _panel.set_scale(scale);
        // Reserves the strip that the panel covers on the left, with 12 units on both sides. It
        // uses the scaled width: 340 at a scale of 0.8 reserves 296.
        _table.camera.set_view_insets({_panel.size().x * scale + 24, 0, 0, 0});
    });

    const auto add_button = [this](Container& row, std::string text, std::function<void()> pressed) -> Button& {
        auto& button = row.add<Button>(std::move(text));
        button.pressed.connect(this, std::move(pressed));
        return button;
    };
    _rows.add<Label>("Onde de choc — scène de test", "TitleS");
    auto& strikes = _rows.add<Row>(6);
    add_button(strikes, "Coup de marteau (Espace)", [this] { play_hammer_strike(); });
    add_button(strikes, "Onde seule (O)", [this] { play_wave_only(); });
    _add_emotes();
    _add_switch(filled("Ralenti ×%.2f", SLOW_MOTION_SCALE), false,
        [this](bool is_on) { tree().time_scale = is_on ? SLOW_MOTION_SCALE : 1; });
    // Switching it on again restores the strength that was read from the camera when this scene
    // was created.
    _add_switch("Secousse de caméra (comme en jeu)", true,
        [this](bool is_on) { _table.camera.tuning.shake_trauma_per_capture = is_on ? _usual_shake : 0; });
    _add_switch(
        "Plan rapproché sur l'impact", false, [this](bool is_on) { _tuning.capture_cinematic_enabled = is_on; });
    _add_switch("Vue de dessus (multijoueur local)", false, [this](bool is_on) {
        _table.camera.set_base_mode(is_on ? CameraRig::MULTI_ORTHO : CameraRig::SOLO_PERSPECTIVE);
    });
    // This value is not among those that tuning_lines handles, so _reload() and _save() leave it
    // out.
    _add_switch("Onde activée", _tuning.shockwave_enabled, [this](bool is_on) { _tuning.shockwave_enabled = is_on; });
    for (const Measure& measure : _measures())
        _add_slider(measure);
    auto& files = _rows.add<Row>(6);
    add_button(files, "Valeurs du projet", [this] { _reload(); });
    // Without --editor the button is still shown, but disabled, so this panel can't write to the
    // record.
    add_button(files, "Enregistrer dans BoardTuning.cfg", [this] { _save(); }).set_disabled(!errand::has("--editor"));
    _status = &_rows.add<Label>("Espace : coup de marteau.  O : onde seule.", "Caption");
    _status->set_wrap(true);
    _status->set_minimum_size({320, 0});
    // Comes last, so that it reaches the controls added above. Without keyboard focus they don't
    // compete for Space and O, and their captions are shown as written, without translation.
    for (Control* control : _panel.all<Control>()) {
        control->set_focus_mode(FocusMode::NONE);
        control->set_translated(false);
    }
}

/// Choosing an emote plays it immediately.
void ShockwaveTest::_add_emotes()
{
    const auto emotes = EmoteCatalog::shared().by_category(EmoteDefinition::Category::CAPTURE);
    auto& choice = _rows.add<DropDown>();
    for (const EmoteDefinition* emote : emotes)
        choice.add_item(emote->display_name);
    // Selects the emote that ready() tries on, or the first item if the catalog has no such id.
    // This happens before the handler is connected, so it starts no strike.
    const auto hammer = std::ranges::find(emotes, HAMMER, &EmoteDefinition::id);
    choice.choose_index(hammer == emotes.end() ? 0 : int(hammer - emotes.begin()));
    // The lambda keeps its own copy of the list, which outlives this method. The items were added
    // in the same order, so an item's index is also the emote's index.
    choice.changed.connect(this, [this, emotes](int index) {
        service<EmoteManager>().try_on(emotes[std::size_t(index)]->id);
        // Returns at once if a strike is already playing; the chosen emote has been tried on all
        // the same.
        play_hammer_strike();
    });
}

void ShockwaveTest::_add_switch(std::string text, bool is_on, std::function<void(bool)> changed)
{
    auto& box = _rows.add<CheckBox>(std::move(text));
    // Set before the handler is connected, so building the panel changes nothing. The caller must
    // pass the state that is really in force.
    box.set_on(is_on);
    box.toggled.connect(this, std::move(changed));
}

void ShockwaveTest::_add_slider(const Measure& measure)
{
    auto& row = _rows.add<Row>(6);
    row.add<Label>(measure.caption, "Caption").set_horizontal(Align::FILL, 1);
    auto& value = row.add<Label>("", "Caption");
    value.set_minimum_size({64, 0});
    value.set_text_align(HorizontalAlign::RIGHT);
    auto& slider = _rows.add<Slider>(measure.from, measure.to, measure.step);
    // Holds `measure` by reference, which is sound because the measures are in a static list that
    // lives until the program ends.
    const auto move = [this, &measure, &value](double to) {
        measure.write(_tuning, to);
        value.set_text(filled(measure.format, to));
    };
    slider.changed.connect(this, move);
    // Used by _reload(), after the tuning has changed behind the slider's back. It calls move()
    // itself, so the caption is right even if set_value() reports no change. The tuning then gets
    // the value that the slider holds, and for the two scales the width is computed again from the
    // height.
    const auto refresh = [this, &measure, &slider, move] {
        slider.set_value(measure.read(_tuning));
        move(slider.value());
    };
    slider.set_value(measure.read(_tuning));
    value.set_text(filled(measure.format, slider.value()));
    _refresh_sliders.emplace_back(refresh);
}

// ---------------------------------------------------------------------------------------------------------------------
// The capture

void ShockwaveTest::ready()
{
    auto& emotes = service<EmoteManager>();
    emotes.try_on(HAMMER); // without giving it to the player
    add<CaptureEmotes>(_table.pawns, emotes);
    tree().input().listen(*this, Input::REST, [this](const InputEvent& event) {
        // Ignores repeats, so holding a key down doesn't start one replay after another.
        if (event.kind != InputEvent::Kind::KEY_DOWN || event.is_repeat)
            return false;
        if (event.key == Key::SPACE)
            play_hammer_strike();
        if (event.key == Key::O)
            play_wave_only();
        // Reports only these two keys as handled.
        return event.key == Key::SPACE || event.key == Key::O;
    });
    _place_pawns();
}

void ShockwaveTest::leave()
{
    // The time scale belongs to the tree, not to this scene, so slow motion would otherwise go on
    // in the next one.
    tree().time_scale = 1;
    service<EmoteManager>().try_on("");
}

// Rebuilds the whole position from LAYOUT, so a replay doesn't depend on the one before. A slot
// beyond its seat's list goes to the yard with progress -1: seat 3 lists two places, so its slots
// 2 and 3 stay there.
void ShockwaveTest::_place_pawns()
{
    PawnList& pawns = _table.board_manager.all_pawns;
    for (Pawn& pawn : pawns) {
        const auto& places = LAYOUT[pawn.player];
        const auto slot = std::size_t(BoardModel::slot_of(pawn));
        const bool is_out = slot < places.size();
        pawn = {pawn.id, pawn.player, is_out ? PawnState::RING : PawnState::MAISON, is_out ? places[slot] : -1, NOBODY};
    }
    // Overrides the layout for the two pawns of the capture. With the default values the attacker
    // stands on ring index 13 and the victim on 15. The indices rely on a list sorted by seat,
    // with PAWNS_PER_PLAYER pawns for each.
    pawns[0].progress = _progress_on(capture_ring_index - dice_value, 0);
    pawns[BoardConfig::PAWNS_PER_PLAYER].progress = _progress_on(capture_ring_index, 1);
    // Comes after both overrides, so that the shown pawns match the finished list.
    _table.pawns.setup(pawns);
}

// Brings the pawn list to its final state first, then has the table animate the way there from the
// old values. `attacker` refers into that list and is read again after the wait, so the list must
// not be rebuilt meanwhile; `_is_striking` stops this class from doing so.
Task<> ShockwaveTest::play_hammer_strike()
{
    // Reads and sets the flag in one step. A call during a strike ends here, before it moves any
    // pawn.
    if (std::exchange(_is_striking, true))
        co_return;
    _place_pawns();
    Pawn& attacker = _table.board_manager.all_pawns[0];
    Pawn& victim = _table.board_manager.all_pawns[BoardConfig::PAWNS_PER_PLAYER];
    const int from = std::exchange(attacker.progress, _progress_on(capture_ring_index, attacker.player));
    // Saved now, because the next line replaces the whole victim, and the animation needs the cell
    // where it stood.
    const int fallen_at = victim.progress;
    victim = {victim.id, victim.player, PawnState::CAPTURED, -1, attacker.player};
    _status->set_text("Coup de marteau…");
    co_await _table.pawns.move_pawn_visual({.pawn = ShownPawn(attacker),
        .old_state = PawnState::RING,
        .old_progress = from,
        .dice_value = dice_value,
        .capture = CaptureInfo{.captured_pawn = victim, .old_state = PawnState::RING, .old_progress = fallen_at}});
    _table.pawns.refresh_capture_zone(attacker.player);
    _status->set_text("Coup de marteau joué. Espace pour rejouer.");
    // Cleared only after the animation, so Space and O have no effect until then.
    _is_striking = false;
}

int ShockwaveTest::play_wave_only()
{
    if (_is_striking)
        return 0;
    _place_pawns();
    // The wave starts from the capture cell, written as progress of seat 0. No pawn moves there:
    // the attacker stays `dice_value` cells before it, and the victim remains on it.
    const int hopped = _table.pawns.play_impact_shockwave(
        _table.board_manager.world_position_for_progress(0, _progress_on(capture_ring_index, 0)));
    _status->set_text(hopped == 0 ? "Aucun pion n'a sauté : l'onde est coupée (réglage, ou « Réduire les animations »)."
                                  : filled("Onde seule : %d pions. O pour rejouer.", hopped));
    return hopped;
}

// ---------------------------------------------------------------------------------------------------------------------
// The tuning record

void ShockwaveTest::_reload()
{
    // Copies the shockwave's values alone, so the switches for the close-up and the wave keep
    // their state.
    tuning_lines::copy(load_record<BoardTuning>(TUNING_PATH), _tuning);
    for (const auto& refresh : _refresh_sliders)
        refresh();
    _status->set_text("Valeurs du projet rechargées.");
}

/// The next match reads the saved values.
void ShockwaveTest::_save()
{
    const auto file = assets::path_of(std::string(TUNING_PATH) + ".cfg");
    const std::string name = file.filename().string();
    const Folder folder(file.parent_path());
    // A file that can't be read and an empty one look the same here. Both stop before the write,
    // so a failed read can't replace the record with a few shockwave lines.
    const std::string record = folder.read(name).value_or("");
    if (record.empty())
        return _status->set_text(filled("Échec : %s illisible.", name));
    if (!folder.write(name, tuning_lines::written(record, _tuning)))
        return _status->set_text("Échec de l'enregistrement.");
    _status->set_text(filled("Enregistré dans %s : la prochaine partie utilisera ces valeurs.", name));
}
