#pragma once

#include "base/Dates.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

// The data that a player chooses for a new clan.
struct ClanBasicInfo {
    std::string ClanName;
    int LogoID = 0; // the badge's position in the picture of all badges
    std::string Description;
    int RequiredTrophies = 0; // fans that a player needs to join
    std::string LocationID;   // a country's two letters
};

struct ClanMemberInfo {
    std::string MemberID, MemberName;
    int MemberRank = 0; // from 0; members with fans come first
    int TrophyCount = 0;
    std::string ClanID;
    bool IsOwner = false;
};
using ClanMembers = std::vector<ClanMemberInfo>;

// A goal that comes with a clan's data. So far only the gallery's invented clans have one; for real
// clans see ClanGoalHistory.
struct ClanNextChestInfo {
    DateTime TimeLimit; // by the device's clock
    int TrophyAmount = 0;
};

struct ClanInfo {
    ClanBasicInfo Info;
    std::string ClanID;
    std::optional<ClanMembers> Members = {}; // none if the clan was read without its members
    std::optional<ClanNextChestInfo> NextChestInfo = {};
};
using ClanInfoPtr = std::shared_ptr<const ClanInfo>;

// A clan in the results of a search.
struct ClanBriefData {
    std::string ClanID;
    int LogoId = 0;
    std::string ClanName, ClanDescription;
    int MemberCount = 0;
    int TrophyCount = 0; // fans that a player needs to join
    int Number = 0;
};

// The filters of a search. A clan must pass all filters of a list, but of several countries one is
// enough.
enum class FilterParameter { Location, Name, MemberCount, TrophyCount };
enum class FilterComparer {
    Equal,
    NotEqual,
    MoreThan,
    LessThan,
    MoreOrEqualThan,
    LessOrEqualThan,
    Between,
    Contains
};
struct ClanFilter {
    FilterParameter parameter = FilterParameter::Name;
    FilterComparer comparer = FilterComparer::Equal;
    std::string value, auxiliarValue; // the second value is the end of a range
    bool operator==(const ClanFilter&) const = default;
};
using ClanBriefFilter = std::vector<ClanFilter>;

struct ClanChatMessageData {
    std::string MemberID, Member, Message;
    DateTime CreationTime; // UTC
    bool IsMine = false;
    bool IsIAP = false; // reports a purchase; the member has not written it himself
};

namespace ClanConstants {
constexpr int MAX_MEMBER_COUNT = 20;
constexpr int CLAN_CREATION_PRICE = 10000; // coins
constexpr int CLAN_LIST_COUNT_PER_SERVICE_REQUEST = 100;
constexpr int CLAN_MESSAGE_COUNT_PER_SERVICE_REQUEST = 100;
constexpr int CLAN_REQUIRED_TROPHIES_INCREMENT = 100;
constexpr int CLAN_REQUIRED_TROPHIES_MAX = 1000000;
constexpr int CHAT_MAX_MESSAGE_LENGTH = 128;
constexpr int LONGEST_DESCRIPTION = 500; // characters; a list shows many descriptions
constexpr const char *CLAN_COST_CURRENCY_KEY = "C_SOFT", *TROPHY_COUNT_KEY = "LeagueLevel";
// Properties of clans, and of their messages
constexpr const char *CLAN_REQUIRED_TROPHIES_KEY = "RequiredTrophies", *LOGO_ID_KEY = "logo_id",
                     *LOCATION_ID = "CountryLocale", *CHAT_MESSAGE_NAME = "message_name",
                     *CLAN_MESSAGE_IAP_PURCHASE_PROPERTY = "iap";
constexpr const char *CLANS_SQUARE_ATLAS_NAMING_CONVENTION = "ClanLogosAtlas",
                     *ATLAS_DIMENSION_KEY = "capacity_square_root",
                     *ATLAS_ELEMENTS_KEY = "element_count";
} // namespace ClanConstants

} // namespace Kwy
