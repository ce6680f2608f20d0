#pragma once

#include "clans/ClanTypes.h"
#include "engine/Geometry.h"
#include "engine/Ref.h"
#include "ui/widgets/ListService.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

// Through these the views of the clans ask, without knowing where the answers come from: from the
// backend in the game, from made-up clans in the gallery. An answer comes on the main thread, once.
// What goes wrong is shown by the service, so an empty answer needs no words.
namespace Kwy {

class Picture;
using PicturePtr = std::shared_ptr<const Picture>;

class IClanInfoGetter {
public:
    virtual ~IClanInfoGetter() = default;
    // With its members; none after a failure.
    virtual void GetClanInfo(const std::string& clanId, Callback<void(ClanInfoPtr)> received) = 0;
};

// What the player can do himself.
class ICurrentPlayerInfoGetterAndSetter {
public:
    virtual ~ICurrentPlayerInfoGetterAndSetter() = default;
    virtual int GetCurrentPlayerTrophyCount() const = 0;
    virtual int GetCurrentPlayerCurrency() const = 0;
    virtual void SetCurrentPlayerClanID(const std::string& clanId,
                                        Callback<void(bool)> done) = 0; // he joins
    // An owner hands his clan over first.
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
                                  Callback<void(std::string clanId)> done) = 0; // empty: failed
};

class IClanLogoGetter {
public:
    virtual ~IClanLogoGetter() = default;
    virtual void LoadLogos(Callback<void(bool)> done) = 0; // at once when they are there
    virtual int GetLogoCount() const = 0;                  // 0 while they are not there
    virtual PicturePtr GetLogo(int number) const = 0;      // none for an unknown one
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

// One clan among all.
struct ClanScoreListElementData : Larkvane::UI::IGetNumber {
    std::string ClanName, ClanID;
    int LogoID = 0, TrophyCount = 0, Number = 0; // from 0
    int GetNumber() const override { return Number; }
};
using IClanVsClanLeaderboardService = Larkvane::UI::IServiceListDataProvider;

// Who answers the views.
struct ClanContext {
    std::shared_ptr<IClanInfoGetter> ClanInfoGetter;
    std::shared_ptr<ICurrentPlayerInfoGetterAndSetter> PlayerInfoGetter;
    std::shared_ptr<IClanListService> ListService;
    std::shared_ptr<IClanCreateService> CreateService;
    std::shared_ptr<IClanLogoGetter> LogoGetter;
    std::shared_ptr<IClanChatService> ChatService;
    std::shared_ptr<IClanVsClanLeaderboardService> LeaderboardService;

    static ClanContext& Current(); // the backend's, unless somebody has put in others
};

// A sentence that goes by itself.
void ShowClanMessage(const char* localizationId);

} // namespace Kwy
