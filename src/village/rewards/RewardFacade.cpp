/*
 * Carries a reward from a balance row to the player's village. The first step turns the balance
 * record and a choice record into an apply record through the type's Generate function, and the
 * second checks that record against the session and passes it to Apply. The type travels beside
 * the records throughout, because it selects the entry with these functions and the record has to
 * match it. Rewards given by ID first pass through ReplaceIfOwned, which may swap both the type
 * and the record.
 */
#include "village/rewards/RewardFacade.h"

#include "game/balance/BalanceManager.h"
#include "game/data/records/RewardContents.h"
#include "logging/AotLog.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/VillageController.h"
#include "village/rewards/RewardTypeInfo.h"
#include "village/session/SmileyControllerBase.h"
#include "village/session/VillageSessionBase.h"

using Aldermoor::Logging::AotLog;
using ZR_Core::Managers::BalanceManager;

// ---- Both steps at once

bool RewardFacade::ApplyReward(VillageSessionBase& session, int32_t rewardID, ResourceChangeReason reason,
                               const std::string& sourceID, const std::string& sourceDetails) {
    return ApplyReward(session, ReplaceIfOwned(session, *BalanceManager::Instance().Rewards[rewardID]), reason,
                       sourceID, sourceDetails);
}

bool RewardFacade::ApplyReward(VillageSessionBase& session, RewardType type, const RewardBalanceDesc& balanceDesc,
                               ResourceChangeReason reason, const std::string& sourceID,
                               const std::string& sourceDetails) {
    // Nobody is asked here, so the choice is a new record made for the type. The reason and source
    // go into it before the first step, since Generate copies them from there into the apply
    // record.
    const auto choice = CreateActivateDesc(type);
    choice->SetIfNeed(reason, sourceID, sourceDetails);
    return ApplyReward(session, type, *CreateApplyDesc(session, balanceDesc, type, *choice));
}

// Has to be called inside a catch block, as TryApplyReward does, because std::current_exception
// returns null elsewhere.
void RewardFacade::LogLostReward(ResourceChangeReason reason, const std::string& sourceID) {
    AotLog::Error(std::current_exception(), "Failed to give the player a reward for {Reason} {Source}.",
                  base::EnumText(reason), sourceID);
}

// ---- The first step: what the player gets

RewardApplyDesc RewardFacade::CreateApplyDesc(const VillageSessionBase& session, const RewardBalanceDesc& balanceDesc,
                                              const RewardActivateDesc& choice, ResourceChangeReason reason,
                                              const std::string& sourceID, const std::string& sourceDetails) {
    choice.ActivateDesc->SetIfNeed(reason, sourceID, sourceDetails);
    return {choice.Type(), CreateApplyDesc(session, balanceDesc, choice.Type(), *choice.ActivateDesc)};
}

RewardApplyDesc RewardFacade::CreateApplyDesc(const VillageSessionBase& session, const RewardBalanceDesc& balanceDesc,
                                              const RewardActivateDesc& choice, Analytics::AddCharacterReason reason,
                                              std::optional<Analytics::Currency> currency, std::optional<float> cost) {
    // The cast gives null for other rewards, which leaves them untouched. For a hero, the values
    // are written into the caller's own record: const covers the reference to it, not the record.
    if (auto* character = dynamic_cast<CharacterRewardActivateDesc*>(choice.ActivateDesc.Get())) {
        character->Reason = reason;
        character->Currency = currency;
        character->Cost = cost;
    }
    return {choice.Type(), CreateApplyDesc(session, balanceDesc, choice.Type(), *choice.ActivateDesc)};
}

base::Ref<RewardBaseApplyDesc> RewardFacade::CreateApplyDesc(const VillageSessionBase& session,
                                                             const RewardBalanceDesc& balanceDesc, RewardType type,
                                                             const RewardBaseActivateDesc& choice) {
    return RewardTypeInfoOf(type).Generate(session, balanceDesc, choice);
}

// ---- The second step: the player gets it

bool RewardFacade::ApplyReward(VillageSessionBase& session, RewardType type, const RewardBaseApplyDesc& applyDesc) {
    // The check uses the session as it is now, so valor settled earlier for a hero who has since
    // left gives false, and Apply doesn't run. A Choice has no check of its own: its Apply comes
    // back here with the chosen reward, which is then checked.
    return IsCanApply(session, type, applyDesc) && RewardTypeInfoOf(type).Apply(session, applyDesc);
}

// ---- Whether the player can have it

bool RewardFacade::IsCanApply(const VillageSessionBase& session, RewardType type,
                              const RewardBalanceDesc& balanceDesc) {
    if (type == RewardType::Choice) // the player hasn't chosen yet
        return dynamic_cast<const ChoiceRewardDesc&>(balanceDesc).ChoiceRewards.Exists([&](const RewardDesc& reward) {
            // One option that the player can have is enough.
            return IsCanApply(session, reward);
        });
    // Without the hero who gets the valor, CreateApplyDesc would throw.
    const auto* const valor = dynamic_cast<const ValorRewardDesc*>(&balanceDesc);
    if (valor && !FindRewardHero(*valor, session.VillageController->Arsenal())) return false;
    // This record serves the check and is then dropped. A later ApplyReward settles the reward
    // anew.
    return IsCanApply(session, type, *CreateApplyDesc(session, balanceDesc, type, *CreateActivateDesc(type)));
}

std::string RewardFacade::GetApplyError(const VillageSessionBase& session, RewardType type,
                                        const RewardBaseApplyDesc& applyDesc) {
    const auto check = RewardTypeInfoOf(type).GetError;
    return check ? check(session, applyDesc) : "";
}

// ---- Rewards that the player already has

static bool IsOwned(const VillageSessionBase& session, const RewardDesc& reward) {
    // The class of the balance record decides, not the type. For rewards other than emotes and
    // rings both casts give null, and the result is false.
    if (const auto* emote = dynamic_cast<const SmileyRewardDesc*>(reward.BalanceDesc.Get()))
        return session.SmileyController->AllPlayerSmileys.Contains(emote->SmileyType);
    const auto* ring = dynamic_cast<const RingRewardDesc*>(reward.BalanceDesc.Get());
    return ring && session.VillageController->Knorr().IsRingOwned({.RingType = ring->RingType});
}

RewardDesc RewardFacade::ReplaceIfOwned(const VillageSessionBase& session, const RewardDesc& reward) {
    // The count is also the switch: with 0 or less, owned rewards are returned unchanged.
    const ResourceDesc& equivalent = BalanceManager::Instance().BattlePass->OwnedRewardEquivalent;
    if (equivalent.Count <= 0 || !IsOwned(session, reward)) return reward;
    // The type and the record are replaced together, or Generate would fail to cast the record.
    // With an equivalent of 500 silver, an owned ring becomes a ChangeResourceCount reward of 500
    // silver.
    const auto money = base::Make<ChangeResourceCountRewardDesc>();
    money->ResourceType = equivalent.Type;
    money->ResourceCount = equivalent.Count;
    return {RewardType::ChangeResourceCount, money};
}
