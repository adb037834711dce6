/*
 * Sums up the voice state of one seat in a word and draws a small badge for it. The manager's
 * signals and show_seat() lead to refresh(), which looks up the participant and sets the word, the
 * visibility, the chip's tooltip and the pulse timer. draw() then works from the stored word and
 * level without asking the manager. An empty word means that the badge is hidden.
 */
#include "game/talk/voice/seen/voice_chip_indicator.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/talk/voice/voice_chat_manager.h"

static constexpr Color SPEAKING{0.13f, 0.77f, 0.37f}, DARK{0.07f, 0.09f, 0.14f, 0.82f};

namespace {

struct Look {
    std::string_view kind;
    const char* tooltip;
    Color ground;
    const char* icon;
    Color tint;
};

}

static const Look& _look(std::string_view kind)
{
    // The row with the empty kind has to stay last: the search stops there for "" and for unknown
    // kinds, so it finds a row in any case.
    static const Look LOOKS[] = {
        {"speaking", "Vocal : parle", SPEAKING, "mic", {1, 1, 1}},
        {"mic", "Vocal : micro ouvert", DARK, "mic", {1, 1, 1}},
        {"mic_off", "Vocal : micro coupé", DARK, "mic_off", {1, 1, 1, 0.6f}},
        {"muted", "Vocal : tu as coupé sa voix (touche la pastille pour la rétablir)", {0.9f, 0.26f, 0.26f},
            "speaker_off", {1, 1, 1}},
        {"connecting", "Vocal : connexion…", DARK, "mic", {1, 1, 1, 0.35f}},
        {"unreachable", "Vocal : injoignable (réseau)", DARK, "mic_off", {0.98f, 0.62f, 0.2f}},
        {"", "", {}, "", {}},
    };
    return *std::ranges::find_if(LOOKS, [&](const Look& look) { return look.kind == kind || look.kind.empty(); });
}

// The order of the tests decides which state wins: a muted player who is still connecting is
// "muted", not "connecting".
static std::string_view _kind_of(const VoiceParticipant& player, const VoiceChatManager& voices)
{
    if (player.is_local)
        return voices.get_mic_state() != VoiceChatManager::ACTIVE ? "mic_off" : player.speaking ? "speaking" : "mic";
    if (player.muted)
        return "muted";
    if (player.state != VoiceTransport::CONNECTED)
        return player.state == VoiceTransport::FAILED ? "unreachable" : "connecting";
    // With the output switched off, a speaking player falls through to "mic" or "mic_off".
    if (player.speaking && voices.is_output_enabled())
        return "speaking";
    return player.mic ? "mic" : "mic_off";
}

void VoiceChipIndicator::ready()
{
    auto& voices = service<VoiceChatManager>();
    voices.participant_changed.connect(this, [this](int seat) {
        if (seat == _seat)
            refresh();
    });
    voices.channel_state_changed.connect(this, &VoiceChipIndicator::refresh);
    voices.output_enabled_changed.connect(this, &VoiceChipIndicator::refresh);
    _pulse.timeout.connect(this, [this] { queue_redraw(); });
    refresh();
}

void VoiceChipIndicator::show_seat(int seat)
{
    _seat = seat;
    // Outside the tree the seat is just noted; ready() refreshes later.
    if (is_in_tree())
        refresh();
}

void VoiceChipIndicator::refresh()
{
    constexpr double OFTEN = 0.05; // looks smooth enough; each step needs a new frame
    const auto& voices = service<VoiceChatManager>();
    const auto player = voices.is_channel_active() ? voices.get_participant_for_seat(_seat) : std::nullopt;
    const bool was_seen = !_kind.empty();
    _kind = player ? _kind_of(*player, voices) : "";
    _level = player ? float(player->level) : 0;
    set_visible(!_kind.empty());
    // Clears the tooltip once when the badge disappears. A badge that was hidden and stays hidden
    // leaves the chip's tooltip alone.
    if (auto* chip = dynamic_cast<Control*>(parent()); chip && (was_seen || !_kind.empty()))
        chip->set_tooltip(_look(_kind).tooltip);
    if (_kind == "speaking" && Motion::loops())
        _pulse.start(OFTEN, true);
    else
        _pulse.stop();
    queue_redraw();
}

void VoiceChipIndicator::draw(Canvas& canvas)
{
    const Look& look = _look(_kind);
    if (_kind == "speaking") {
        constexpr float GROWN = 2;
        // One breath takes about 524 ms, during which the factor swings between 0.7 and 1. At
        // level 0.5 the ring's opacity therefore peaks at 0.775.
        const double angle = double(tree().clock().milliseconds()) * 0.012;
        const float breath = Motion::loops() ? 0.85f + 0.15f * float(std::sin(angle)) : 1;
        canvas.rounded_outline({Vec2(-GROWN), size() + Vec2(2 * GROWN)}, 10, 2,
            SPEAKING.with_alpha((0.55f + 0.45f * std::clamp(_level, 0.f, 1.f)) * breath));
    }
    // With a radius of 9, the disc reaches 2.7 beyond the right edge and 6.3 above the top.
    const Vec2 center{size().x - 6.3f, 2.7f};
    canvas.disc(center, DIAMETER / 2, look.ground);
    if (const Icon icon = IconCatalog::glyph_texture(look.icon))
        icon.draw(canvas, {center - Vec2(ICON / 2), Vec2(ICON)}, look.tint);
}
