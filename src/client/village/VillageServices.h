#pragma once

#include "app/texts/TextProvider.h"
#include "client/battle/session/IBattleVillage.h"
#include "client/village/Forward.h"
#include "core/utils/Singleton.h"
#include "services/reminders/IReminderVillage.h"
#include "ui/feedback/TutorialGraphicEffect.h"

/// Provides data for battles, texts and widgets, which have no access to the player's village. This service exists from
/// the moment when the village has been loaded until the session ends.
class VillageServices final : public base::Object,
                              public IBattleVillage,
                              public ITaskRepeats,
                              public ITutorialProgress,
                              public ZR_Client::UI::IAdErrorNotice,
                              public ZR_Client::Notifications::IReminderVillage {
public:
    explicit VillageServices(VillageSessionClient& session);

    // Battles.
    Player LocalPlayer() const override;
    int32_t SeasonNumber() const override;
    int32_t LeagueNumber() const override;
    bool IsFirstTutorialPackagePlaying() const override;
    void OnBattleFinished(const ZR_Core::Analytics::BattleResultCalculator& results) override;

    // Reminders.
    const VillageSessionBase& Village() const override;
    void SendLogEventToHost(const std::string& name, const std::string& key, const std::string& value) override;

    // Adverts.
    void ShowAdError() override;

    // Texts and widgets.
    int32_t GetTaskRepeatCount(int32_t taskID) const override;
    bool IsPackageCompletedOrInProgress(int32_t packageID, bool includeInProgress) const override;

private:
    VillageSessionClient& m_session;
    Subscriptions m_subscriptions;
    BX::Core::Registered<IBattleVillage, ITaskRepeats, ITutorialProgress, ZR_Client::UI::IAdErrorNotice,
                         ZR_Client::Notifications::IReminderVillage>
        m_registered{*this};
};
