#pragma once

#include "clans/ClanTypes.h"
#include "engine/Geometry.h"
#include "engine/Ref.h"
#include "ui/widgets/ListService.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

// The views of the clans use these services and need not know where the data comes from: from the
// backend in the game, from invented clans in the gallery. Callbacks run on the main thread, and at
// most once. After a failure they get false or an empty answer; if a change has failed, the service
// itself tells the player.
namespace Kwy {

class Picture;
using PicturePtr = std::shared_ptr<const Picture>;

class IClanInfoGetter {
public:
    virtual ~IClanInfoGetter() = default;
    // Also gives the members. None after a failure.
    virtual void GetClanInfo(const std::string& clanId, Callback<void(ClanInfoPtr)> received) = 0;
};

// What the player can do in clans.
class ICurrentPlayerInfoGetterAndSetter {
public:
    virtual ~ICurrentPlayerInfoGetterAndSetter() = default;
    virtual int GetCurrentPlayerTrophyCount() const = 0;
    virtual int GetCurrentPlayerCurrency() const = 0;
    virtual void SetCurrentPlayerClanID(const std::string& clanId,
                                        Callback<void(bool)> done) = 0; // joins the clan
    // If the player owns the clan, another member becomes the owner first.
    virtual void CurrentPlayerLeavesClan(Callback<void(bool)> done) = 0;
    virtual void KickPlayer(const std::string& memberId, Callback<void(bool)> done) = 0;
};

class IClanListService {
public:
    virtual ~IClanListService() = default;
    virtual void GetData(const ClanBriefFilter& filter,
                         Callback<void(std::optional<std::vector<ClanBriefData>>)> received) = 0;
};

class IClanCreateService {
public:
    virtual ~IClanCreateService() = default;
    virtual void TryToCreateAClan(const ClanBasicInfo& clan,
                                  Callback<void(std::string clanId)> done) = 0; // empty on failure
};

class IClanLogoGetter {
public:
    virtual ~IClanLogoGetter() = default;
    virtual void LoadLogos(Callback<void(bool)> done) = 0; // calls back at once if they are loaded
    virtual int GetLogoCount() const = 0;                  // 0 before they are loaded
    virtual PicturePtr GetLogo(int number) const = 0;      // none for an unknown number
};

class IClanChatService {
public:
    virtual ~IClanChatService() = default;
    virtual void SetNewMessage(const std::string& text, Callback<void(bool)> done,
                               bool forIAPMade = false) = 0;
    using Messages = std::vector<ClanChatMessageData>; // the oldest first
    virtual void GetData(bool useCache, Callback<void(std::optional<Messages>)> received) = 0;
    virtual void Reset() = 0;
};

// A clan in the ranking of all clans.
struct ClanScoreListElementData : Larkvane::UI::IGetNumber {
    std::string ClanName, ClanID;
    int LogoID = 0, TrophyCount = 0, Number = 0; // from 0
    int GetNumber() const override { return Number; }
};
using IClanVsClanLeaderboardService = Larkvane::UI::IServiceListDataProvider;

// The services that the views use.
struct ClanContext {
    std::shared_ptr<IClanInfoGetter> ClanInfoGetter;
    std::shared_ptr<ICurrentPlayerInfoGetterAndSetter> PlayerInfoGetter;
    std::shared_ptr<IClanListService> ListService;
    std::shared_ptr<IClanCreateService> CreateService;
    std::shared_ptr<IClanLogoGetter> LogoGetter;
    std::shared_ptr<IClanChatService> ChatService;
    std::shared_ptr<IClanVsClanLeaderboardService> LeaderboardService;

    static ClanContext& Current(); // the backend's, unless a test or the gallery has set others
};

// Shows a short message that disappears by itself.
void ShowClanMessage(const char* localizationId);

} // namespace Kwy
