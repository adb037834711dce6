#pragma once
#include "engine/base/task.h"
#include "engine/images/image.h"
#include "engine/ui/control.h"
#include <filesystem>

struct EventDefinition;

/// The picture with which players invite others to a tournament. It is upright, for messages and short videos, and
/// shows the code in large letters.
class TournamentShareCard {
public:
    static constexpr int WIDTH = 1080, HEIGHT = 1920;
    static constexpr char PICTURES_SUBDIR[] = "Tamo Ludo", FALLBACK_DIR[] = "partages";
    static constexpr float NAME_MAX_SIZE = 96, NAME_MIN_SIZE = 60, NAME_LINE_WIDTH = 880;

    struct Data {
        std::string name, organizer, dates, code, link;
        Color color = Color::hex("#ffd21f");
        std::string access, table; ///< who can join; how many players a match has
        std::vector<std::string> sponsors; ///< without duplicates, the organiser's own first
        std::string partner_banner_ref;
    };
    /// Returns nullopt for events without invitations.
    static std::optional<Data> data_from_event(const EventDefinition& event);

    // In the player's time zone
    /// "sam. 5 déc. à 18h00"
    static std::string date_text(std::int64_t unix_seconds);
    /// Returns "" if the times aren't set.
    static std::string dates_text(std::int64_t starts_at, std::int64_t ends_at);
    static std::string sponsors_line(const Data& data);
    static float name_font_size(const std::string& name);

    static std::unique_ptr<Control> build(const Data& data);
    /// Draws the card off-screen. Returns an empty image if there is no GPU or `host` isn't visible.
    static Task<Image> render_async(Data data, Control* host);

    // Saving. Can be called from any thread.
    /// Replaces the player's pictures folder.
    static inline std::filesystem::path output_dir_override;
    static std::string file_name(const std::string& code) { return "tournoi_" + code + ".png"; }
    /// Returns the folder in which cards are saved.
    static std::filesystem::path output_dir();
    /// Returns the path of the saved file, or an empty path on failure.
    static std::filesystem::path save(const Image& image, const std::string& code, std::filesystem::path folder = {});
};
