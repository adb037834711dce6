// Draws every look that stands on the board, on a transparent background, for shops and posters.
#include "engine/gpu/device.h"
#include "engine/images/codec.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/belongings/emotes/victory_confetti.h"
#include "game/belongings/looks/look_pictures.h"
#include "game/belongings/looks/toy_emote.h"
#include "game/shared/goods/cosmetic_preview_payload.h"
#include "game/shared/goods/good.h"
#include "game/table/board/pawns/pawn_looks.h"

static constexpr const char* HELP = R"(Draws a picture of each look on a transparent background, for shops and posters.

    ./tool.sh pictures FOLDER                      all looks
    ./tool.sh pictures FOLDER --look=skin_tuque    a single look
)";

int main(int count, char** arguments)
{
    constexpr std::string_view ONLY = "--look=";
    std::string folder, only;
    for (const std::string argument : std::span(arguments + 1, arguments + count))
        (argument.starts_with(ONLY) ? only : folder) = argument.substr(argument.starts_with(ONLY) ? ONLY.size() : 0);
    if (folder.empty() || folder.starts_with("-"))
        return fmt::print("{}", HELP), folder != "--help";
    if (!gpu::start_off_screen())
        return fmt::print(stderr, "ludo-pictures: nothing can be drawn here.\n"), 1;
    Tree tree;
    tree.start_service<PawnLooks>();
    add_toy_emotes();
    scenes::add<VictoryConfetti>(std::string(EmoteEffect::SCENES) + std::string(VictoryConfetti::ID));
    int written = 0, failed = 0;
    for (const Good* good : all_goods()) {
        const bool is_shown = CosmeticPreviewPayload::is_previewable(good->id) || good->id.starts_with("die_");
        if (!is_shown || !good->is_drawn || (!only.empty() && good->id != only))
            continue;
        const std::string file = fmt::format("{}/{}.png", folder, good->id);
        const Image image = draw_look(good->id);
        const bool is_written = !image.is_empty() && save_image(image, file);
        (is_written ? written : failed)++;
        if (is_written)
            fmt::print("{} : {} ({}x{})\n", good->id, file, image.width, image.height);
        else if (image.is_empty())
            fmt::print(stderr, "{} : rendu vide.\n", good->id);
        else
            fmt::print(stderr, "{} : écriture de {} impossible (err={}).\n", good->id, file, errno);
    }
    if (written + failed == 0)
        fmt::print(stderr, "ludo-pictures: there is no look {} that can be drawn.\n", only);
    fmt::print("=== {} vignette(s) écrite(s), {} échec(s) ===\n", written, failed);
    return failed > 0 || written == 0;
}
