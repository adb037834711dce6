/*
 * Checks the country catalog and the pictures of its flags without starting a game. Searches are
 * tried for their order, which follows the names in the current language, and for the aliases and
 * spellings they accept. Further tests cover turning loose text and locale names into known codes,
 * where an empty string means that there is none. The flag test runs a black picture through the
 * conversion and reads single pixels.
 */
#include "engine/base/translation.h"
#include "engine/images/edit.h"
#include "game/connections/countries/flag_picture.h"
#include "game/shared/identity/country_catalog.h"
#include <gtest/gtest.h>

using Codes = std::vector<std::string>;

TEST(Countries, AreSortedByTheirNames)
{
    const Codes french = CountryCatalog::search("");
    EXPECT_EQ(french,
        split(
            "AF ZA AL DZ DE AD AO AI AQ AG SA AR AM AW AU AT AZ BS BH BD BB BE BZ BJ BM BT BY BO BA BW BR BN BG BF BI "
            "KH CM CA CV CL CN CY CO KM CG KP KR CR CI HR CU CW DK DJ DM EG AE EC ER ES EE SZ US ET FJ FI FR GA GM GE "
            "GS GH GI GR GD GL GP GU GT GG GN GW GQ GY GF HT HN HK HU BV CX IM NF AX KY CC CK FO HM FK MP MH UM PN SB "
            "TC VG VI IN ID IQ IR IE IS IL IT JM JP JE JO KZ KE KG KI KW RE LA LS LV LB LR LY LI LT LU MO MK MG MY MW "
            "MV ML MT MA MQ MU MR YT MX FM MD MC MN ME MS MZ MM NA NR NP NI NE NG NU NO NC NZ OM UG UZ PK PW PS PA PG "
            "PY NL BQ PE PH PL PF PR PT QA CF CD DO RO GB RU RW EH BL KN SM MF PM VC SH LC SV WS AS ST SN RS SC SL SG "
            "SX SK SI SO SD SS LK SE CH SR SJ SY TJ TW TZ TD CZ TF IO TH TL TG TK TO TT TN TM TR TV UA UY VU VA VE VN "
            "WF YE ZM ZW",
            " "));
    // The locale is shared by the whole program, so it is set back to French below.
    set_locale("en");
    // A query of spaces counts as empty. The second argument adds INTL, which is why this list is
    // one entry longer.
    const Codes english = CountryCatalog::search(" ", true);
    EXPECT_EQ(CountryCatalog::display_name("DE"), "Germany");
    set_locale("fr");
    EXPECT_EQ(CountryCatalog::display_name("DE"), "Allemagne");
    // Codes must already be in capitals here; `normalize` is what accepts small letters.
    EXPECT_EQ(CountryCatalog::display_name("de"), "");
    EXPECT_EQ(english.size(), french.size() + 1);
    // Åland comes right after Afghanistan, so Å is sorted like A.
    EXPECT_EQ(Codes(english.begin(), english.begin() + 3), (Codes{"INTL", "AF", "AX"}));
}

TEST(Countries, AreFoundByTheirCommonNames)
{
    struct Case {
        const char *query, *first;
    };
    for (const auto& [query, first] :
        {Case{"fr", "FR"}, {"uk", "UA GB"}, {"congo", "CG CD"}, {"Côte d’Iv", "CI"}, {"COTE D'IV", "CI"}, {"usa", "US"},
            {"reunion", "RE"}, {"germ", "DE"}, {"birmanie", "MM"}, {"monde", "INTL"}, {"intl", "INTL"}, {"xyz", ""}}) {
        const Codes found = CountryCatalog::search(query, true);
        // Only the first results are compared, in order: "uk" must give Ukraine before the United
        // Kingdom, and more may follow.
        const Codes expected = split(first, " ");
        // Needs its own check, because an empty list of expected codes would match the start of
        // any result.
        if (*first == 0)
            EXPECT_TRUE(found.empty()) << query;
        else
            EXPECT_TRUE(found.size() >= expected.size() && std::equal(expected.begin(), expected.end(), found.begin()))
                << query;
    }
    EXPECT_TRUE(CountryCatalog::search("monde").empty()) << "the globe is only found where it can be chosen";
}

TEST(Countries, AreReadFromUntrustedInput)
{
    for (const auto& [text, code] : {std::pair(" fr\n", "FR"), {"intl", "INTL"}, {"FRA", ""}, {"XK", ""}, {"", ""}})
        EXPECT_EQ(CountryCatalog::normalize(text), code);
    // A script such as Hans is skipped, but a valid code at the end isn't enough: fr_XX_FR gives
    // nothing.
    for (const auto& [locale, code] : {std::pair("fr_FR", "FR"), {"en-GB", "GB"}, {"zh_Hans_CN", "CN"}, {"es_419", ""},
             {"fr", ""}, {"fr_XX_FR", ""}, {"", ""}})
        EXPECT_EQ(CountryCatalog::country_from_locale(locale), code) << locale;
}

TEST(Countries, HaveFlagsWithRoundCornersAndALightEdge)
{
    Image black(192, 144);
    fill(black, {0, 0, 0});
    const Image flag = flag_picture(black);
    ASSERT_EQ(std::pair(flag.width, flag.height), std::pair(96, 72));
    // Returns the red value and the opacity.
    const auto pixel = [&](int x, int y) { return std::pair(int(flag.at(x, y)[0]), int(flag.at(x, y)[3])); };
    EXPECT_EQ(pixel(0, 0).second, 0);
    EXPECT_EQ(pixel(95, 71).second, 0);
    // The edge lightens black to 56 and is one pixel wide, as the next row is pure black again.
    EXPECT_EQ(pixel(48, 0), std::pair(56, 255));
    EXPECT_EQ(pixel(48, 1), std::pair(0, 255));
    // Lies on the rounded corner, so it is partly transparent.
    EXPECT_EQ(pixel(2, 2), std::pair(40, 184));
}
