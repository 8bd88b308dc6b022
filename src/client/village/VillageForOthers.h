/*
 * Declares one object that implements many small interfaces, through which battles, reminders,
 * adverts, boards and context menus reach the player's village without depending on it. The object
 * is registered under these interfaces while it lives, so callers ask for an interface and not for
 * this class. It works on the session that it refers to, and its subscriptions bring in the events
 * that it passes on.
 */
#pragma once

#include "app/texts/TextProvider.h"
#include "client/battle/session/IBattleVillage.h"
#include "client/village/Forward.h"
#include "core/utils/Singleton.h"
#include "services/reminders/IVillageOfReminders.h"
#include "ui/boards/IVillageForBoards.h"
#include "ui/context/ContextButtonSettingsUtils.h"
#include "ui/feedback/TutorialGraphicEffect.h"

/// Answers battles, texts and widgets, which can't see the player's village. The session has it while it is filled.
class VillageForOthers final : public base::Object,
                               public IBattleVillage,
                               public ITaskRepeats,
                               public ITutorialProgress,
                               public ZR_Client::UI::IAdErrorNotice,
                               public ZR_Client::Notifications::IVillageOfReminders,
                               public ZR_Client::UI::IVillageForBoards,
                               public ZR_Client::UI::ContextMenu::IVillageHost,
                               public ZR_Client::UI::ContextMenu::IBattleHistory,
                               public ZR_Client::UI::ContextMenu::IAdSpeedUps {
public:
    // Uses the session's TutorialController at once, so the session must already have one.
    explicit VillageForOthers(VillageSessionClient& session);

    // Battles.
    Player LocalPlayer() const override;
    int32_t SeasonNumber() const override;
    int32_t LeagueNumber() const override;
    bool IsFirstTutorialPackagePlaying() const override;
    void OnBattleFinished(const ZR_Core::Analytics::BattleResultCalculator& results) override;

    // Reminders.
    const VillageSessionBase& Village() const override;

    // Adverts.
    void ShowAdError() override;

    // Boards.
    std::string PlayerName() const override;
    int32_t GetResourceCount(ResourceType type) const override;
    bool HasEnoughtResourceOrEquivalentPremium(ResourceType type, int32_t count) const override;
    void ConvertResource(ResourceConversionPair pair, int32_t amount, const std::string& sourceID,
                         Handler<> onAnswer) override;
    void SendPersonalOfferViewed(ZR_Core::PersonalOfferType offer) override;
    void ShowHeroOfOffer(ZR_Core::PersonalOfferType offer) override;
    void SendLogEventToHost(const std::string& name, const std::string& key, const std::string& value) override;

    // Context menus.
    BX::Network::NetworkConnection& Connection() override;
    bool IsModerator() const override;
    int32_t InterBattleSpeedUsCount() const override;
    void LogAdBegins(bool isUpgrade) override;
    void HastenUpgrade(VillageBuildingType building) override;
    void HastenForging(int32_t processId) override;

    int32_t GetTaskRepeatCount(int32_t taskID) const override;
    bool IsPackageCompletedOrInProgress(int32_t packageID, bool includeInProgress) const override;

private:
    // Doesn't own the session, so this object has to be released before the session is destroyed.
    VillageSessionClient& m_session;
    // The handlers in here capture this object, so they must not be kept anywhere that outlives
    // it.
    Subscriptions m_subscriptions;
    // None for a village without a host.
    std::optional<BX::Core::Registered<ZR_Client::UI::ContextMenu::IVillageHost>> m_registeredHost;
    // As the last member, this is set up after the others and destroyed before them, so the
    // registration ends while the other members still exist. Its initializer runs before the body
    // of the constructor, so the object is already registered when the tutorial subscriptions are
    // made. IVillageHost isn't in this list, because m_registeredHost registers it separately and
    // can stay empty.
    BX::Core::Registered<IBattleVillage, ITaskRepeats, ITutorialProgress, ZR_Client::UI::IAdErrorNotice,
                         ZR_Client::Notifications::IVillageOfReminders, ZR_Client::UI::IVillageForBoards,
                         ZR_Client::UI::ContextMenu::IBattleHistory, ZR_Client::UI::ContextMenu::IAdSpeedUps>
        m_registered{*this};
};
