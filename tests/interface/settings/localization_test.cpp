/*
 * Checks how language codes are reduced to the two supported languages, and how French texts from
 * the server are matched against translations.
 */
#include "engine/base/translation.h"
#include "game/interface/settings/localization.h"
#include <gtest/gtest.h>

namespace {

struct Language : testing::Test {
    // The locale is shared by the whole program, so it is set back to French for the next test.
    ~Language() override { set_locale("fr"); }
};

}

TEST_F(Language, CodesAreReducedToSupportedLanguages)
{
    // An unsupported code such as "de" becomes French here, whereas an unsupported device language
    // such as "pt-BR" becomes English.
    for (const auto& [code, expected] : {std::pair("", "fr"), {"EN-gb", "en"}, {" en_US ", "en"}, {"de", "fr"}})
        EXPECT_EQ(Localization::normalize(code), expected) << code;
    EXPECT_EQ(Localization::code_for_device("pt-BR"), "en");
    EXPECT_EQ(Localization::code_for_device("fr_CA"), "fr");
    EXPECT_EQ(Localization::native_name("en"), "English");
    EXPECT_EQ(Localization::native_name("xx"), "xx");
}

TEST_F(Language, ServerTextsAreTranslatedExceptForNames)
{
    set_locale("en", R"(
msgid "%s a invité %s. %s attend."
msgstr "%s has invited %s. %s is waiting."
msgid "Le club « %s » t'attend"
msgstr "The club “%s” awaits you"
msgid "Bienvenue"
msgstr "Welcome"
msgid "%s a gagné"
msgstr "Somebody won"
)");
    const auto text = [](const char* french, std::vector<std::string> names = {}) {
        return Localization::server_text(french, names);
    };
    EXPECT_EQ(text("Bienvenue"), "Welcome");
    EXPECT_EQ(text("Zoé a invité Ali. Zoé attend.", {"Zoé", "", "Ali"}), "Zoé has invited Ali. Zoé is waiting.");
    // The inserted part itself contains "%s", which must come out unchanged and not be filled
    // again.
    EXPECT_EQ(text("Le club « 100 %s » t'attend"), "The club “100 %s” awaits you");
    EXPECT_EQ(text("Zoé a gagné", {"Zoé"}), "Zoé a gagné") << "the translation has no placeholder for the name";
    EXPECT_EQ(text("Zoé est partie « là"), "Zoé est partie « là");
    // French needs no translation, so the text comes back as it was.
    set_locale("fr_CA");
    EXPECT_EQ(text("Bienvenue"), "Bienvenue");
}
