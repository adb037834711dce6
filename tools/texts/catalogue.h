#pragma once
#include <string>
#include <string_view>
#include <vector>

/// One entry of a translation catalogue, as it stands there.
struct CatalogueBlock {
    std::string raw; ///< with its comments
    std::string context, french, translation;
    bool is_plain = true; ///< neither a context nor a plural
};

/// A room's translations into one language: gettext's form, with the French text as the key. What it holds is never
/// changed, only added to.
class Catalogue {
public:
    explicit Catalogue(std::string_view text);

    const std::vector<CatalogueBlock>& blocks() const { return _blocks; }
    /// Lines that the game can't read, each with its number.
    const std::vector<std::pair<int, std::string>>& unreadable() const { return _unreadable; }

    void add(const std::string& french);
    /// Forgets an entry that nobody has translated.
    void drop(const std::string& french);
    std::string text() const;

private:
    std::vector<CatalogueBlock> _blocks;
    std::vector<std::pair<int, std::string>> _unreadable;
};

/// On one line and between quotes, however long.
std::string catalogue_text(std::string_view text);
