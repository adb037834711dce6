#pragma once
#include <string>
#include <string_view>
#include <vector>

/// One entry of a translation catalogue, as written in the file.
struct CatalogueBlock {
    std::string raw; ///< the entry with its comments
    std::string context, french, translation;
    bool is_plain = true; ///< has neither a context nor a plural
};

/// A module's translations into one language, in gettext's format, with the French text as the key. Existing
/// translations are never changed; entries can only be added, or removed if they were never translated.
class Catalogue {
public:
    explicit Catalogue(std::string_view text);

    const std::vector<CatalogueBlock>& blocks() const { return _blocks; }
    /// Returns the lines that the game can't read, with their numbers.
    const std::vector<std::pair<int, std::string>>& unreadable() const { return _unreadable; }

    void add(const std::string& french);
    /// Removes an entry that has no translation.
    void drop(const std::string& french);
    std::string text() const;

private:
    std::vector<CatalogueBlock> _blocks;
    std::vector<std::pair<int, std::string>> _unreadable;
};

/// Returns the text on one line and in quotes, however long it is.
std::string catalogue_text(std::string_view text);
