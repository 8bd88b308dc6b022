#pragma once

#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"
#include "game/data/records/Stacks.h"
#include "screens/shared/stage/BezierCurveController.h"
#include "screens/shared/stage/UnpackedCards.h"

/// The appearance of a chest: locked, ready to be opened, or empty.
class ChestView final : public UIBehaviourBase {
public:
    void UpdateFor(const ZR_Core::VidezevudChest& chest) const;
    /// Opens the lid.
    void Open() const;
    /// Called by the clip as soon as the contents become visible.
    void OnChestOpened() const { m_glowEffect->SetActive(true); }
    RECORD(ChestView)

private:
    engine::Handle<engine::SceneObject> m_chest;             // the whole model
    engine::Handle<engine::SceneObject> m_openDummy, m_gold; // the lid and the contents, both hidden when empty
    engine::Handle<engine::SceneObject> m_chestEffectFull, m_chestEffectOpen; // when unlocked and full; when empty
    engine::Handle<engine::SceneObject> m_glowEffect;
    engine::Handle<engine::Animation> m_animation;
};

/// A chest on the carousel. It has one view for each level.
class VidezevudChestItem final : public BezierCurveItem {
public:
    /// Expects a `VidezevudChest`.
    void SetItem(const std::any& item) override { SetChest(std::any_cast<const ZR_Core::VidezevudChest&>(item)); }
    void SetChest(const ZR_Core::VidezevudChest& chest);
    const ZR_Core::VidezevudChest& Chest() const noexcept { return m_chest; }
    /// If there are fewer views than levels, the highest levels share the last view.
    ChestView& GetViewByChestLevel(int32_t level) const;
    ChestView& View() const { return GetViewByChestLevel(m_chest.Level); }
    RECORD(VidezevudChestItem)

private:
    BXList<engine::Handle<ChestView>> m_chestViews;
    ZR_Core::VidezevudChest m_chest;
};

/// Shows the chests of the day, or others that are given to the player, on a carousel. The contents of an opened chest
/// appear as cards.
class VidezevudChestScreen final : public UIBehaviourBase, public IBezierCurveBlocker {
public:
    ActionNative<> EventOnAnimationPlayed; ///< all cards have appeared

    std::optional<BXList<ZR_Core::VidezevudChest>> Chests; ///< instead of those of the day; set before this is shown

    void OnInit() override;

    BezierCurveController& Carousel() const { return *m_chestController; }
    /// Opens the chest in the middle, unless one is open already.
    void OpenChest();
    /// Removes the opened chest's cards.
    void FinishOpendChest();
    bool ChestOpeningInProcess() const noexcept { return m_isOpening; }

    bool CanSelect() const override;
    bool CanScroll() const override;
    RECORD(VidezevudChestScreen)

private:
    using Card = engine::Handle<UnpackedResourceCard>;
    /// An amount of money from a chest. Its card can be split in two.
    struct Money {
        ResourceType Type{};
        Card Shown; // null if the chest contains none
    };

    void OnAppearStart() override { ShowChests(); }
    void OnHideStart() override;
    void ShowChests();
    engine::Routine<> Open(engine::Handle<VidezevudChestItem> item);
    UnpackedResourceCard& AddCard();
    bool SplitCard(const Money& money);

    engine::Handle<Stage> m_stage;
    engine::Handle<BezierCurveController> m_chestController;
    engine::Handle<UnpackedResourceCardsPositionController> m_cardsPositionController;
    base::Ref<engine::SceneObject> m_chestItem, m_resourceCardPrototype;
    engine::Handle<engine::SceneObject> m_cardsSpawnPoint;
    engine::Handle<engine::SceneObject> m_background; // lit up behind an open chest
    float m_cardSpawnScale = 0.3f;
    float m_chestOpenDelay = 0.65f, m_cardDelay = 0.12f; // in seconds: until the first card, and between cards
    SoundItem m_openSound, m_cardSound;

    bool m_isOpening = false;
};
