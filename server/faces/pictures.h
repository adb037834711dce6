#pragma once
#include "server/base/back_end.h"

/// The players' profile pictures, each in two sizes.
class Pictures final {
public:
    explicit Pictures(BackEnd& back_end);

    /// Returns why these files can't be shown to others, such as "too_large", or "" if they can. Can be called from any
    /// thread.
    static std::string fault_in(std::string_view full, std::string_view thumb);
    /// Returns true for a WebP file that contains a single picture and nothing else: no place where it was taken, no
    /// animation, nothing that could trouble other decoders. Can be called from any thread.
    static bool is_bare(std::string_view file);
    /// Returns the new reference of the player's picture, or "" if there is no such player.
    std::string set(const std::string& user_id, std::string_view full, std::string_view thumb);
    void remove(const std::string& user_id);

    struct Stored {
        std::string ref;
        std::string data; ///< in base64
    };
    enum Size { THUMB, FULL };
    std::optional<Stored> find(const std::string& user_id, Size size) const;
    /// Per player who reads pictures. A thumbnail counts as one, a large picture as four.
    Allowances readings{Rate{5, 150}};

private:
    void _note(const std::string& user_id, const std::string& ref);

    BackEnd& _back_end;
    Database& _database;
};
