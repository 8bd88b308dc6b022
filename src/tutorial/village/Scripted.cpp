/*
 * Runs three steps of the tutorial whose outcome is fixed in advance. The dice step intercepts
 * outgoing commands while it is shown, applies its own values when a throw comes by, forwards the
 * command and then hides. The production step runs once: it finishes a process locally and then
 * tells the host which one. The reward step waits for its target on the result screen, adds rows
 * there and hides.
 */
#include "base/Describe.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/hud/result/ResultTeamContainer.h"
#include "client/village/HostInterceptor.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "core/diagnostics/Assert.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/ProductionCommands.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/ITutorialManager.h"
#include "ui/locks/InputLocker.h"
#include "ui/locks/TutorialTargets.h"
#include "village/buildings/Smithy.h"
#include "village/heroes/Arsenal.h"

/// Lets the player throw dice with predefined results. The host uses the same results, from
/// content/server/lesson_dice.json.
class ThrowDicesTutorialAction final : public TutorialAction {
    void OnShown() override {
        // The lookup comes first because SetUnlocked does nothing without a target.
        m_target = TutorialKeyTracker::Find<TutorialClickTarget>(m_buttonUniqueKey);
        SetUnlocked(true);
        m_hostInterceptor.emplace(Method<&ThrowDicesTutorialAction::OnCmdDescSended>(this));
    }
    void Release() override {
        m_hostInterceptor.reset();
        // Must run before m_target is cleared, or the button would keep its unlocked state.
        SetUnlocked(false);
        m_target = nullptr;
    }
    void SetUnlocked(bool isUnlocked) const {
        if (m_target && m_target->Control())
            Tutorial()->InputLocker().SetColliderStateExternal(*m_target->Control(), isUnlocked);
    }

    /// Passes all commands on to the host.
    void OnCmdDescSended(const base::Ref<BX::Network::CmdDesc>& command) {
        // The cast gives null for any other kind of command. Such a command is just forwarded, and
        // the step stays open until a throw arrives.
        const auto* const request = dynamic_cast<const ZR_MultiplayerCore::CmdThrowDiceDesc*>(command.Get());
        if (request) Throw(request->CharacterDBID, request->Mode);
        PlayerSession().SendToHost(command);
        if (request) StartHide();
    }
    // A first throw ignores the mode and sets all four dice. A rethrow first sets the dice chosen
    // by the mode to 0, then gives all four their values. With ThrowMode::Damage, for example,
    // only the damage die passes through 0 on its way to m_damageValue.
    void Throw(int32_t dbid, ThrowMode mode) const {
        // Ties a mode to its setter and value, so that both loops below can treat the four dice
        // alike.
        struct Die {
            ThrowMode Mode;
            void (Arsenal::*Set)(int32_t dbid, int32_t value);
            int32_t Value;
        };
        const Die dice[] = {{ThrowMode::Health, &Arsenal::SetHealthDiceValue, m_healthValue},
                            {ThrowMode::Damage, &Arsenal::SetDamageDiceValue, m_damageValue},
                            {ThrowMode::Ability1, &Arsenal::SetAbility1DiceValue, m_ability1Value},
                            {ThrowMode::Ability2, &Arsenal::SetAbility2DiceValue, m_ability2Value}};
        Arsenal& arsenal = Village().Arsenal();
        const base::Ref<ZR_Core::CharacterDesc> hero = arsenal.Characters()[dbid];
        // Read once before anything changes, so that all the steps below agree on which kind of
        // throw this is.
        const bool isRethrow = hero->IsDicesThrown();
        if (!isRethrow) PlayerSession().ResetPreviousDiceValues(dbid); // the host does the same
        --hero->CurThrowDicesAttemptsCount;
        // The mode selects dice only in a rethrow, so only then must it be a known one.
        if (isRethrow && base::EnumName(mode).empty())
            BX::Core::Assert::Throw("Unknown ThrowNode " + base::EnumText(mode)); // an old misspelling
        // Resets the dice first, so that screens are informed even if a die shows the same number as before.
        for (const Die& die : dice)
            if (isRethrow && (mode == die.Mode || mode == ThrowMode::All)) (arsenal.*die.Set)(dbid, 0);
        for (const Die& die : dice) (arsenal.*die.Set)(dbid, die.Value);
    }
    RECORD(ThrowDicesTutorialAction)

private:
    std::string m_buttonUniqueKey;
    int32_t m_healthValue = 0, m_damageValue = 0, m_ability1Value = 0, m_ability2Value = 0;
    engine::Handle<TutorialClickTarget> m_target;
    // Holds a value only between OnShown and Release, which limits the interception to that time.
    std::optional<HostInterceptor> m_hostInterceptor;
};
DESCRIBE(ThrowDicesTutorialAction, Base<TutorialAction>, m_buttonUniqueKey, m_healthValue, m_damageValue,
         m_ability1Value, m_ability2Value)

/// Finishes the process that is cheapest to finish, for free.
class ForceFinishProductionProcessTutorialAction final : public InstantStep {
    void Do() override {
        const Smithy& smithy = Village().Smithy();
        if (m_buildingType != VillageBuildingType::Smithy) return;
        int32_t lowest = std::numeric_limits<int32_t>::max(), cheapest = -1;
        // The strict comparison keeps the first of several equally cheap processes: costs of 30,
        // 10 and 10, visited in that order, select the second. Without processes, cheapest stays
        // -1 and nothing is sent.
        for (const auto& [index, process] : smithy.Processes())
            if (process->FinishCost() < lowest) {
                lowest = process->FinishCost();
                cheapest = index;
            }
        if (cheapest < 0) return;
        // The Ref keeps the process alive during the call, even if finishing takes it out of the
        // list.
        base::Ref(smithy.Processes()[cheapest])->FinishInstantly(/*changeMoney*/ false);
        auto message = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdFinishProductionProcessInstantlyTutorialDesc>();
        message->BuildingType = m_buildingType;
        message->ProcessIndex = cheapest;
        MultiPlayerManager::Instance().SendToHost(std::move(message));
    }
    RECORD(ForceFinishProductionProcessTutorialAction)

private:
    VillageBuildingType m_buildingType{};
};
DESCRIBE(ForceFinishProductionProcessTutorialAction, Base<InstantStep>, m_buildingType)

/// Adds the rewards for the current tutorial screen to those that the battle's results show.
class AddFakeRewardTutorialAction final : public TutorialAction {
    void OnShowing() override {
        // The IDs are read when the callback runs, so the rewards belong to the screen that is
        // current at that moment.
        m_shownKeys.Track<TutorialSceneObjectTarget>(m_targetKey, [this](const auto& target) {
            const auto rows = target->SceneObject()->template Get<ResultTeamContainer>();
            const auto package = Balance().TutorialPackageDescs[Tutorial()->CurrentPackageID()];
            for (const auto& reward : package->TutorialScreenDict[Tutorial()->CurrentScreenID()].Rewards)
                rows->AddFakeReward(reward);
            StartHide();
        });
    }
    RECORD(AddFakeRewardTutorialAction)

private:
    std::string m_targetKey;
};
DESCRIBE(AddFakeRewardTutorialAction, Base<TutorialAction>, m_targetKey)
