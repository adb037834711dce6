#pragma once
#include "server/base/back_end.h"

/// Who helps a tournament, by its organiser's word. Others see it once whoever runs the game has agreed.
class Sponsors {
public:
    explicit Sponsors(BackEnd& back_end);

    static constexpr int MOST_BYTES = 120 * 1024;
    /// Why that picture can't be a banner; "" when it can. From any thread.
    static std::string fault_in(std::string_view banner);

    struct Sponsor {
        std::string tournament_id, name, link;
        std::string ref = {}; ///< names its banner
        std::string status = {}, reason = {}; ///< "PENDING", "ACCEPTED", "REFUSED"
        bool is_accepted() const { return status == "ACCEPTED"; }
    };
    std::optional<Sponsor> of_tournament(const std::string& tournament_id) const;
    std::vector<Sponsor> pending() const;
    std::string banner_of(const std::string& tournament_id) const; ///< in base64
    void propose(const Sponsor& sponsor, const std::string& banner);
    void answer(const std::string& tournament_id, bool is_accepted, const std::string& reason);

private:
    std::vector<Sponsor> _all(const std::string& condition, const std::string& value) const;

    Database& _database;
};
