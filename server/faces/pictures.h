#pragma once
#include "server/base/back_end.h"

/// The pictures by which players are known, each in two sizes.
class Pictures final {
public:
    explicit Pictures(BackEnd& back_end);

    /// Why others are not shown these files; "" when they are. From any thread.
    static std::string fault_in(std::string_view full, std::string_view thumb);
    /// A WebP file with nothing but one picture: no place where it was taken, no film, nothing that other decoders
    /// might stumble over. From any thread.
    static bool is_bare(std::string_view file);
    /// Gives the reference by which the picture is known from now on.
    std::string set(const std::string& user_id, std::string_view full, std::string_view thumb);
    void remove(const std::string& user_id);

    struct Stored {
        std::string ref;
        std::string data; ///< in base64
    };
    enum Size { THUMB, FULL };
    std::optional<Stored> find(const std::string& user_id, Size size) const;
    /// Of one who reads them: small ones; a large one counts for four.
    Allowances readings{Rate{5, 150}};

private:
    void _note(const std::string& user_id, const std::string& ref);

    BackEnd& _back_end;
    Database& _database;
};
