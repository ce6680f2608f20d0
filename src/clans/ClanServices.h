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
namespace Kwy {

class Picture;
using PicturePtr = std::shared_ptr<const Picture>;

class IClanInfoGetter {
public:
    virtual ~IClanInfoGetter() = default;
    virtual void GetClanInfo(const std::string& clanId, Callback<void(ClanInfoPtr)> received) = 0;
    virtual void GetClanMembers(const std::string& clanId,
                                Callback<void(ClanMembers, bool)> received) = 0;
    virtual void
    CacheClanInfo(ClanInfoPtr clan) = 0; // the next question for it is answered at once
    virtual void ClearCacheClanInfo() = 0;
};

class IClanMemberInfoGetter {
public:
    virtual ~IClanMemberInfoGetter() = default;
    // None for somebody without a clan.
    virtual void GetMemberInfo(const std::string& profileId,
                               Callback<void(std::optional<ClanMemberInfo>)> received) = 0;
    virtual void GetClanID(const std::string& profileId,
                           Callback<void(std::string, bool)> received) = 0;
    virtual void ClearClanData() = 0;
};

// The player himself.
class ICurrentPlayerInfoGetter : public IClanMemberInfoGetter {
public:
    virtual void
    GetCurrentPlayerMemberInfo(Callback<void(std::optional<ClanMemberInfo>)> received) = 0;
    virtual void GetCurrentPlayerClanID(Callback<void(std::string, bool)> received) = 0;
    virtual void GetCurrentPlayerCurrency(Callback<void(int)> received) = 0;    // -1: not known
    virtual void GetCurrentPlayerTrophyCount(Callback<void(int)> received) = 0; // -1: not known
};

class ICurrentPlayerInfoGetterAndSetter : public ICurrentPlayerInfoGetter {
public:
    virtual void SetCurrentPlayerClanID(const std::string& clanId,
                                        Callback<void(bool)> done) = 0; // he joins
    virtual void CurrentPlayerLeavesClan(const std::string& clanId, Callback<void(bool)> done) = 0;
};

class IClanListService {
public:
    virtual ~IClanListService() = default;
    virtual void SetFilter(ClanBriefFilter filter) = 0;
    virtual const ClanBriefFilter& GetFilter() const = 0;
    virtual void GetData(Callback<void(std::optional<std::vector<ClanBriefData>>)> received) = 0;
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
    virtual int GetLogoCount() const = 0;
    virtual PicturePtr GetLogo(int number) const = 0; // none while it is not there
};

class IClanChatService {
public:
    virtual ~IClanChatService() = default;
    virtual void SetNewMessage(const std::string& text, Callback<void(bool)> done,
                               bool forIAPMade) = 0;
    // The oldest first.
    virtual void
    GetData(bool useCache,
            Callback<void(std::optional<std::vector<ClanChatMessageData>>)> received) = 0;
    virtual void Reset() = 0;
};

// One clan among all.
struct ClanScoreListElementData : Larkvane::UI::IGetNumber {
    std::string ClanName, ClanID;
    int LogoID = 0, TrophyCount = 0, Number = 0;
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

    static ClanContext& Current();
};

} // namespace Kwy
