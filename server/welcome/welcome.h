#pragma once
#include "server/base/back_end.h"
#include "server/base/pages.h"

/// The page that opens when somebody follows an invitation in a browser: "/join/?c=ABC234", "/club/LION",
/// "/tournoi/ABC234".
///
/// A page only tells what anybody with this code is told in the game: the name of a club or a tournament, and nothing
/// about a room.
class Welcome final : public Pages {
public:
    explicit Welcome(BackEnd& back_end) : _back_end(back_end) { }

    Page answer(const PageRequest& request) override;

private:
    std::string _name_of_club(const std::string& tag, const std::string& address);
    std::string _name_of_tournament(const std::string& code, const std::string& address);

    BackEnd& _back_end;
    Allowances _names{Rate{0.2, 60}}; ///< limits the names told to one IP address, so that nobody can try all codes
};
