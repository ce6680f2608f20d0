#pragma once

#include "base/Dates.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

// What is chosen when a clan is founded.
struct ClanBasicInfo {
    std::string ClanName;
    int LogoID = 0; // the badge's place in the atlas
    std::string Description;
    int RequiredTrophies = 0; // fans that a player needs to join
    std::string LocationID;   // a country, in two letters
};

struct ClanMemberInfo {
    std::string MemberID, MemberName;
    int MemberRank = 0; // from 0, those with fans first
    int TrophyCount = 0;
    std::string ClanID;
    bool IsOwner = false;
};
using ClanMembers = std::vector<ClanMemberInfo>;

// What the members collect fans for, where a backend knows such a thing.
struct ClanNextChestInfo {
    DateTime TimeLimit; // of the device's clock
    int TrophyAmount = 0;
};

struct ClanInfo {
    ClanBasicInfo Info;
    std::string ClanID;
    std::optional<ClanMembers> Members = {}; // none when the clan was read without them
    std::optional<ClanNextChestInfo> NextChestInfo = {};
};
using ClanInfoPtr = std::shared_ptr<const ClanInfo>;

// A clan among those that a search has found.
struct ClanBriefData {
    std::string ClanID;
    int LogoId = 0;
    std::string ClanName, ClanDescription;
    int MemberCount = 0;
    int TrophyCount = 0; // fans that a player needs to join
    int Number = 0;
};

// What a search asks for. All filters of a list apply together.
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
    std::string value, auxiliarValue; // the second one ends a range
    bool operator==(const ClanFilter&) const = default;
};
using ClanBriefFilter = std::vector<ClanFilter>;

struct ClanChatMessageData {
    std::string MemberID, Member, Message;
    DateTime CreationTime; // UTC
    bool IsMine = false;
    bool IsIAP = false; // tells of a purchase, and is nobody's own words
};

namespace ClanConstants {
constexpr int MAX_MEMBER_COUNT = 20;
constexpr int CLAN_CREATION_PRICE = 10000; // coins
constexpr int CLAN_LIST_COUNT_PER_SERVICE_REQUEST = 100;
constexpr int CLAN_MESSAGE_COUNT_PER_SERVICE_REQUEST = 100;
constexpr int CLAN_REQUIRED_TROPHIES_INCREMENT = 100;
constexpr int CLAN_REQUIRED_TROPHIES_MAX = 1000000;
constexpr int CHAT_MAX_MESSAGE_LENGTH = 128;
constexpr int LONGEST_DESCRIPTION = 500; // of a clan; a list lays out many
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
