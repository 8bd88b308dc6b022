#pragma once

#include "base/DateTime.h"
#include "core/collections/BXList.h"
#include "game/data/records/SharedRecord.h"
#include "game/data/records/StatefulObject.h"

#include <array>
#include <string>

// News that players read in the village. The type of a news item determines the class of its content.

namespace ZR_Core {

ENUM(NewsType, int32_t, InPlans, Philosophy, Promotion, PromotionWithButton, ReleaseNotes, Maintenance,
     MessageBoard = 1000)

struct NewsContent : SharedRecord {
    std::string Body;
    virtual void WriteTo(base::BinaryWriter& writer) const = 0;
    virtual void ReadFrom(base::BinaryReader& reader) = 0;
    RECORD(NewsContent)

    /// Creates empty content for the type. Throws Exception for an unknown type.
    static base::Ref<NewsContent> CreateNewsContent(NewsType newsType);
    /// An empty text results in empty content.
    static base::Ref<NewsContent> ReadNewsContent(NewsType newsType, std::string_view json);
};

struct NewsContentInPlan : NewsContent {
    std::string Header;
    WIRE_RECORD(NewsContentInPlan)
};

struct NewsContentPhilosophy : NewsContent {
    std::string Header;
    std::string Sign; ///< the signature under the text
    WIRE_RECORD(NewsContentPhilosophy)
};

struct NewsContentPromotion : NewsContent {
    std::string TextureLink;
    WIRE_RECORD(NewsContentPromotion)
};

struct NewsContentPromotionWithButtons : NewsContentPromotion {
    /// Move shows a building, Link opens a URL; the value says which.
    INNER_ENUM(ActionType, int32_t, Move, Link)
    ActionType Type{};
    std::string ActionValue;
    WIRE_RECORD(NewsContentPromotionWithButtons)
};

struct NewsContentMaintenance : NewsContent {
    WIRE_RECORD(NewsContentMaintenance)
};

struct NewsContentMessageBoard : NewsContent {
    std::string Header;
    WIRE_RECORD(NewsContentMessageBoard)
};

/// A news item in the player's language.
struct NewsLocalizedDesc {
    int32_t ID = 0;
    base::DateTime StartTime;
    base::DateTime EndTime;
    base::Ref<ZR_Core::NewsContent> NewsContent = ZR_Core::NewsContent::CreateNewsContent(ZR_Core::NewsType::InPlans);
    WIRE_RECORD(NewsLocalizedDesc)

    ZR_Core::NewsType NewsType() const { return m_newsType; }
    /// Changing the type creates new content.
    void SetNewsType(ZR_Core::NewsType newsType);

private:
    ZR_Core::NewsType m_newsType = ZR_Core::NewsType::InPlans;
};

// Criteria for the players who get to see a news item.

ENUM(UserSegmentParameterType, int32_t, Platform, Language, DeviceModel, DeviceMemory, GameCenterDeprecation,
     VkDeprecation)
ENUM(UserSegmentComparisonOperation, int32_t, Less, LessOrEqual, Equal, NotEqual, Greater, GreaterOrEqual)
ENUM(UserSegmentFilterOperation, int32_t, Contains, NotContains)

/// Returns "<=", "<>" and so on.
std::string_view ToAlternateString(UserSegmentComparisonOperation operation);

/// A rule about a number uses the comparison; a rule about a text, such as the language, uses the filter. The
/// parameters called "deprecation" are 1 for players with an account of that service, otherwise 0.
struct UserSegmentRule {
    UserSegmentParameterType Parameter{};
    UserSegmentComparisonOperation ComparisonOperation{};
    float ComparisonValue = 0;
    UserSegmentFilterOperation FilterOperation{};
    BXList<std::string> FilterValues;
    RECORD(UserSegmentRule)
};

/// A news item with its texts in all languages, as stored on the servers.
struct NewsDesc : StatefulObject<NewsDesc> {
    static constexpr std::array<std::string_view, 2> Languages{"english", "russian"};

    int32_t ID = 0;
    base::DateTime StartTime;
    base::DateTime EndTime;
    ZR_Core::NewsType NewsType{};
    std::string RussianJson;
    std::string EnglishJson;
    BXList<UserSegmentRule> UserSegmentRules;
    WIRE_RECORD(NewsDesc)

    bool IsGeneralNews() const { return UserSegmentRules.empty(); }
    /// True if there are differences in what players see or in who sees it.
    bool HasUpdatatesFrom(const NewsDesc& other) const;
};

}
