#pragma once
#include "engine/scene/node.h"
#include "game/community/lobby/link_targets.h"
#include "game/community/social_hub/club_entry.h"

/// Leads to clubs from other places: from links, and from the social tab to the player's own club.
class ClubWays : public Node, public ClubLinks, public ClubEntry {
public:
    std::string code_in(const std::string& url) const override;
    bool looks_like_link(const std::string& url) const override;
    void open_link(const std::string& url) override;

    std::unique_ptr<Control> make_row() override;

private:
    void ready() override;
};
