/*
 * Carries what the battle announcements share. Init lets the derived class subscribe, the helpers
 * keep these subscriptions in the members, and DeInit ends them. Kills and pursuers are filtered
 * here, so derived classes test only their own conditions.
 */
#include "client/battle/narration/BattleNarration.h"

#include "base/Describe.h"
#include "core/events/ViewSubscriptions.h"
#include "core/utils/RandomUtils.h"
#include "game/characters/CharacterHelper.h"
#include "game/data/balance/BattleBalance.h"

DESCRIBE(BattleNarration, Base<NarrationItem>)

void BattleNarration::Init(INarrationQueue& narrationQueue) {
    NarrationItem::Init(narrationQueue);
    // The base class gets the queue first, since handlers may enqueue once they are subscribed.
    SubscribeToEvents();
}

void BattleNarration::DeInit() {
    // All subscriptions end before the base class shuts down, so no handler runs after it.
    m_humans.Stop();
    m_objects.Stop();
    m_drakkars.Stop();
    m_subscriptions.Clear();
    NarrationItem::DeInit();
}

void BattleNarration::SubscribeToHumans(HumanCallback subscribe, std::function<void(CharacterHuman&)> onRemoved) {
    m_humans.Start(*BattleController()->CharacterManager, std::move(subscribe), std::move(onRemoved));
}

void BattleNarration::SubscribeToObjects(std::function<void(InteractiveObject&, ViewSubscriptions&)> subscribe) {
    m_objects.Start(*BattleController()->InteractivObjectManager, std::move(subscribe));
}
void BattleNarration::SubscribeToDrakkars(std::function<void(Drakar&, ViewSubscriptions&)> subscribe) {
    m_drakkars.Start(*BattleController()->DrakarManager, std::move(subscribe));
}

void BattleNarration::SubscribeToKills(KillHandler handler) {
    Subscribe(BattleController()->CharacterManager->EventCharacterDead,
              [handler = std::move(handler)](Character& target, const PunchInfo& punch) {
                  const auto attacker = punch.m_enemy;
                  // The attacker can be null, and then there is no one to announce.
                  if (attacker && target.AccountID() != attacker->AccountID()) handler(target, *attacker, punch);
              });
}

bool BattleNarration::HasPursuer(const Character& target, float maxRange,
                                 const std::function<bool(const Character& pursuer)>& condition) {
    return std::ranges::any_of(BattleController()->CharacterManager->Humans(), [&](const auto& other) {
        return !other->IsNPC() && !other->Dead() && !CharacterHelper::CharactersAreAlly(*other, target) &&
               other->Target() == &target && (other->Position() - target.Position()).magnitude() < maxRange &&
               condition(*other);
    });
}

float BattleNarration::StartTime() { return float(GameProgram().BattleSettings()->TimeToStartBattle) / 1000; }
// The clock also counts the time before the start: with 10 seconds until the start and 600 of
// battle, 580 are left at 30.
float BattleNarration::TimeLeft() { return GameProgram().BattleSettings()->BattleTime + StartTime() - Now(); }

const std::string& BattleNarration::PickRandom(const BXList<std::string>& names) {
    if (names.empty()) throw base::ArgumentException("There is no sound to choose from.");
    // size() is no valid index, so this relies on the upper bound being exclusive.
    return names[BX::Core::RandomUtils::GetRandomNumber(0, int32_t(names.size()))];
}
