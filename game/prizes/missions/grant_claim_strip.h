#pragma once
#include "engine/ui/containers.h"
#include <set>

/// Shows the rewards that wait for the player besides missions: gifts and prizes. It takes up no space if there are
/// none.
class GrantClaimStrip : public Column {
public:
    GrantClaimStrip();

private:
    void ready() override;
    void _refresh();
    Task<> _claim(std::string grant_id);

    std::set<std::string> _claiming;
};

/// Tells the player why a reward couldn't be claimed. `error` is the code from the reply.
void tell_claim_failure(const std::string& error);
