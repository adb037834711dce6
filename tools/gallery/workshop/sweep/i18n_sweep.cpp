/*
 * Opens the game's screens one after another in a chosen language and prints the texts that still
 * look French. _sweep() takes the sorted paths from screens(), builds each one, lets it run for a
 * few frames and passes it to hits_in(). That method reads the text of the nodes through _read()
 * and tests it with looks_french().
 */
#include "tools/gallery/workshop/sweep/i18n_sweep.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "engine/world/sprite3d.h"
#include "game/interface/settings/localization.h"
#include "tools/gallery/workshop/errands/errand.h"
#include "tools/gallery/workshop/sweep/french.h"

std::vector<std::string> I18nSweep::screens()
{
    std::vector<std::string> paths = scenes::all();
    std::erase_if(paths, [](const std::string& path) {
        const auto begins = [&](std::string_view root) { return path.starts_with(root); };
        const auto holds = [&](std::string_view part) { return path.find(part) != path.npos; };
        return !(begins("ui/") || begins("scenes/ui/") || begins("scenes/hud/")) || holds("_preview")
            || holds("/debug/") || holds("/demo/");
    });
    std::ranges::sort(paths);
    return paths;
}

/// Returns the text that the player sees, or "" for nodes without text.
static std::string _read(Node& node)
{
    const auto shown = [&](const std::string& text) {
        // The cast is valid because only the branches for buttons and text fields call this, and
        // both are controls.
        return static_cast<Control&>(node).is_translated() ? tr(text) : text;
    };
    if (const auto* label = dynamic_cast<Label*>(&node))
        return label->shown_text();
    if (const auto* button = dynamic_cast<Button*>(&node))
        return shown(button->text());
    if (const auto* field = dynamic_cast<TextField*>(&node))
        return shown(field->placeholder());
    if (const auto* text = dynamic_cast<Text3D*>(&node))
        return text->writing().text;
    return "";
}

std::vector<std::string> I18nSweep::hits_in(const Node& screen)
{
    constexpr int MOST_CHARACTERS = 140;
    std::vector<std::string> hits;
    for (Node* node : screen.all<Node>()) {
        const std::string text = _read(*node);
        if (trimmed(text).empty() || !looks_french(text))
            continue;
        const bool is_hidden = dynamic_cast<Control*>(node) && !node->is_shown();
        // Line breaks are escaped, so a hit stays on one line of the tab-separated output.
        hits.push_back((is_hidden ? "(caché) " : "") + text_part(replaced(text, "\n", "\\n"), 0, MOST_CHARACTERS));
    }
    return hits;
}

Task<> I18nSweep::_sweep()
{
    co_await next_frame();
    const std::string language = errand::text("langue=", "en");
    // Applied before any screen is built, so texts set during construction use this language too.
    Localization::apply(language);
    const std::vector<std::string> all = screens();
    const int count = int(all.size()), begin = std::max(int(errand::number("debut=")), 0);
    int end = int(errand::number("fin=", count));
    // An end outside the list means the whole rest: 10 to 20 sweeps indices 10 to 19, while -1
    // sweeps from 10 to the last.
    if (end < 0 || end > count)
        end = count;
    fmt::print("BALAYAGE langue={} écrans={} ({} à {})\n", language, count, begin, end);
    std::size_t found = 0;
    for (int i = begin; i < end; i++) {
        const std::string path = all[std::size_t(i)];
        fmt::print("SCENE {} {}\n", i, path);
        // Flushed before the screen is built, so if the program stops there, the last line names
        // the screen.
        std::fflush(stdout);
        auto built = scenes::build(path);
        if (!built)
            continue;
        // Held weakly, because a screen may remove itself during the four frames; it is then
        // skipped.
        const Weak<Node> screen = tree().root().add_child(std::move(built));
        co_await frames(4);
        if (!screen)
            continue;
        const std::vector<std::string> hits = hits_in(*screen);
        for (const std::string& hit : hits)
            fmt::print("FR\t{}\t{}\n", path, hit);
        found += hits.size();
        screen->queue_free();
        // Gives the freed screen a frame to go before the next one is built.
        co_await next_frame();
    }
    fmt::print("BALAYAGE FINI : {} texte(s) suspect(s)\n", found);
    errand::end();
}
