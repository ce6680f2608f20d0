#pragma once

#include "menu/KWYScreenManager.h"

#include <string>
#include <string_view>
#include <vector>

// What a feature has to do with the hub is in its own source:
//
//     FIRST_SCREEN(CLAN_EVENT) {              // the menu's first screen after its races; otherwise
//         ...                                 // KWYScreenManager.cpp chooses one
//         return menu.getScreen(KWYScreenManager::ClanScreen);
//     }
//     HUB_BADGE(ClanScreen) { return 3; }     // the number on buttons that lead there
//     HUB_PART(STREET, HubLeagues);           // content/templates/menu-scene/HubLeagues.xml
//     OPENS_BY_ITSELF(DAILY_REWARD) {         // when its turn comes, see KWYScreenManager::Turn
//         if (...)
//             ...->Open();
//     }
//
// The file of a part says where on the hub it is.
namespace Kwy::Hub {

using FirstScreen = Ref<AbstractScreen> (*)(KWYScreenManager& menu);
bool TakeFirstScreen(KWYScreenManager::ScreenToRedirectType from, FirstScreen choose);
FirstScreen FindFirstScreen(KWYScreenManager::ScreenToRedirectType from); // none: the usual one

using Count = int (*)();
bool AddBadge(std::string_view screen, Count count);
int CountBehind(std::string_view screen); // 0 if nothing waits, or no feature counts it

// On the street, behind the hub's own widgets; in the column of tiles on the left; or in front of
// all these.
enum class Layer { STREET, TILES, FRONT };
struct Part {
    Layer layer;
    std::string file;
};
bool AddPart(Layer layer, std::string_view file);
const std::vector<Part>& Parts();

using Opening = void (*)();
bool AddOpening(KWYScreenManager::Turn turn, Opening open);
Opening FindOpening(KWYScreenManager::Turn turn); // none: nothing opens then
// A window that the player unfolds over the hub, such as a building of his camp. The back key folds
// it, and asks whether to leave the game only when none is open.
class Unfolding {
public:
    virtual ~Unfolding() = default;
    virtual bool Fold() = 0; // false: it was folded already
};
// For scripts that tap their way through the menu: OPENS_BY_ITSELF only opens packs that wait, and
// lessons do not begin, except the one about a stage's riders, which leaves all buttons free.
inline const PerRun<bool> IS_QUIET;

#define FIRST_SCREEN(FROM)                                                                         \
    static ::Kwy::Ref<::Kwy::AbstractScreen> FirstScreenFrom##FROM(::Kwy::KWYScreenManager&);      \
    static const bool firstScreenFrom##FROM = ::Kwy::Hub::TakeFirstScreen(                         \
        ::Kwy::KWYScreenManager::ScreenToRedirectType::FROM, FirstScreenFrom##FROM);               \
    static ::Kwy::Ref<::Kwy::AbstractScreen> FirstScreenFrom##FROM(::Kwy::KWYScreenManager& menu)

#define HUB_BADGE(SCREEN)                                                                          \
    static int WaitingBehind##SCREEN();                                                            \
    static const bool badgeOf##SCREEN = ::Kwy::Hub::AddBadge(#SCREEN, WaitingBehind##SCREEN);      \
    static int WaitingBehind##SCREEN()

#define HUB_PART(LAYER, FILE)                                                                      \
    static const bool hubPart##FILE = ::Kwy::Hub::AddPart(::Kwy::Hub::Layer::LAYER, #FILE)

#define OPENS_BY_ITSELF(TURN)                                                                      \
    static void OpenAt##TURN();                                                                    \
    static const bool opensAt##TURN =                                                              \
        ::Kwy::Hub::AddOpening(::Kwy::KWYScreenManager::Turn::TURN, OpenAt##TURN);                 \
    static void OpenAt##TURN()

} // namespace Kwy::Hub
