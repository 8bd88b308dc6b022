/*
 * Turns a news type into the matching content object and declares how news records map to JSON,
 * wire messages and the news table. CreateNewsContent is the one place that pairs a type with a
 * class; ReadNewsContent and SetNewsType both rely on it. NewsDesc keeps its Russian and English
 * contents as JSON strings, while NewsLocalizedDesc holds a single content object whose class must
 * fit its type.
 */
#include "game/data/records/NewsRecords.h"

#include "base/DescribeWire.h"
#include "base/Errors.h"
#include "base/RecordJson.h"
#include "base/Text.h"

namespace ZR_Core {

base::Ref<NewsContent> NewsContent::CreateNewsContent(ZR_Core::NewsType newsType) {
    // InPlans and ReleaseNotes share a class, so the class of a content object does not reveal its
    // type. A number that is no enumerator, such as 999, matches no case and ends in the exception
    // below.
    switch (newsType) {
    case NewsType::InPlans:
    case NewsType::ReleaseNotes: return base::Make<NewsContentInPlan>();
    case NewsType::Philosophy: return base::Make<NewsContentPhilosophy>();
    case NewsType::Promotion: return base::Make<NewsContentPromotion>();
    case NewsType::PromotionWithButton: return base::Make<NewsContentPromotionWithButtons>();
    case NewsType::Maintenance: return base::Make<NewsContentMaintenance>();
    case NewsType::MessageBoard: return base::Make<NewsContentMessageBoard>();
    }
    throw base::Exception("Unknown news type " + base::EnumText(newsType));
}

base::Ref<NewsContent> NewsContent::ReadNewsContent(ZR_Core::NewsType newsType, std::string_view json) {
    auto content = CreateNewsContent(newsType);
    // Blank text is not parsed, so the content keeps its initial values. The object is created
    // first, which means an unknown type throws even when the text is empty.
    if (!base::Trim(json).empty()) base::Populate(content->AsRecord(), json, {});
    return content;
}

DESCRIBE(NewsContent, Body)

DESCRIBE(NewsContentInPlan, Base<NewsContent>, Header)
WIRE(NewsContentInPlan, Body, Header)

DESCRIBE(NewsContentPhilosophy, Base<NewsContent>, Header, Sign)
WIRE(NewsContentPhilosophy, Body, Header, Sign)

DESCRIBE(NewsContentPromotion, Base<NewsContent>, TextureLink)
WIRE(NewsContentPromotion, Body, TextureLink)

DESCRIBE_WIRE(NewsContentPromotionWithButtons, Base<NewsContentPromotion>, Type, ActionValue)

DESCRIBE(NewsContentMaintenance, Base<NewsContent>)
WIRE(NewsContentMaintenance, Body)

DESCRIBE(NewsContentMessageBoard, Base<NewsContent>, Header)
WIRE(NewsContentMessageBoard, Body, Header)

void NewsLocalizedDesc::SetNewsType(ZR_Core::NewsType newsType) {
    // Setting the same type again must keep the content that is already filled in.
    if (newsType == m_newsType) return;
    // Creation can throw, so it comes before the type is stored. After a failure the old type and
    // the old content still belong together.
    NewsContent = ZR_Core::NewsContent::CreateNewsContent(newsType);
    m_newsType = newsType;
}

// NewsType goes through its accessors and stands before NewsContent, because setting a different
// type afterwards would replace the loaded content with an empty object.
DESCRIBE_WIRE(NewsLocalizedDesc, ID, StartTime, EndTime, PROPERTY(NewsType), NewsContent)

std::string_view ToAlternateString(UserSegmentComparisonOperation operation) {
    switch (operation) {
    case UserSegmentComparisonOperation::Less: return "<";
    case UserSegmentComparisonOperation::LessOrEqual: return "<=";
    case UserSegmentComparisonOperation::Equal: return "=";
    case UserSegmentComparisonOperation::NotEqual: return "<>";
    case UserSegmentComparisonOperation::Greater: return ">";
    case UserSegmentComparisonOperation::GreaterOrEqual: return ">=";
    }
    throw base::NotSupportedException();
}

DESCRIBE(UserSegmentRule, Parameter, ComparisonOperation, ComparisonValue, FilterOperation, FilterValues)

bool NewsDesc::HasUpdatatesFrom(const NewsDesc& other) const {
    // The comparison works on a copy that takes over this ID, so the ID never counts as a
    // difference. Items 5 and 9 with otherwise equal fields give false.
    NewsDesc sameId = other;
    sameId.ID = ID;
    return !base::AreEqual(*this, sameId);
}

DESCRIBE(NewsDesc,
         Table("player_data.news", "DeleteAll, DeleteByKey, Insert, SelectAll, UpdateSingleByKey, MultipleInsert"),
         Column(ID, "n_id Integer key"), Column(StartTime, "n_start_time Timestamp"),
         Column(EndTime, "n_end_time Timestamp"), Column(NewsType, "n_type Integer"),
         Column(RussianJson, "n_russian_json Jsonb"), Column(EnglishJson, "n_english_json Jsonb"),
         Column(UserSegmentRules, "n_segment_rules Jsonb"))

void NewsDesc::WriteTo(base::BinaryWriter& writer) const {
    // Written by hand because UserSegmentRule has a description but no wire form: six plain fields
    // come first, then the rules as one string of compact JSON. ReadFrom must take them in the
    // same order.
    base::wire::WriteFields(writer, this, ID, StartTime, EndTime, NewsType, RussianJson, EnglishJson);
    writer.Write(base::ToJson(UserSegmentRules, base::CompactJson));
}
void NewsDesc::ReadFrom(base::BinaryReader& reader) {
    base::wire::ReadFields(reader, this, ID, StartTime, EndTime, NewsType, RussianJson, EnglishJson);
    // The rules string follows directly after the six fields, so it can be read only once they
    // have been consumed.
    UserSegmentRules = base::FromJson<BXList<UserSegmentRule>>(reader.Read<std::string>());
}

}
