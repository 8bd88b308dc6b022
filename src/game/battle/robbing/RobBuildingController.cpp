/*
 * Moves the houses of a battle from a list of those still to be robbed to a list of robbed ones,
 * and keeps a second, non-exclusive list of those with a robber inside. Registering subscribes to
 * the house's own enter event, entering adds the house to the robbing list, and
 * FinishRobbingBuilding takes it out and files it under the robbed ones. The events raised on the
 * way feed the collection methods, which pair a list with the events that announce additions and
 * removals. Loot is handed out to houses not yet robbed, and key data and the robber's bonuses are
 * added per house. Init must come before key data is generated, because that needs the battle
 * controller.
 */
#include "game/battle/robbing/RobBuildingController.h"

#include "core/events/Collecting.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/BuildingContents.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/CharacterEffect.h"

namespace ZR_Core::Controllers {

void RobBuildingController::Init(BattleController& battleController) {
    m_battleController = &battleController;
    m_robbingBuildings.Clear();
}

void RobBuildingController::DeInit() {
    // The battle controller pointer is cleared last, so it is still set while the handlers of the
    // deregistration events run. Robbers are not moved back to the door here.
    DeregisterAllBuildings(/*cancelRobbing*/ false);
    m_battleController = nullptr;
}

/// A house can leave its list during its own tick.
void RobBuildingController::Tick() {
    // `count` is the size before the tick. If the list has shrunk, the following house is expected
    // at the same index, so `i` stays. With three houses and the one at index 1 leaving, `count`
    // becomes 2 and index 1 is now the former third house. This relies on a tick removing no house
    // but its own.
    for (int32_t i = 0, count = m_robBuildings.Count(); i < count;) {
        // The copied Ref keeps the house alive while its own tick takes it out of the list.
        const auto building = m_robBuildings[i];
        building->Tick();
        if (m_robBuildings.Count() == count)
            i++;
        else
            count--;
    }
    // The count is read again on each pass, so a house appended while this loop or the one above
    // runs is reached too.
    for (int32_t i = 0; i < m_robbedBuildings.Count(); i++) m_robbedBuildings[i]->Tick();
}

// ---- Registering houses

void RobBuildingController::RegisterRobBuilding(IRobBuildingPoint& point) {
    const bool isEmpty = GameProgram().BattleSettings()->LootDropsDisabled;
    // With loot drops disabled, a house is created as already robbed, so there is nothing to rob
    // in it from the start.
    const auto building = base::Make<RobBuilding>(point, isEmpty ? Rob::RobbingState::Robbed : Rob::RobbingState::Idle);
    // In online battles, the client moves empty houses to m_robbedBuildings when it applies the host's ToSyncInfos.
    (isEmpty && GameProgram().IsLocalBattleLogic() ? m_robbedBuildings : m_robBuildings).Add(building);
    // The house is in its list before Init runs, and the registered event comes last. Its handlers
    // can therefore look the house up by ID and find its enter event already connected.
    building->Init(point);
    building->EventRobbingHouseEnter += Method<&RobBuildingController::OnRobbingHouseEnter>(this);
    EventRobBuildingRegistered.SafeInvoke(*building);
}

void RobBuildingController::DeRegisterRobBuilding(RobBuilding& building) {
    // The lists may hold the last reference to the house. This one keeps `building` valid between
    // its removal and the end of the method.
    const base::Ref<RobBuilding> buildingRef(&building);
    building.DeInit();
    // A registered house is in one of the two lists, so the second is searched only if the first
    // didn't contain it.
    if (!m_robBuildings.Remove(buildingRef)) m_robbedBuildings.Remove(buildingRef);
    // Nothing in this class takes houses out of this list again, so they live as long as the
    // controller does.
    m_removedBuildings.Add(buildingRef);
    // Once a robber has entered, OnRobbingHouseEnter has already unsubscribed, so this matters for
    // houses that nobody entered.
    building.EventRobbingHouseEnter -= Method<&RobBuildingController::OnRobbingHouseEnter>(this);
    EventRobBuildingDeregistered.SafeInvoke(building);
    // If the house weren't marked as robbed, a character that is about to enter it would never come out.
    building.CurrentState = Rob::RobbingState::Robbed;
}

void RobBuildingController::DeregisterAllBuildings(bool cancelRobbing) {
    // Iterates over a copy, because handlers of the event may change m_robbingBuildings. The event
    // makes robbing collectors let go of these houses before they are deregistered.
    for (const auto& building : BXList(m_robbingBuildings)) EventStartFinishingRobbingBuilding.SafeInvoke(*building);
    // Runs while the houses are still registered. AllBuildings returns a new list, so cancelling a
    // robbery may move a house between the lists without disturbing the loop.
    if (cancelRobbing) {
        // m_robbingBuildings doesn't include houses whose robber is still at the door or is coming out.
        for (const auto& building : AllBuildings())
            if (building->Character) CancelRobbing(*building);
    }
    // DeRegisterRobBuilding doesn't touch this list, so it is emptied here, before the houses
    // leave theirs. The loops below take the first house each time and end because the call
    // removes it.
    m_robbingBuildings.Clear();
    while (!m_robBuildings.empty()) DeRegisterRobBuilding(*m_robBuildings[0]);
    while (!m_robbedBuildings.empty()) DeRegisterRobBuilding(*m_robbedBuildings[0]);
}

// The caller has checked that `Character` is set. The reference is taken first, so later steps
// don't depend on the house still pointing to its robber. A robber at the door or on the way out
// skips the finishing step, but is still released from the house and teleported.
void RobBuildingController::CancelRobbing(RobBuilding& building) {
    CharacterHuman& robber = *building.Character;
    if (building.CurrentState == Rob::RobbingState::Robbing) building.OnStartFinishingRobbingBuilding(robber);
    robber.Locomotion().ModeNormal->OnRobbingHouseLeave(building);
    robber.Teleport(building.Desc->WayPointPosition(), building.Desc->WayPointRotation());
}

void RobBuildingController::OnRobbingHouseEnter(RobBuilding& building) {
    // This is the house's own event, not the controller's event of the same name raised below.
    // Unsubscribing on the first entry means that a house is added to m_robbingBuildings at most
    // once per registration.
    building.EventRobbingHouseEnter -= Method<&RobBuildingController::OnRobbingHouseEnter>(this);
    building.Character->EnteredBuilding(building);
    m_robbingBuildings.Add(&building);
    // Raised last, so handlers already find the house in RobbingBuildings() and the robber has
    // been told that it is inside.
    EventRobbingHouseEnter.SafeInvoke(building);
}

// The event is raised while the house is still in its old lists, and the Ref keeps it alive
// between leaving one and joining the other. The house must not be in m_robbedBuildings yet, since
// nothing here checks for it. When this happens during a tick, the shorter m_robBuildings is what
// Tick reacts to.
void RobBuildingController::FinishRobbingBuilding(RobBuilding& building) {
    const base::Ref<RobBuilding> buildingRef(&building);
    EventStartFinishingRobbingBuilding.SafeInvoke(building);
    m_robbingBuildings.Remove(base::Ptr<RobBuilding>(&building));
    m_robBuildings.Remove(buildingRef);
    m_robbedBuildings.Add(buildingRef);
}

BXList<base::Ref<RobBuilding>> RobBuildingController::AllBuildings() const {
    // Builds a new list, so callers may register, move or remove houses while they iterate over
    // it. Houses not yet robbed come first.
    auto everything = m_robBuildings;
    everything.AddRange(m_robbedBuildings);
    return everything;
}

// Moving a house from the unrobbed to the robbed list raises neither of these events, so these
// collectors don't notice it.
void RobBuildingController::StartCollection(const Handler<RobBuilding&>& add, const Handler<RobBuilding&>& remove) {
    StartCollecting(AllBuildings(), EventRobBuildingRegistered, EventRobBuildingDeregistered, add, remove);
}

void RobBuildingController::StopCollection(const Handler<RobBuilding&>& add, const Handler<RobBuilding&>& remove) {
    StopCollecting(AllBuildings(), EventRobBuildingRegistered, EventRobBuildingDeregistered, add, remove);
}

// The removal event is raised by both FinishRobbingBuilding and DeregisterAllBuildings, in each
// case before the house is taken out of m_robbingBuildings.
void RobBuildingController::StartRobbingCollection(const Handler<RobBuilding&>& add,
                                                   const Handler<RobBuilding&>& remove) {
    StartCollecting(m_robbingBuildings, EventRobbingHouseEnter, EventStartFinishingRobbingBuilding, add, remove);
}

void RobBuildingController::StopRobbingCollection(const Handler<RobBuilding&>& add,
                                                  const Handler<RobBuilding&>& remove) {
    StopCollecting(m_robbingBuildings, EventRobbingHouseEnter, EventStartFinishingRobbingBuilding, add, remove);
}

// ---- Queries

base::Ptr<RobBuilding> RobBuildingController::GetRobBuildingByIDTry(int32_t id) const {
    // Deregistered houses are in neither list, so they are not found even though
    // m_removedBuildings still holds them.
    for (const auto* list : {&m_robBuildings, &m_robbedBuildings})
        if (const auto* found = list->Find([&](const auto& building) { return building->Desc->ID() == id; }))
            return found->Get();
    return nullptr;
}

base::Ptr<RobBuilding> RobBuildingController::GetRobBuildingByID(int32_t id) const {
    if (const auto building = GetRobBuildingByIDTry(id)) return building;
    throw base::Exception("Can't find rob building with id = " + base::ToText(id));
}

base::Ptr<RobBuilding> RobBuildingController::GetLastRobbedBuildingByCharacter(const Character& character) const {
    // The first match is kept unless a later one still has its robber. If a character robbed A and
    // B and is now coming out of C, A is found first, B is skipped because its `Character` is
    // null, and C replaces A. With nobody coming out, the result is A, the earliest in the list.
    base::Ptr<RobBuilding> found;
    for (const auto& building : m_robbedBuildings) // `Character` is set until the robber has come out
        if (building->RobCharacterUID == character.UID() && (!found || building->Character)) found = building.Get();
    return found;
}

bool RobBuildingController::IsRobbing(const Character& character) const {
    // Turns false as soon as FinishRobbingBuilding moves the house, even if the robber is still
    // coming out.
    return std::ranges::any_of(m_robBuildings,
                               [&](const auto& building) { return building->RobCharacterUID == character.UID(); });
}

bool RobBuildingController::IsCanRobBuilding(const CharacterHuman& character, const RobBuilding& building) const {
    // Asks the scenario first, then the character, then the house. The distance to the door is not
    // part of this check; InRobBuildingDistance tests it separately.
    return GameProgram().SceneController()->ScenarioManager()->CanRobBuildings(character.TeamUID()) &&
           !character.IsContinualInteractBlocked() && !character.Locomotion().IsIntercatWithSomeThing() &&
           building.CanRobBuilding();
}

bool RobBuildingController::InRobBuildingDistance(Vector3f characterPosition, Vector3f doorPosition) {
    const float distance = GameProgram().BattleSettings()->RobBuildingDistance;
    // Comparing squares avoids a square root. With a limit of 3, an offset of (1, 2, 2) gives 9 <=
    // 9, so standing exactly at the limit still counts.
    return Vector3f::SqrMagnitude(characterPosition - doorPosition) <= distance * distance;
}

// ---- Contents of the houses

void RobBuildingController::RandomizeLootAndGameEvents(const LevelGoodsDesc& goods, float silverMultiplier,
                                                       float goldMultiplier, float materialMultiplier,
                                                       float runeMultiplier) {
    // Houses that were registered as already robbed in a local battle are in the other list and
    // get no contents here.
    Rob::BuildingContents(m_robBuildings)
        .RandomizeLootAndGameEvents(goods, silverMultiplier, goldMultiplier, materialMultiplier, runeMultiplier);
}

void RobBuildingController::GenerateDelayedObjects(RobBuilding& building, CharacterViewType robber) {
    building.RobberyType = Rob::BuildingContents::RandomizeRobberyType(building, robber);
    // The house must have been given its event by now, because it is read without a null check.
    if (!building.RobbingEvent->IsKeyPresented) return;
    Interactive::KeyRespawnData& key = building.RobbingEvent->KeyRespawnData;
    // Resets everything first, so that fields not set below have their defaults rather than
    // leftovers.
    key = {};
    key.UID = m_battleController->TargetController->ReserveTargetUID();
    key.Rotation = Quaternion::identity;
    key.ScenarioInteractivePointId = NoUID;
    key.Name = "key";
    key.InteractiveType = InteractiveType::Key;
}

namespace {

// Factors for the amounts of loot, where 1 leaves an amount as it is.
struct LootModifiers {
    float Material = 1;
    float Rune = 1;
    float Silver = 1;
    float Gold = 1;
};

/// Returns nullopt if none of the character's effects changes its loot.
std::optional<LootModifiers> CalculateExtraLootModifiers(const Character& character) {
    std::optional<LootModifiers> modifiers;
    for (const auto& effect : character.CharacterEffects) {
        const auto* loot = effect->As<ICharacterEffectLootModifier>();
        if (!loot) continue;
        // Created at the first loot effect, so a character whose loot effects are all zero still
        // gets modifiers, with every factor at 1.
        if (!modifiers) modifiers.emplace();
        // Effects add up instead of compounding: material fractions of 0.2 and 0.3 give 1.5, not
        // 1.56. The general loot fraction counts towards all four factors.
        modifiers->Material += loot->RobbingMaterialFraction() + loot->RobbingLootFraction();
        modifiers->Rune += loot->RobbingRuneFraction() + loot->RobbingLootFraction();
        // ExtraGoldPercentage only applies to bags and grails.
        modifiers->Gold += loot->RobbingGoldFraction() + loot->RobbingLootFraction();
        // ExtraSilverPercentage is in percent while the other terms are fractions, hence the
        // division.
        modifiers->Silver +=
            loot->RobbingSilverFraction() + loot->RobbingLootFraction() + loot->ExtraSilverPercentage() / 100;
    }
    return modifiers;
}

int32_t ExtraCount(float modifier, int32_t count) {
    // The cast drops the fraction: 1.25 on 10 pieces is 2.5, so 2 are added. The test for one
    // keeps rounding noise from the summed fractions from changing large amounts.
    return Mathf::IsNearOne(modifier) ? 0 : static_cast<int32_t>((modifier - 1) * static_cast<float>(count));
}

/// Increases the stacks so that in total they grow as a single stack would. Returns by how much.
template <class Stacks> int32_t IncreaseStacks(Stacks& stacks, float modifier) {
    // Three stacks of 3 with a modifier of 1.5 gain 1 each, which is 3 in total, but a single
    // stack of 9 would gain 4. The first stack gets the missing piece, which leaves 5, 4 and 4.
    int32_t total = 0;
    int32_t added = 0;
    for (auto& stack : stacks) {
        const auto extra = static_cast<int32_t>((modifier - 1) * static_cast<float>(stack.Count));
        total += stack.Count;
        added += extra;
        stack.Count += extra;
    }
    const auto wantedExtra = static_cast<int32_t>((modifier - 1) * static_cast<float>(total));
    // One pass is enough, because rounding costs less than one piece per stack. For modifiers
    // below 1 the cast rounds the losses towards zero, so the correction then takes pieces away.
    for (auto& stack : stacks) {
        if (added == wantedExtra) break;
        const int32_t step = added < wantedExtra ? 1 : -1;
        stack.Count += step;
        added += step;
    }
    return added;
}

}

void RobBuildingController::DistributeExtraRobbingLoot(const Character& character, RobBuilding& building) {
    // The cast gives null for the other kinds of event and for a house without an event, and
    // nothing is changed then.
    auto* loot = dynamic_cast<Rob::LootRobbingEvent*>(building.RobbingEvent.Get());
    const auto modifiers = loot ? CalculateExtraLootModifiers(character) : std::nullopt;
    if (!modifiers) return;
    // The bonus is taken from the amount before it is raised: 40 gold with a factor of 1.5 becomes
    // 60, of which 20 are extra. Calling this twice for one robbery would apply the bonus to the
    // raised amounts again.
    const int32_t gold = ExtraCount(modifiers->Gold, loot->GoldCount);
    loot->GoldCount += gold;
    loot->ExtraCardGoldCount += gold;
    loot->ExtraCardSilverCount = ExtraCount(modifiers->Silver, loot->SilverCount);
    loot->SilverCount += loot->ExtraCardSilverCount;
    loot->ExtraCardMaterialCount += IncreaseStacks(loot->Materials, modifiers->Material);
    loot->ExtraCardRuneCount += IncreaseStacks(loot->Runes, modifiers->Rune);
}

// ---- For players who join the battle

/// The contents of a house are kept secret until it is robbed.
BXList<RobBuildingInfo> RobBuildingController::ToSyncInfos() const {
    BXList<RobBuildingInfo> infos;
    // A house that is being robbed is still in this list, so its own state decides whether its
    // contents are included.
    for (const auto& building : m_robBuildings) infos.Add(building->ToSyncInfo(building->IsRobbing()));
    for (const auto& building : m_robbedBuildings) infos.Add(building->ToSyncInfo(/*copyEvent*/ true));
    return infos;
}

void RobBuildingController::ApplySyncInfos(const BXList<RobBuildingInfo>& infos) {
    // Each info needs a registered house. An unknown ID throws, and the infos after it are not
    // applied. The loop runs over the infos, so applying one may move its house to another list.
    for (const RobBuildingInfo& info : infos) GetRobBuildingByID(info.ID)->ApplySyncInfo(info);
}

}
