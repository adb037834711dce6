#pragma once
#include <algorithm>
#include <string_view>
#include <vector>

/// All records of one kind in their order: `DiceCatalog::shared().find("die_indigo")`.
template <class Definition> class Catalog {
public:
    /// Returns the game's own records, which are read once.
    static const Catalog& shared()
    {
        static const Catalog catalog(Definition::load_all());
        return catalog;
    }
    explicit Catalog(std::vector<Definition> definitions) : _definitions(std::move(definitions)) { }

    const std::vector<Definition>& all() const { return _definitions; }
    /// Returns null if there is no record with that id.
    const Definition* find(std::string_view id) const
    {
        const auto found = std::ranges::find(_definitions, id, &Definition::id);
        return found == _definitions.end() ? nullptr : &*found;
    }
    template <class Category> std::vector<const Definition*> by_category(Category category) const
    {
        std::vector<const Definition*> chosen;
        for (const Definition& definition : _definitions)
            if (definition.category == category)
                chosen.push_back(&definition);
        return chosen;
    }

private:
    std::vector<Definition> _definitions;
};
