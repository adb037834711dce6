/*
 * Answers browsers that follow an invitation, with one HTML page whose button opens the game. The
 * address is first split into page, code and recruiter; then the code is checked, a club or
 * tournament is looked up for the title, and the texts are filled into two nested forms, the
 * content first and the page around it last. Texts are picked by the language that the browser
 * asks for. The picture and the title font that the page refers to are served here too.
 */
#include "server/welcome/welcome.h"
#include "engine/base/text.h"
#include "engine/files/assets.h"
#include "engine/net/form.h"
#include "server/clubs/clubs.h"
#include "server/configuration/configuration.h"
#include "server/tournaments/tournaments.h"

// ---------------------------------------------------------------------------------------------------------------------
// Texts

namespace {

// The values are indexes into `BothWords`, so each pair has to hold the French text first and the
// English one second.
enum PageLanguage { FRENCH, ENGLISH };
using BothWords = std::array<const char*, 2>;

/// The page for one kind of link.
struct InvitedTo {
    std::string_view page; ///< the game's own links have the same name
    BothWords title, title_with_name, text, button;
};

}

// "/join" has no title with a name, because `answer` looks up no name for it. The "{}" in the
// other titles is filled by `replaced`, not by `fmt`.
static constexpr InvitedTo PAGES[] = {
    {"/join", {"On t'attend à la table !", "There's a seat for you!"}, {"", ""},
        {"Touche le bouton : le jeu s'ouvre dans le salon de tes amis.",
            "Tap the button: the game opens in your friends' room."},
        {"Rejoindre la partie", "Join the match"}},
    {"/club", {"Un club t'attend !", "A club is waiting for you!"},
        {"Le club « {} » t'attend !", "The club “{}” is waiting for you!"},
        {"Touche le bouton : le jeu s'ouvre sur la page du club.",
            "Tap the button: the game opens on the club's page."},
        {"Voir le club", "See the club"}},
    {"/tournoi", {"Un tournoi t'attend !", "A tournament is waiting for you!"},
        {"« {} » : tu en es ?", "“{}”: are you in?"},
        {"Touche le bouton : le jeu s'ouvre sur la page du tournoi.",
            "Tap the button: the game opens on the tournament's page."},
        {"Voir le tournoi", "See the tournament"}},
};

static constexpr BothWords WHAT_IT_IS = {
    "Tamo Ludo 3D, le jeu de société pour deux à quatre, en famille ou entre amis.",
    "Tamo Ludo 3D, the board game for two to four, with family or friends."};
static constexpr BothWords OR_BY_CODE = {"Ou entre ce code dans le jeu :", "Or enter this code in the game:"};
static constexpr BothWords NO_GAME_YET = {"Pas encore le jeu ?", "No game yet?"};
static constexpr BothWords COME_BACK = {
    "Installe-le, puis reviens toucher le bouton.", "Install it, then come back and tap the button."};
static constexpr BothWords ASK_FOR_IT = {
    "Demande à la personne qui t'invite où le trouver, puis reviens toucher le bouton.",
    "Ask whoever invited you where to find it, then come back and tap the button."};
static constexpr BothWords BROKEN_TITLE = {"Ce lien est incomplet", "Part of this link is missing"};
static constexpr BothWords BROKEN_TEXT = {"Demande à la personne qui t'invite de te l'envoyer encore une fois.",
    "Ask whoever invited you to send it once more."};

// This reaches `FORM` as an argument, so its braces are plain text to `fmt`. In `FORM` itself, a
// brace that isn't a placeholder would have to be doubled.
static constexpr char STYLE[] = R"(
@font-face { font-family: Title; src: url(/welcome/title.otf); font-display: swap }
* { box-sizing: border-box }
body { margin: 0; min-height: 100vh; color: #fff; text-align: center;
  font: 600 1.06rem/1.45 Quicksand, Nunito, ui-rounded, "Segoe UI", Roboto, sans-serif;
  background: #0d1440 linear-gradient(#0f1748, #070c2a) fixed }
img { display: block; width: 100%; height: min(52vw, 48vh); min-height: 270px; object-fit: cover;
  -webkit-mask: linear-gradient(#000 88%, transparent); mask: linear-gradient(#000 88%, transparent) }
main { max-width: 34rem; margin: auto; padding: 0 1.2rem 2rem }
h1 { font: 400 clamp(1.5rem, 6.4vw, 2.3rem)/1.2 Title, cursive; margin: .4rem 0; overflow-wrap: anywhere }
p { margin: .5rem 0 } h1, p { text-wrap: balance } small { color: #b9c4f5; font-size: .95rem }
a { display: inline-block; color: #fff; text-decoration: none; border-radius: 1rem }
a:focus-visible { outline: 3px solid #fff; outline-offset: 3px }
.open { font: 400 clamp(1.1rem, 5.6vw, 1.5rem)/1 Title, cursive; color: #070c2a; padding: 1.1rem 2.2rem;
  margin: 1rem 0 .6rem; background: linear-gradient(#ffdc4a, #ffc81e); box-shadow: 0 5px 0 #d98a00, 0 12px 26px #0008 }
.open:active { transform: translateY(4px); box-shadow: 0 1px 0 #d98a00 }
.code { display: inline-block; font-size: 1.7rem; letter-spacing: .16em; padding: .1rem 1rem .1rem 1.16rem;
  border: 2px solid #ffd21f; border-radius: .8rem; user-select: all; -webkit-user-select: all }
section { background: #1c2a70; border-radius: 1.2rem; padding: .9rem 1rem 1rem; margin-top: 1.5rem }
section a { background: #34469f; padding: .7rem 1.2rem; margin: .3rem .2rem }
@media (min-width: 40rem) and (min-aspect-ratio: 5/4) {
  body { display: flex; align-items: flex-start; padding: 0 3vw }
  img { position: sticky; top: calc(50vh - min(22vw, 46vh)); width: 54%; min-height: 0; height: min(44vw, 92vh);
    -webkit-mask: radial-gradient(50% 52%, #000 84%, transparent);
    mask: radial-gradient(50% 52%, #000 84%, transparent) }
  main { margin: auto; padding: 1.5rem }
}
)";

/// Messengers show the title, the description and the picture beside the link.
static constexpr char FORM[] = R"(<!doctype html>
<html lang="{language}"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<meta http-equiv="Content-Security-Policy"
 content="default-src 'none'; img-src 'self'; font-src 'self'; style-src 'unsafe-inline'">
<meta name="referrer" content="no-referrer"><meta name="robots" content="noindex">
<meta name="theme-color" content="#0f1748">
<title>{title}</title><meta name="description" content="{description}">
<meta property="og:type" content="website"><meta property="og:site_name" content="Tamo Ludo 3D">
<meta property="og:title" content="{title}"><meta property="og:description" content="{description}">
<meta property="og:image" content="{site}/welcome/board.jpg"><meta property="og:image:width" content="1200">
<meta property="og:image:height" content="630"><meta name="twitter:card" content="summary_large_image">
<link rel="icon" href="data:,"><style>{style}</style></head>
<body><img src="/welcome/board.jpg" alt="Tamo Ludo 3D" width="1200" height="630"><main><h1>{title}</h1>
{content}</main></body></html>
)";

static constexpr char CONTENT[] = R"(<p>{0}</p>
<a class="open" href="tamoludo:/{1}/{2}{3}">{4}</a>
<p><small>{5}</small></p>
<p class="code">{2}</p>
{6}<p><small>{7}</small></p>
)";

// ---------------------------------------------------------------------------------------------------------------------

/// French, unless the browser prefers English.
static PageLanguage _language_of(const PageRequest& request)
{
    // The browser may send a list of any length; only its beginning is searched.
    constexpr std::size_t MOST_READ = 200;
    // The comma in front lets the first language be found in the same way as the later ones:
    // "fr-FR, en;q=0.8" becomes ",fr-fr,en;q=0.8".
    const std::string languages = "," + replaced(lower(request.languages.substr(0, MOST_READ)), " ", "");
    // The one that comes first wins, whatever its q value. A language that is missing gives
    // `npos`, the greatest position, so ",de,en" is English, while a list with neither compares
    // equal and stays French.
    return languages.find(",en") < languages.find(",fr") ? ENGLISH : FRENCH;
}

// `title` is plain text and gets escaped here, but `content` is inserted as it is: callers must
// pass finished HTML.
static Page _page(const PageRequest& request, const std::string& title, const std::string& content, int status = 200)
{
    const PageLanguage language = _language_of(request);
    return {status,
        fmt::format(FORM, fmt::arg("language", language == ENGLISH ? "en" : "fr"), fmt::arg("title", escaped(title)),
            fmt::arg("description", escaped(WHAT_IT_IS[language])), fmt::arg("site", escaped(request.site)),
            fmt::arg("style", STYLE), fmt::arg("content", content))};
}

/// Links to get the game. They are in `configuration.json`, which also shows them to games that are too old.
static std::string _download_links(const Json& configuration, PageLanguage language)
{
    constexpr std::pair<const char*, BothWords> PLATFORMS[] = {{"android", {"Android", "Android"}},
        {"ios", {"iPhone et iPad", "iPhone and iPad"}}, {"pc", {"Ordinateur", "Computer"}}};
    std::string links;
    for (const auto& [platform, name] : PLATFORMS) {
        const std::string address =
            text_in(dictionary_in(dictionary_in(configuration, "platforms"), platform), "download_url");
        // An empty address fails both tests, so a platform without a download adds no link.
        if (address.starts_with("https://") || address.starts_with("http://"))
            links += fmt::format("<a href=\"{}\">{}</a>\n", escaped(address), name[language]);
    }
    // Without any link, the player is told to ask the person who invited them, as "install it"
    // would lead nowhere.
    return fmt::format("<section><p>{}</p>\n{}<p><small>{}</small></p></section>\n", NO_GAME_YET[language], links,
        (links.empty() ? ASK_FOR_IT : COME_BACK)[language]);
}

static bool _is_code(std::string_view text)
{
    // I, L, O, 0 and 1 don't occur, so "ABC234" is a code and "ABC230" is not. Small letters fail
    // as well: the caller has to pass the text in capitals, as `WebInvitation` does.
    constexpr std::string_view SIGNS = "ABCDEFGHJKMNPQRSTUVWXYZ23456789";
    return text.size() == 6 && text.find_first_not_of(SIGNS) == text.npos;
}

// Returns "" if there is no such club and also if this address has asked too often. The page then
// shows its general title and works as usual.
std::string Welcome::_name_of_club(const std::string& tag, const std::string& address)
{
    // This comes before the search, so that codes that lead to nothing count towards the limit
    // too. Clubs and tournaments share the same allowance.
    const bool may_ask = _names.take(address, _back_end.clock.milliseconds());
    const auto club = may_ask ? _back_end.part<Clubs>().find_by_tag(tag) : std::nullopt;
    return club ? club->name : "";
}

std::string Welcome::_name_of_tournament(const std::string& code, const std::string& address)
{
    const bool may_ask = _names.take(address, _back_end.clock.milliseconds());
    const auto tournament = may_ask ? _back_end.part<Tournaments>().find_by_code(code) : std::nullopt;
    // A withdrawn tournament is treated like an unknown code: its name isn't told.
    return tournament && tournament->state != Tournament::WITHDRAWN ? tournament->name : "";
}

/// A file that all pages show.
static Page _file(const std::string& name, const char* type)
{
    constexpr int DAY = 24 * 3600;
    // Browsers may keep the file for a day, so a changed picture can take that long to reach
    // somebody who has seen the old one.
    return assets::exists(name) ? Page{.type = type, .file = assets::path_of(name), .seconds_kept = DAY} : Page{404};
}

namespace {

/// The parts of a link: "/club/?c=LION&r=ABC23" or "/club/LION?r=ABC23".
struct WebInvitation {
    std::string path, page; ///< "/club/LION", "/club"
    std::string code; ///< LION
    std::string recruiter; ///< ABC23: the code of the player who is rewarded for bringing somebody new

    // Accepts any text: parts that are missing stay empty, and it is `answer` that refuses them.
    explicit WebInvitation(std::string_view target)
    {
        // Without a question mark, `find` gives `npos`, which is cut down to the length, so that
        // the whole target becomes the path.
        const auto mark = std::min(target.find('?'), target.size());
        path = target.substr(0, mark);
        // The limit matters if there is no question mark: `substr` throws when it starts beyond
        // the end, but gives "" when it starts exactly there.
        auto fields = decode_form(target.substr(std::min(mark + 1, target.size())));
        const auto segments = split(path, "/"); // the first one is empty
        // "/club/LION" is split into "", "club" and "LION", which gives "/club".
        page = "/" + (segments.size() > 1 ? segments[1] : "");
        // The field `c` goes before the path. In "/club/?c=LION" the third segment is empty and
        // the field is used; in "/club/LION" it is the other way round. With neither, the code is
        // "" and the page for broken links follows. Capitals let people type codes in small
        // letters.
        code = upper(fields["c"].empty() && segments.size() > 2 ? segments[2] : fields["c"]);
        recruiter = upper(fields["r"]);
    }
    // A recruiter that fails this is left out of the button's address, and the invitation itself
    // stays valid.
    bool has_recruiter() const
    {
        return recruiter.size() == ClubRules::REF_LENGTH
            && recruiter.find_first_not_of(ClubRules::REF_ALPHABET) == recruiter.npos;
    }
};

}

Page Welcome::answer(const PageRequest& request)
{
    constexpr std::size_t LONGEST_TARGET = 1000; // reading it holds up all others
    if (request.method != "GET" || request.target.size() > LONGEST_TARGET)
        return {404};
    const WebInvitation link(request.target);
    if (link.path == "/welcome/board.jpg")
        return _file("pictures/welcome/invitation.jpg", "image/jpeg");
    if (link.path == "/welcome/title.otf")
        return _file("pictures/welcome/title.otf", "font/otf");
    // The whole first segment must be equal, so "/clubs" finds nothing.
    const auto found = std::ranges::find(PAGES, link.page, &InvitedTo::page);
    if (found == std::end(PAGES))
        return {404};

    const PageLanguage language = _language_of(request);
    const bool is_club = link.page == "/club";
    // `CONTENT` takes the code unescaped, so nothing may get past this point without having the
    // form of a tag or a code. It also spares the database a search for texts that can't exist.
    if (!(is_club ? ClubRules::is_valid_tag(link.code) : _is_code(link.code)))
        return _page(request, BROKEN_TITLE[language], fmt::format("<p>{}</p>\n", BROKEN_TEXT[language]), 400);
    const std::string name = is_club ? _name_of_club(link.code, request.address)
        : link.page == "/tournoi"    ? _name_of_tournament(link.code, request.address)
                                     : "";
    // The name is inserted as it was written by players; `_page` escapes the finished title.
    // Escaping it here too would show "&amp;amp;" for "&amp;".
    const std::string title =
        name.empty() ? found->title[language] : replaced(found->title_with_name[language], "{}", name);
    // Only clubs pass the recruiter on; on the other pages `r` is ignored.
    const std::string more = is_club && link.has_recruiter() ? "?r=" + link.recruiter : "";
    return _page(request, title,
        fmt::format(CONTENT, found->text[language], found->page, link.code, more, found->button[language],
            OR_BY_CODE[language], _download_links(_back_end.part<Configuration>().document(), language),
            WHAT_IT_IS[language]));
}
