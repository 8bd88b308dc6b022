#include "client/battle/narration/BattleNarration.h"

#include "base/Describe.h"
#include "core/events/ViewSubscriptions.h"
#include "core/utils/RandomUtils.h"
#include "game/characters/CharacterHelper.h"
#include "game/data/balance/BattleBalance.h"

DESCRIBE(BattleNarration, Base<NarrationItem>)

void BattleNarration::Init(INarrationQueue& narrationQueue) {
    NarrationItem::Init(narrationQueue);
    SubscribeToEvents();
}

void BattleNarration::DeInit() {
    m_humans.Stop();
    m_objects.Stop();
    m_drakkars.Stop();
    m_subscriptions.Clear();
    NarrationItem::DeInit();
}

void BattleNarration::OnEachHuman(HumanCallback subscribe, std::function<void(CharacterHuman&)> onRemoved) {
    m_humans.Start(*BattleController()->CharacterManager, std::move(subscribe), std::move(onRemoved));
}

void BattleNarration::OnEachObject(std::function<void(InteractiveObject&, ViewSubscriptions&)> follow) {
    m_objects.Start(*BattleController()->InteractivObjectManager, std::move(follow));
}
void BattleNarration::OnEachDrakkar(std::function<void(Drakar&, ViewSubscriptions&)> follow) {
    m_drakkars.Start(*BattleController()->DrakarManager, std::move(follow));
}

void BattleNarration::OnKill(Kill kill) {
    On(BattleController()->CharacterManager->EventCharacterDead,
       [kill = std::move(kill)](Character& target, const PunchInfo& punch) {
           const auto attacker = punch.m_enemy;
           if (attacker && target.AccountID() != attacker->AccountID()) kill(target, *attacker, punch);
       });
}

bool BattleNarration::HasPursuer(const Character& target, float maxRange,
                                 const std::function<bool(const Character& pursuer)>& counts) {
    return std::ranges::any_of(BattleController()->CharacterManager->Humans(), [&](const auto& other) {
        return !other->IsNPC() && !other->Dead() && !CharacterHelper::CharactersAreAlly(*other, target) &&
               other->Target() == &target && (other->Position() - target.Position()).magnitude() < maxRange &&
               counts(*other);
    });
}

float BattleNarration::StartTime() { return float(GetMainManager().BattleSettings()->TimeToStartBattle) / 1000; }
float BattleNarration::TimeLeft() { return GetMainManager().BattleSettings()->BattleTime + StartTime() - Now(); }

const std::string& BattleNarration::PickRandom(const BXList<std::string>& names) {
    if (names.empty()) throw base::ArgumentException("There is no sound to choose from.");
    return names[BX::Core::RandomUtils::GetRandomNumber(0, int32_t(names.size()))];
}
