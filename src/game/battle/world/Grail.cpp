#include "game/battle/world/Grail.h"

#include "base/DescribeWire.h"
#include "base/Rounding.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterHuman.h"

namespace ZR_Core::Interactive {

DESCRIBE_WIRE(GrailInfo, Base<InteractiveObjectInfo>, Position, CharacterUID, DBID, AccountID, GoldCount, SilverCount,
              CurrentState)

/// The gold is drawn at random. The difference to the maximum is made up in silver.
Grail::Grail() {
    const auto& settings = *GameProgram().BattleSettings();
    const auto& balance = Managers::BalanceManager::Instance();
    const int32_t bots = GameProgram().Session()->BotsCount;
    const float silverCoefficient = balance.GetSilverLootCoefficient(bots);
    const float goldCoefficient = balance.GetGoldLootCoefficient(bots);
    const auto scaled = [](float coefficient, int32_t count) {
        return base::Rounded(coefficient * static_cast<float>(count));
    };
    const int32_t maximum = scaled(goldCoefficient, settings.GrailMaxGoldCount);
    GoldCount = scaled(goldCoefficient, BX::Core::RandomUtils::GetRandomNumber(settings.GrailMinGoldCount,
                                                                               settings.GrailMaxGoldCount + 1));
    SilverCount = scaled(silverCoefficient, (maximum - GoldCount) * settings.GrailConvertCourseGoldToSilver);
}

base::Ptr<Grail> Grail::FindInBattle() {
    return static_cast<Grail*>(Battle().InteractivObjectManager->FindByType(InteractiveType::Grail).Get());
}

void Grail::AttachToPriest(uint32_t characterUID) {
    CharacterUID = characterUID;
    CurrentState = State::AttachedToPriest;
    EventChangeStatus.SafeInvoke(*this);
}

void Grail::Drop(Vector3f position) {
    m_position = position;
    EventChangePosition.SafeInvoke(*this);
    CurrentState = State::Dropped;
    EventChangeStatus.SafeInvoke(*this);
}

void Grail::GrailReceive(CharacterHuman& character) {
    CharacterUID = character.UID();
    DBID = character.DBID;
    AccountID = character.AccountID();
    CurrentState = State::GrailReceive;
    character.CollectGrail(*this);
    EventChangeStatus.SafeInvoke(*this);
}

bool Grail::IsPossibleToInteractBy(const Character& character) const {
    return InteractiveObject::IsPossibleToInteractBy(character) && IsDropped();
}

int32_t Grail::GetInteractTask(const CharacterHuman&, const CharacterTaskIDsHuman& id) const { return id.PickUpGrail; }

void Grail::EndProcessInteract(CharacterHuman& character, bool isSuccess) {
    if (isSuccess && IsInteracting(character)) {
        SilverCount = LootController::AddSilverLootModifier(character, SilverCount);
        GoldCount = LootController::AddGoldLootModifier(character, GoldCount);
        GrailReceive(character);
    }
    InteractiveObject::EndProcessInteract(character, isSuccess);
}

base::Ref<InteractiveObjectInfo> Grail::GetSyncData() const {
    auto info = InteractiveObject::GetSyncData();
    auto& grail = static_cast<GrailInfo&>(*info);
    grail.Position = m_position;
    grail.CharacterUID = CharacterUID;
    grail.DBID = DBID;
    grail.AccountID = AccountID;
    grail.GoldCount = GoldCount;
    grail.SilverCount = SilverCount;
    grail.CurrentState = static_cast<uint8_t>(CurrentState);
    return info;
}

void Grail::ApplySyncData(const InteractiveObjectInfo& info) {
    InteractiveObject::ApplySyncData(info);
    const auto& grail = dynamic_cast<const GrailInfo&>(info);
    CharacterUID = grail.CharacterUID;
    DBID = grail.DBID;
    AccountID = grail.AccountID;
    GoldCount = grail.GoldCount;
    SilverCount = grail.SilverCount;
    if (m_position != grail.Position) {
        m_position = grail.Position;
        EventChangePosition.SafeInvoke(*this);
    }
    const auto state = static_cast<State>(grail.CurrentState);
    if (std::exchange(CurrentState, state) != state) EventChangeStatus.SafeInvoke(*this);
}

}
