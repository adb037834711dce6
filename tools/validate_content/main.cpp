/*
 * Runs the registered content checks and reports what they found. Checks register themselves
 * during static initialization, so the list is filled before main walks it and hands each check
 * the same Findings. Doubts are printed before faults, and only faults turn the exit code to 1.
 */
#include "engine/base/log.h"
#include "tools/validate_content/findings.h"
#include <filesystem>
#include <span>

static constexpr const char* HELP =
    R"(Checks everything that players can own and earn: the records, and the models that are built from them.

    ./tool.sh validate_content    prints each fault as a sentence, and exits with 1 if there are any

Remarks, marked [ATTENTION], may be intended. ./test.sh runs the same checks; the build only checks the records.
)";

static std::vector<void (*)(Findings&)>& _checks()
{
    // Built on first use, so a check that registers from another file can't reach the list before
    // it exists.
    static std::vector<void (*)(Findings&)> all;
    return all;
}

ContentCheck::ContentCheck(void (*run)(Findings&))
{
    _checks().push_back(run);
}

int main(int count, char** arguments)
{
    // Prints the help either way, then yields 0 for --help and 1 for another argument.
    if (count > 1)
        return fmt::print("{}", HELP), arguments[1] != std::string_view("--help");
    if (!std::filesystem::is_directory("game"))
        return fmt::print(stderr, "Aucun jeu ici : lance ./tool.sh validate_content.\n"), 1;
    fmt::print("=== Vérification du contenu (boutique / émotes / Pass / identité / missions) ===\n\n");
    Findings findings;
    {
        // Lines logged during the checks count as faults, whatever their level. The block ends the
        // capture before the report is printed.
        const LogCapture capture([&](LogLevel, const std::string& line) { findings.faults.push_back(line); });
        for (const auto check : _checks())
            check(findings);
    }
    for (const std::string& doubt : findings.doubts)
        fmt::print("  [ATTENTION] {}\n", doubt);
    for (const std::string& fault : findings.faults)
        fmt::print("  [ERREUR]    {}\n", fault);
    if (findings.doubts.empty() && findings.faults.empty())
        fmt::print("  Rien à signaler.\n");
    fmt::print("\n=== {} erreur(s), {} attention(s) ===\n", findings.faults.size(), findings.doubts.size());
    return findings.faults.empty() ? 0 : 1;
}
