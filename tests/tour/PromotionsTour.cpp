#include "QuietHub.h"
#include "crosspromo/CrossPromo.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Phone.h"

#include <SDL_image.h>

#include <fmt/format.h>

#include <memory>

// Two invented games, advertised on the hub: the game is shipped without promotions.

using namespace Kwy;
using namespace Kwy::CrossPromo;

namespace {

constexpr const char* LANTERN_BAY = R"svg(
<linearGradient id="sky" gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="0" y2="768">
  <stop offset="0" stop-color="#14213D"/><stop offset="1" stop-color="#7A4E8A"/></linearGradient>
<linearGradient id="sea" gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="0" y2="768">
  <stop offset="0" stop-color="#2C5F7C"/><stop offset="1" stop-color="#0C2233"/></linearGradient>
<rect width="1024" height="768" fill="url(#sky)"/>
<path d="M60 70h5v5h-5zM190 180h4v4h-4zM330 60h5v5h-5zM470 150h4v4h-4zM610 50h5v5h-5zM920 250h5v5h-5z
  M120 290h4v4h-4zM560 260h4v4h-4zM400 240h5v5h-5z" fill="#FFF3D0"/>
<circle cx="200" cy="330" r="62" fill="#FFE9B0"/>
<path d="M812 352L0 250V400Z" fill="#FFE9A0" fill-opacity=".35"/>
<path d="M560 470Q700 380 830 400T1024 360V520H560Z" fill="#1B1B33"/>
<path d="M780 420L792 360H832L844 420Z" fill="#E8E1D4"/><path d="M784 400h56l4 20h-64z" fill="#C8443A"/>
<rect x="794" y="338" width="36" height="24" fill="#FFE27A"/><path d="M788 338L812 316L836 338Z" fill="#C8443A"/>
<rect y="470" width="1024" height="298" fill="url(#sea)"/>
<path d="M150 484h100v6H150zM170 506h60v6H170zM130 530h130v6H130z" fill="#FFE9B0" fill-opacity=".5"/>
<g><path d="M270 590H490L450 648H310Z" fill="#8C3F2B"/><path d="M372 400V585H270Z" fill="#F6EAD2"/>
<path d="M386 430V585H470Z" fill="#E7B65A"/><rect x="374" y="390" width="8" height="200" fill="#3A2418"/>
<circle cx="470" cy="574" r="34" fill="#FFD75E" fill-opacity=".35"/><circle cx="470" cy="574" r="14" fill="#FFE9A0"/></g>
<g><path d="M660 560H760L742 588H680Z" fill="#3F6B4F"/><path d="M706 470V556H660Z" fill="#F6EAD2"/>
<circle cx="752" cy="550" r="18" fill="#FFD75E" fill-opacity=".4"/><circle cx="752" cy="550" r="8" fill="#FFE9A0"/></g>
<path d="M0 690Q130 660 256 690T512 690T768 690T1024 690V768H0Z" fill="#071723"/>)svg";

constexpr const char* KITE_HILL = R"svg(
<linearGradient id="sky" gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="0" y2="768">
  <stop offset="0" stop-color="#3E9BD1"/><stop offset="1" stop-color="#D8F0F5"/></linearGradient>
<rect width="1024" height="768" fill="url(#sky)"/>
<g fill="#FFFFFF" fill-opacity=".85"><circle cx="160" cy="330" r="44"/><circle cx="215" cy="310" r="58"/>
<circle cx="275" cy="332" r="42"/><circle cx="800" cy="420" r="34"/><circle cx="846" cy="404" r="46"/>
<circle cx="894" cy="422" r="32"/></g>
<path d="M0 560Q200 430 460 540T1024 480V768H0Z" fill="#7FB56B"/>
<path d="M0 650Q330 500 640 620T1024 590V768H0Z" fill="#4F8F4B"/>
<g fill="none" stroke="#2E3A46" stroke-width="3"><path d="M452 372Q430 500 512 584"/>
<path d="M742 300Q700 480 540 590"/></g>
<path d="M450 220L530 300L452 372L372 300Z" fill="#E2503D"/><path d="M450 220L530 300H372Z" fill="#F6A23C"/>
<path d="M740 190L800 250L742 306L682 250Z" fill="#6A4FB3"/><path d="M740 190V306L682 250Z" fill="#9C7FE0"/>
<path d="M452 372l-22 26 26 10zM436 420l-22 26 26 10zM742 306l-20 24 24 9zM726 350l-20 24 24 9z" fill="#F6D13C"/>
<circle cx="526" cy="570" r="17" fill="#F2C9A0"/><path d="M508 566a18 18 0 0 1 36 0z" fill="#5A3420"/>
<path d="M510 588h32l8 52h-48z" fill="#D94F70"/><path d="M508 638h12v34h-12zM532 638h12v34h-12z" fill="#34435E"/>
<path d="M880 600h14v-60h-14z" fill="#6B4A2F"/><circle cx="887" cy="520" r="46" fill="#3C7A3F"/>)svg";

constexpr const char* LANTERN = R"svg(<circle cx="100" cy="100" r="96" fill="#4A3A6E"/>
<path d="M14 142a96 96 0 0 0 172 0z" fill="#2C5F7C"/><path d="M48 132H152L134 162H66Z" fill="#C8443A"/>
<path d="M96 36V126H48Z" fill="#F6EAD2"/><path d="M104 52V126H142Z" fill="#E7B65A"/>
<circle cx="146" cy="124" r="16" fill="#FFE9A0"/>)svg";

constexpr const char* KITE = R"svg(<circle cx="100" cy="100" r="96" fill="#3E9BD1"/>
<path d="M14 142a96 96 0 0 0 172 0z" fill="#4F8F4B"/>
<path d="M100 132Q92 160 108 184" fill="none" stroke="#2E3A46" stroke-width="4"/>
<path d="M100 26L150 78L100 134L50 78Z" fill="#E2503D"/><path d="M100 26L150 78H50Z" fill="#F6A23C"/>)svg";

// Puts them into the phone's cache, like all that was downloaded.
void Keep(const std::string& name, const std::string& drawing, Vector2 size, int width,
          int height) {
    const std::string svg =
        fmt::format(R"(<svg xmlns="http://www.w3.org/2000/svg" width="{}" height="{}" )"
                    R"(viewBox="0 0 {} {}">{}</svg>)",
                    width, height, size.x, size.y, drawing);
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> picture(
        IMG_LoadSVG_RW(SDL_RWFromConstMem(svg.data(), int(svg.size()))), &SDL_FreeSurface);
    std::string png(std::size_t(width) * std::size_t(height) * 5, '\0');
    SDL_RWops* const writer = SDL_RWFromMem(png.data(), int(png.size()));
    IMG_SavePNG_RW(picture.get(), writer, 0);
    png.resize(std::size_t(SDL_RWtell(writer)));
    SDL_RWclose(writer);
    Phone::Current().cache->Write(name, png);
}

Promotion MadeUp(int id, const char* drawing, const char* bubble, Color ink, const char* english) {
    Promotion game;
    game.Id = id;
    game.IsActive = true;
    game.StartDate = DateTime::From({.year = 2020});
    game.EndDate = DateTime::From({.year = 2090});
    game.AndroidStoreId = "none";
    game.BubbleImageLink = "drawn";
    game.TextColor = ink;
    game.TextAnchors = {0.12f, 0.8f, 0.88f, 0.96f};
    game.LocalizedTexts = {{"English", english}};
    Keep(game.GetImageFileName(), drawing, {1024, 768}, 2048, 1536);
    Keep(game.GetBubbleImageFileName(), bubble, {200, 200}, 400, 400);
    return game;
}

} // namespace

TOUR_STEP("promotion", 246) {
    co_await QuietHub(tour);
    PromotionTriggers& triggers = PromotionTriggers::Instance();
    triggers.GameplayFinished(); // when the menu closes, it reports that a race begins
    triggers.StaticDataReady(
        {MadeUp(9001, LANTERN_BAY, LANTERN, {1, 1, 1, 1}, "Lantern Bay: bring all boats home"),
         MadeUp(9002, KITE_HILL, KITE, {0.1f, 0.15f, 0.25f, 1},
                "Kite Hill: the wind is your friend")});
    triggers.DebugForceShow();
    co_await tour.Frames(60);
}

TOUR_STEP("promotion-bubble", 246) {
    Need(App::Current().Find<PromotionPopup>()).Close();
    co_await tour.Frames(60);
}

// The other promotion's turn. The steps after this one see none.
TOUR_STEP("promotion-other", 246) {
    PromotionTriggers& triggers = PromotionTriggers::Instance();
    triggers.DebugForceShow();
    triggers.removeBubble();
    triggers.StaticDataReady({});
    co_await tour.Frames(60);
}
