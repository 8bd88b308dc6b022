#pragma once

#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"
#include "game/data/records/Stacks.h"
#include "screens/shared/stage/BezierCurveController.h"
#include "screens/shared/stage/UnpackedCards.h"

/// What a chest looks like: locked, ready to be opened, or empty.
class ChestView final : public UIBehaviourBase {
public:
    void UpdateFor(const ZR_Core::VidezevudChest& chest) const;
    /// Its lid goes up.
    void Open() const;
    /// Called by that clip, as soon as there is something to see.
    void OnChestOpened() const { m_glowEffect->SetActive(true); }
    RECORD(ChestView)

private:
    engine::Handle<engine::SceneObject> m_chest;             // all of its model
    engine::Handle<engine::SceneObject> m_openDummy, m_gold; // its lid and what lies under it, until somebody takes it
    engine::Handle<engine::SceneObject> m_chestEffectFull, m_chestEffectOpen; // while it waits; once it is empty
    engine::Handle<engine::SceneObject> m_glowEffect;
    engine::Handle<engine::Animation> m_animation;
};

/// A chest on a carousel. There is a view for each level.
class VidezevudChestItem final : public BezierCurveItem {
public:
    /// A `VidezevudChest`.
    void SetItem(const std::any& item) override { SetChest(std::any_cast<const ZR_Core::VidezevudChest&>(item)); }
    void SetChest(const ZR_Core::VidezevudChest& chest);
    const ZR_Core::VidezevudChest& Chest() const noexcept { return m_chest; }
    /// The last one for higher levels.
    ChestView& GetViewByChestLevel(int32_t level) const;
    ChestView& View() const { return GetViewByChestLevel(m_chest.Level); }
    RECORD(VidezevudChestItem)

private:
    BXList<engine::Handle<ChestView>> m_chestViews;
    ZR_Core::VidezevudChest m_chest;
};

/// The chests of the day on a stage, or others that somebody gives to the player. He turns them with his fingers. What
/// is in the one that he opens comes out as cards.
class VidezevudChestScreen final : public UIBehaviourBase, public IBezierCurveBlocker {
public:
    ActionNative<> EventOnAnimationPlayed; ///< all cards are there

    std::optional<BXList<ZR_Core::VidezevudChest>> Chests; ///< in place of those of the day. Before the panel appears

    void OnInit() override;

    BezierCurveController& Carousel() const { return *m_chestController; }
    /// The one in the middle, unless one is open already.
    void OpenChest();
    /// Its cards go.
    void FinishOpendChest();
    bool ChestOpeningInProcess() const noexcept { return m_isOpening; }

    bool CanSelect() const override;
    bool CanScroll() const override;
    RECORD(VidezevudChestScreen)

private:
    using Card = engine::Handle<UnpackedResourceCard>;
    /// A card with money, which can become two.
    struct Money {
        ResourceType Type{};
        Card Shown; // or none
    };

    void OnAppearStart() override { ShowChests(); }
    void OnHideStart() override;
    void ShowChests();
    engine::Routine<> Open(engine::Handle<VidezevudChestItem> item);
    UnpackedResourceCard& AddCard();
    bool Split(const Money& money);

    engine::Handle<Stage> m_stage;
    engine::Handle<BezierCurveController> m_chestController;
    engine::Handle<UnpackedResourceCardsPositionController> m_cardsPositionController;
    base::Ref<engine::SceneObject> m_chestItem, m_resourceCardPrototype;
    engine::Handle<engine::SceneObject> m_cardsSpawnPoint;
    engine::Handle<engine::SceneObject> m_background; // shines behind an open chest
    float m_cardSpawnScale = 0.3f;
    float m_chestOpenDelay = 0.65f, m_cardDelay = 0.12f; // seconds until the first card, and between two
    SoundItem m_openSound, m_cardSound;

    bool m_isOpening = false;
};
