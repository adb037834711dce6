#pragma once
#include <string>

/// The pages of the public website about the terms of use and the players' data. "" if there is no website.
class LegalLinks {
public:
    static std::string privacy_policy_url() { return _page("/confidentialite/"); }
    static std::string terms_url() { return _page("/conditions/"); }
    static std::string account_deletion_url() { return _page("/suppression-compte/"); }

private:
    static std::string _page(std::string_view path);
};
