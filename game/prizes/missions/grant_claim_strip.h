#pragma once
#include "engine/ui/containers.h"
#include <set>

/// What waits for the player beside his missions: presents, prizes. It takes no room while there is nothing.
class GrantClaimStrip : public Column {
public:
    GrantClaimStrip();

private:
    void ready() override;
    void _refresh();
    Task<> _claim(std::string grant_id);

    std::set<std::string> _claiming;
};

/// Tells why a reward could not be claimed, by the word that came.
void tell_claim_failure(const std::string& error);
