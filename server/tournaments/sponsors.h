#pragma once
#include "server/base/back_end.h"

/// Sponsors of tournaments, as their organisers propose them. Others see a sponsor once the operator has agreed.
class Sponsors {
public:
    explicit Sponsors(BackEnd& back_end);

    static constexpr int MOST_BYTES = 120 * 1024; ///< of a banner
    /// Returns why the picture can't be a banner, or "" if it can. Can be called from any thread.
    static std::string fault_in(std::string_view banner);

    struct Sponsor {
        std::string tournament_id, name, link;
        std::string ref = {}; ///< identifies the banner
        std::string status = {}, reason = {}; ///< "PENDING", "ACCEPTED", "REFUSED"
        bool is_accepted() const { return status == "ACCEPTED"; }
    };
    std::optional<Sponsor> of_tournament(const std::string& tournament_id) const;
    std::vector<Sponsor> pending() const;
    std::string banner_of(const std::string& tournament_id) const; ///< in base64
    /// Replaces the tournament's former sponsor. `banner` is in base64.
    void propose(const Sponsor& sponsor, const std::string& banner);
    void answer(const std::string& tournament_id, bool is_accepted, const std::string& reason);

private:
    std::vector<Sponsor> _all(const std::string& condition, const std::string& value) const;

    Database& _database;
};
