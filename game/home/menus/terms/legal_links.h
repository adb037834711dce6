#pragma once
#include <string>

/// The pages of the public web site on what players may and what becomes of their data; empty when there is none.
class LegalLinks {
public:
    static std::string privacy_policy_url() { return _page("/confidentialite/"); }
    static std::string terms_url() { return _page("/conditions/"); }
    static std::string account_deletion_url() { return _page("/suppression-compte/"); }

private:
    static std::string _page(std::string_view path);
};
