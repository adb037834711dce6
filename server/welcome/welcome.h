#pragma once
#include "server/base/back_end.h"
#include "server/base/pages.h"

/// Receives whoever opens the link of an invitation in a browser: "/join/?c=ABC234", "/club/LION", "/tournoi/ABC234".
///
/// What a page tells is what anybody with that code is told in the game: the name of a club or a tournament, and of a
/// room nothing.
class Welcome final : public Pages {
public:
    explicit Welcome(BackEnd& back_end) : _back_end(back_end) { }

    Page answer(const PageRequest& request) override;

private:
    std::string _club_named(const std::string& tag, const std::string& address);
    std::string _tournament_named(const std::string& code, const std::string& address);

    BackEnd& _back_end;
    Allowances _names{Rate{0.2, 60}}; ///< told to one address: nobody tries all codes
};
