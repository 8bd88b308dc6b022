/*
 * Selects the characters around the owner of an area effect and casts the contained effect on
 * them. Where the battle logic is local, Tick proposes the targets through
 * EventAreaTargetsSelected, and OnAreaTargetsSelected then applies the decided list. The static
 * checks answer beforehand whether anyone suitable is in range.
 */
#include "game/effects/CharacterEffectArea.h"

#include "game/battle/targeting/DistanceHelper.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/ICharacterEffectListener.h"
#include "game/effects/InBattle.h"

using namespace effects;
using ZR_Core::AreaEffectDesc;
using ZR_Core::TargetCategory;
using ZR_Core::Utils::DistanceHelper;

void CharacterEffectArea::ChangeListener(ICharacterEffectListener& listener, bool isSet) {
    CharacterEffect::ChangeListener(listener, isSet);
    SetSubscribed(EventAreaTargetsSelected,
                  Method<&ICharacterEffectListener::OnCharacterEffectAreaTargetsSelected>(&listener), isSet);
}

void CharacterEffectArea::Tick() {
    // AppliedOnce changes only in OnAreaTargetsSelected, so the proposal is repeated at each tick
    // until the decision arrives.
    if (IsLocalBattleLogic() && ActivateInstantly() && !AppliedOnce && EventAreaTargetsSelected)
        EventAreaTargetsSelected.SafeInvoke(*this, SelectTargets());
}

// Needs an owner, whose position is the centre. Uses the plain radius, whereas HasValidTarget adds
// PulsationDistanceDelta.
CharacterEffectArea::Targets CharacterEffectArea::SelectTargets() const {
    Targets targets;
    for (const auto& human : Battle().CharacterManager->Objects)
        if (human->IsAliveHuman() && CanBeTarget(AreaDesc(), *m_owner, *human, /*distanceDelta*/ 0))
            targets.Add(human.Get());
    return targets;
}

// Null entries must stay in the list: if the second of three targets is missing here, reserving
// its ID keeps the third one in step with other machines.
void CharacterEffectArea::OnAreaTargetsSelected(const Targets& targets) {
    AppliedOnce = true;
    EventAreaEffectActivated.SafeInvoke(*this);
    if (ApplyTargetEffectsInstantly())
        for (const auto& target : targets) {
            if (target)
                ProccessTarget(*target);
            else // the target doesn't exist here, but gets an effect with this ID on other machines
                Battle().CharacterEffectManager->ReserveEffectId();
        }
    // Also true for an empty list, so an area without targets counts as missed.
    if (std::ranges::none_of(targets, [](const auto& target) { return bool(target); }))
        EventAreaEffectMissed.SafeInvoke(*this);
    if (FinishOnAreaTargetsSelected()) Finish(FinishMode::Normal);
}

base::Ptr<CharacterEffect> CharacterEffectArea::ProccessTarget(CharacterHuman& target) {
    // Passes the start time of the area, not the current time, so a late decision doesn't shift
    // the start of the cast effects.
    return Cast(AreaDesc().EffectBalanceDesc, target.UID(), ActivationTime());
}

bool CharacterEffectArea::IsValidCategory(const AreaEffectDesc& desc, const Character& owner, const Character& target) {
    return HasAnyFlag(desc.TargetCategory, CharacterHelper::CharactersAreAlly(owner, target) ? TargetCategory::Allies
                                                                                             : TargetCategory::Enemies);
}

// The border belongs to the area: with a radius of 5 and a delta of 1, a target at distance 6 is
// accepted. The owner needs CanTargetSelf in addition to a matching category.
bool CharacterEffectArea::CanBeTarget(const AreaEffectDesc& desc, const Character& owner, const CharacterHuman& target,
                                      float distanceDelta) {
    return IsValidCategory(desc, owner, target) && target.IsValid() &&
           DistanceHelper::CompareDistance(owner.Position(), target.Position(), desc.Radius + distanceDelta) <= 0 &&
           (&owner != &target || EffectTypeInfo::Of(desc).Has(EffectRules::CanTargetSelf));
}

bool CharacterEffectArea::HasValidTarget(const AreaEffectDesc& desc, const Character& owner,
                                         const std::function<bool(const CharacterHuman&)>& predicate) {
    return Battle().CharacterManager->Humans().Exists([&](const auto& human) {
        return human->IsAliveHuman() && CanBeTarget(desc, owner, *human, desc.PulsationDistanceDelta) &&
               predicate(*human);
    });
}

// The description must be an AreaEffectDesc, because the cast isn't checked. The owner alone never
// makes the pulsation active, even if the effect can target them.
bool CharacterEffectArea::IsPulsationActive(const EffectBalanceDesc& effectDesc, const Character& owner) {
    const auto& desc = static_cast<const AreaEffectDesc&>(effectDesc);
    return HasValidTarget(desc, owner, [&](const CharacterHuman& human) {
        if (&human == &owner) return false;
        switch (desc.CharacterEffectType) { // some effects are useless for some targets
        case ::CharacterEffectType::Doctor: return !human.HealthController->IsFull();
        case ::CharacterEffectType::Silence01: return !CharacterHelper::CharactersAreAlly(owner, human);
        default: return true;
        }
    });
}
