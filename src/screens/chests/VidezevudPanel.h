#pragma once

#include "screens/chests/VidezevudChestScreen.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shared/Timers.h"

/// How long the player has premium time, and what it gives him.
class PremiumTimeBubbleBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void UpdateBubble() const;
    RECORD(PremiumTimeBubbleBehaviour)

private:
    engine::Handle<VillageTimerBehaviour> m_premiumTimeTimer;
    engine::Handle<engine::SceneObject> m_premiumActiveDummy, m_premiumNotActiveDummy;
    engine::Handle<engine::SceneObject> m_premiumVIPModifierDummy;          // only with a title, which gives more
    engine::Handle<ZRText> m_premiumPercentLabel, m_premiumPercentVipLabel; // without a title, and with one
    engine::Handle<ZRText> m_valorBonusLabel, m_silverBonusLabel, m_vipModifierLabel;
};

/// Opens the first chest that is ready, or tells when there will be one.
class ChestsPanelOpenButton final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnOpenButtonClick() const;
    void ShowGain(const ZR_Core::VidezevudChest& chest) const;
    RECORD(ChestsPanelOpenButton)

private:
    void RefreshUI() const;

    engine::Handle<ZRText> m_remainingChestText;
    engine::Handle<VillageTimerBehaviour> m_updateChestsTimeLeftTimer; // in its place, until new ones come
    base::Ref<engine::SceneObject> m_sackPrototype;                    // which flies to the header
};

/// Where the gods give: chests, and premium time.
class VidezevudPanel final : public BuildingPanel {
public:
    void OnInit() override;
    void Show() override;
    void ShowAllAnimatedObjects() override;
    void HideAllAnimatedObjects() override;

    /// The template's button.
    void OnDonateButtonClick();
    RECORD(VidezevudPanel)

private:
    engine::Handle<PremiumTimeBubbleBehaviour> m_premiumTimeBubble;
    engine::Handle<VidezevudChestScreen> m_chests;
    engine::Handle<ChestsPanelOpenButton> m_openButton;
};
