/*
 * Stores and sends granted bonuses, whose reward class depends on their type. SetType keeps the
 * type and the reward object in step, and reading relies on it to create the right object before
 * the reward's JSON arrives. The log record keeps that JSON unparsed instead.
 */
#include "game/data/records/BonusRecords.h"

#include "base/DescribeWire.h"
#include "game/data/kinds/RewardTypes.h"

namespace ZR_Core {

void BonusTransmitterDesc::SetType(RewardType type) {
    // The same type keeps the existing reward and its contents; a null reward is always replaced.
    if (BalanceDesc && type == m_type) return;
    // Created before m_type changes, so an exception here leaves the old pair matching.
    BalanceDesc = CreateRewardBalanceDesc(type);
    m_type = type;
}

DESCRIBE(BonusTransmitterDesc,
         Table("player_data.received_bonuses", "DeleteAll, DeleteByKey, Insert, SelectAll, UpdateSingleByKey"),
         Column(ID, "b_id Integer key"), Column(PROPERTY(Type), "b_type Text"),
         Column(BalanceDesc, "b_balance_desc Jsonb"), Column(DateCreate, "b_date Date"),
         Column(DateBegin, "b_date_begin Date"), Column(DateEnd, "b_date_end Date"), Column(Reason, "b_reason Text"),
         Column(Comment, "b_comment Text"), Column(Count, "b_count Integer"),
         Column(InternalAccountID, "b_recipient_account_id Integer"),
         Column(DateBeginAccountCreate, "b_date_begin_account_create Timestamp"),
         Column(DateEndAccountCreate, "b_date_end_account_create Timestamp"))

// The type determines the class of the reward that follows.
void BonusTransmitterDesc::WriteTo(base::BinaryWriter& writer) const {
    // BalanceDesc must not be null here. A bonus without a single account is sent with account ID
    // 0, which SetAccountID turns back into an empty value.
    base::wire::WriteFields(writer, this, ID, AccountID(), Type(), base::wire::AsJson(*BalanceDesc), DateCreate,
                            DateBegin, DateEnd, Reason, Count, Comment, DateBeginAccountCreate, DateEndAccountCreate);
}
void BonusTransmitterDesc::ReadFrom(base::BinaryReader& reader) {
    reader.Read(ID);
    SetAccountID(reader.Read<int32_t>());
    // Must come before the JSON is read, because it selects the object that the JSON fills.
    SetType(static_cast<RewardType>(reader.Read<int32_t>()));
    base::wire::ReadFields(reader, this, base::wire::AsJson(*BalanceDesc), DateCreate, DateBegin, DateEnd, Reason,
                           Count, Comment, DateBeginAccountCreate, DateEndAccountCreate);
}

DESCRIBE(UsedBonusDesc, Table("player_data.used_bonuses", "MultipleInsert"), Column(ID, "b_id Integer key serial"),
         Column(BonusID, "b_received_bonuse_id Integer"), Column(AccountID, "b_recipient_account_id Integer"),
         Column(BalanceDesc, "b_balance_desc Jsonb"), Column(Date, "b_date Date"), Column(Reason, "b_reason Text"),
         Column(Comment, "b_comment Text"), Column(Type, "b_type Text"), Column(Count, "b_count Integer"))

DESCRIBE_WIRE(BonusDesc, Value, Primary)

}
