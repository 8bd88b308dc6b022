#pragma once

#include "screens/chests/VidezevudChestScreen.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shared/Timers.h"

/// Shows the remaining premium time and its bonuses.
class PremiumTimeBubbleBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void UpdateBubble() const;
    RECORD(PremiumTimeBubbleBehaviour)

private:
    engine::Handle<VillageTimerBehaviour> m_premiumTimeTimer;
    engine::Handle<engine::SceneObject> m_premiumActiveDummy, m_premiumNotActiveDummy;
    engine::Handle<engine::SceneObject> m_premiumVIPModifierDummy;          // shown if the player's title adds a bonus
    engine::Handle<ZRText> m_premiumPercentLabel, m_premiumPercentVipLabel; // without and with that bonus
    engine::Handle<ZRText> m_valorBonusLabel, m_silverBonusLabel, m_vipModifierLabel;
};

/// Opens the first chest that is ready. If there is none, shows how many points the next one still needs. If all chests
/// have been opened, shows the time until there are new ones.
class ChestsPanelOpenButton final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnOpenButtonClick() const;
    void FlyRewardsToHeader(const ZR_Core::VidezevudChest& chest) const;
    RECORD(ChestsPanelOpenButton)

private:
    void RefreshUI() const;

    engine::Handle<ZRText> m_remainingChestText;
    engine::Handle<VillageTimerBehaviour> m_updateChestsTimeLeftTimer; // replaces that text until there are new chests
    base::Ref<engine::SceneObject> m_sackPrototype;                    // flies to the header
};

/// The building for offerings, where the gods give chests and premium time.
class VidezevudPanel final : public BuildingPanel {
public:
    void OnInit() override;
    void Show() override;
    void ShowAllAnimatedObjects() override;
    void HideAllAnimatedObjects() override;

    /// Called by the template's button.
    void OnDonateButtonClick();
    RECORD(VidezevudPanel)

private:
    engine::Handle<PremiumTimeBubbleBehaviour> m_premiumTimeBubble;
    engine::Handle<VidezevudChestScreen> m_chests;
    engine::Handle<ChestsPanelOpenButton> m_openButton;
};
