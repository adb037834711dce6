#pragma once
#include "engine/base/task.h"
#include "engine/images/image.h"
#include "engine/ui/control.h"
#include <filesystem>

struct EventDefinition;

/// The picture by which players invite others to a tournament: upright, for messages and short films, with the code in
/// large letters.
class TournamentShareCard {
public:
    static constexpr int WIDTH = 1080, HEIGHT = 1920;
    static constexpr char PICTURES_SUBDIR[] = "Tamo Ludo", FALLBACK_DIR[] = "partages";
    static constexpr float NAME_MAX_SIZE = 96, NAME_MIN_SIZE = 60, NAME_LINE_WIDTH = 880;

    struct Data {
        std::string name, organizer, dates, code, link;
        Color color = Color::hex("#ffd21f");
        std::string access, table; ///< who may come, how many sit together
        std::vector<std::string> sponsors; ///< each once, the organiser's own first
        std::string partner_banner_ref;
    };
    /// Nothing for events that nobody can be invited to.
    static std::optional<Data> data_from_event(const EventDefinition& event);

    // The player's own time
    /// "sam. 5 déc. à 18h00"
    static std::string date_text(std::int64_t unix_seconds);
    /// "" for no such time.
    static std::string dates_text(std::int64_t starts_at, std::int64_t ends_at);
    static std::string sponsors_line(const Data& data);
    static float name_font_size(const std::string& name);

    static std::unique_ptr<Control> build(const Data& data);
    /// Draws it where nobody sees it; empty without a graphics card, or when `host` is not shown.
    static Task<Image> render_async(Data data, Control* host);

    // Keeping it. On any thread.
    /// In place of the player's pictures folder.
    static inline std::filesystem::path output_dir_override;
    static std::string file_name(const std::string& code) { return "tournoi_" + code + ".png"; }
    /// Where cards are kept.
    static std::filesystem::path output_dir();
    /// Where it stands then; empty when it cannot be written.
    static std::filesystem::path save(const Image& image, const std::string& code, std::filesystem::path folder = {});
};
