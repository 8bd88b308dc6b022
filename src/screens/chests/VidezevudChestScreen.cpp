/*
 * Shows chests on a carousel and plays the opening of one as a timed coroutine that deals out its
 * contents as cards. ShowChests fills the carousel when the screen appears or the chests of the
 * day change. OpenChest sets m_isOpening, which blocks selecting, scrolling and a second opening,
 * and Open adds the cards and raises EventOnAnimationPlayed. The flag stays set until
 * FinishOpendChest, which also removes the cards and runs when the screen is hidden.
 */
#include "screens/chests/VidezevudChestScreen.h"

#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "core/utils/RandomUtils.h"
#include "engine/render/MeshRenderer.h"
#include "screens/shared/ChestLocks.h"
#include "village/buildings/Videzevud.h"

using ZR_Core::VidezevudChest;

DESCRIBE(ChestView, Base<UIBehaviourBase>, m_chest, m_openDummy, m_gold, m_chestEffectFull, m_chestEffectOpen,
         m_glowEffect, m_animation, OPERATION(OnChestOpened))
DESCRIBE(VidezevudChestItem, Base<BezierCurveItem>, m_chestViews)
DESCRIBE(VidezevudChestScreen, Base<UIBehaviourBase>, m_stage, m_chestController, m_cardsPositionController,
         m_chestItem, m_resourceCardPrototype, m_cardsSpawnPoint, m_background, m_cardSpawnScale, m_chestOpenDelay,
         m_cardDelay, m_openSound, m_cardSound, OPERATION(OpenChest), OPERATION(FinishOpendChest))

// ---- Chest

/// Locked chests count neither as closed nor as opened.
void ChestView::UpdateFor(const VidezevudChest& chest) const {
    // The glow stays off until the clip calls OnChestOpened, so a refreshed view doesn't keep an
    // old one.
    m_glowEffect->SetActive(false);
    m_chestEffectFull->SetActive(IsClosed(chest));
    m_chestEffectOpen->SetActive(IsOpened(chest));
    m_openDummy->SetActive(!IsOpened(chest)); // the lid
    m_gold->SetActive(!IsOpened(chest));
    // Parts that were just hidden are included, so that they don't keep an old value.
    for (const auto& part : m_chest->GetAllInChildren<engine::MeshRenderer>(engine::Inactive::Included))
        part->Block().SetNumber("_Desaturation", chest.IsInactive ? 1 : 0);
    m_animation->Play(IsClosed(chest) ? "ready" : "still");
}

void ChestView::Open() const { m_animation->Play("open"); }

ChestView& VidezevudChestItem::GetViewByChestLevel(int32_t level) const {
    // With 3 views, level 5 gives the view at index 2. At least one view is required, because the
    // upper bound of std::clamp must not be below the lower one.
    return *m_chestViews[std::clamp(level, 0, m_chestViews.Count() - 1)];
}

void VidezevudChestItem::SetChest(const VidezevudChest& chest) {
    // Stored first, because View() chooses by m_chest.Level.
    m_chest = chest;
    for (const auto& view : m_chestViews) view->GetObject().SetActive(view.Get() == &View());
    View().UpdateFor(chest);
}

// ---- Carousel

void VidezevudChestScreen::OnInit() {
    m_subscriptions.Add(Village().Videzevud().EventChestsStateUpdated, [this] {
        // Chests that were set from outside don't depend on those of the day, and a hidden screen
        // is filled when it appears.
        if (!Chests && IsVisible(Panel()->State())) ShowChests();
    });
    SubscribeToPanel();
}

/// The stage isn't cleared here: it clears itself when the screen is hidden.
void VidezevudChestScreen::OnHideStart() {
    FinishOpendChest();
    m_chestController->RemoveAllItems();
}

/// The carousel starts at the first chest of the day that isn't opened yet. If `Chests` is set, it starts at the first
/// of those.
void VidezevudChestScreen::ShowChests() {
    const Videzevud& offerings = Village().Videzevud();
    const BXList<VidezevudChest>& chests = Chests ? *Chests : offerings.AllChests();
    // With an equal count the items stay and only get new data, so the carousel isn't initialized
    // again and doesn't go back to its start.
    if (m_chestController->ElementsCount() == chests.Count())
        return m_chestController->UpdateItemsWith(std::vector<std::any>(chests.begin(), chests.end()));
    for (const auto& item : m_chestController->Elements()) m_stage->Remove(item->GetObject());
    BXList<BezierCurveController::Item> items;
    for (const VidezevudChest& chest : chests) {
        auto& item = *m_stage->AddCopy(*m_chestItem, m_chestController->GetObject()).Get<VidezevudChestItem>();
        item.SetChest(chest);
        items.Add(item);
    }
    // The level of a chest of the day is also its index.
    const int32_t start = Chests ? 0 : offerings.GetFirstReadyForOpenElseLastChest().Level;
    m_chestController->InitializeSlots(items, start, BezierCurveController::Blocker(*this));
}

// The block lasts until FinishOpendChest, so it still holds after the last card has appeared.
bool VidezevudChestScreen::CanSelect() const { return !m_isOpening && !ChestLocks::IsSelectionDisabled; }
bool VidezevudChestScreen::CanScroll() const { return !m_isOpening && !ChestLocks::IsScrollingDisabled; }

// ---- Opening a chest

void VidezevudChestScreen::OpenChest() {
    const auto chest = engine::As<VidezevudChestItem>(m_chestController->FocusedItem());
    // The flag is set only if a chest has the focus, so a call without one doesn't block the
    // carousel.
    if (!chest || std::exchange(m_isOpening, true)) return;
    m_background->SetActive(true);
    m_openSound.TryPlay(*this);
    chest->View().Open();
    m_stage->Play(Open(chest));
}

void VidezevudChestScreen::FinishOpendChest() {
    m_isOpening = false;
    m_background->SetActive(false);
    for (const auto& card : m_cardsPositionController->Elements())
        if (card) m_stage->Remove(card->GetObject());
    m_cardsPositionController->ClearElements();
}

engine::Routine<> VidezevudChestScreen::Open(engine::Handle<VidezevudChestItem> item) {
    // A copy, because ShowChests may remove the item while this routine waits.
    const VidezevudChest chest = item->Chest();
    co_await engine::Seconds(m_chestOpenDelay);
    m_cardsPositionController->CreateCurve();
    if (chest.MaterialsSackCount > 0) {
        AddCard().SetMaterialSacksInfo(chest.MaterialsSackCount);
        co_await engine::Seconds(m_cardDelay);
    }
    if (chest.RunesSackCount > 0) {
        AddCard().SeRuneSacksInfo(chest.RunesSackCount);
        co_await engine::Seconds(m_cardDelay);
    }
    Money silver{ResourceType::Silver}, gold{ResourceType::Premium};
    // The pointers let the loop set Shown in silver and gold themselves, where split reads it
    // later. A count of 0 leaves it null, and SplitCard then refuses.
    for (const auto& [money, count] : {std::pair(&silver, chest.Silver), {&gold, chest.Gold}}) {
        if (count == 0) continue;
        money->Shown = AddCard();
        money->Shown->SetInfo(money->Type, count);
        co_await engine::Seconds(m_cardDelay);
    }
    // The fan needs at least three cards, and an odd number of them, so that one is in the middle.
    const auto split = [&] { return SplitCard(silver) || SplitCard(gold); };
    // If silver of 100 is the only content, its card may become 60 and 40 here, and the next line
    // splits the 60 to make three cards. An amount of 2 stops at two cards, because 1 can't be
    // split.
    if (m_cardsPositionController->CountCards() == 1 && split()) co_await engine::Seconds(m_cardDelay);
    // Four cards, one for each kind of content, become five.
    if (m_cardsPositionController->CountCards() % 2 == 0 && m_cardsPositionController->CountCards() <= 8 && split())
        co_await engine::Seconds(m_cardDelay);
    EventOnAnimationPlayed.SafeInvoke();
}

UnpackedResourceCard& VidezevudChestScreen::AddCard() {
    auto& card = *m_stage->AddCopy(*m_resourceCardPrototype, *m_cardsSpawnPoint).Get<UnpackedResourceCard>();
    card.GetObject().SetLocalScale({m_cardSpawnScale, m_cardSpawnScale, m_cardSpawnScale});
    m_cardsPositionController->InsertElement(card);
    m_cardSound.TryPlay(*this);
    return card;
}

/// Moves a part of the money to a new card.
bool VidezevudChestScreen::SplitCard(const Money& money) {
    if (!money.Shown || money.Shown->Count <= 1) return false;
    UnpackedResourceCard& first = *money.Shown;
    const int32_t total = first.Count, extra = first.ExtraCount;
    // A total of 100 and a random 0.6 leave 60 here and 40 for the new card. Even a total of 2
    // gives 1 and 1, so neither card is empty.
    first.Count = int32_t(BX::Core::RandomUtils::GetRandomNumber(0.51f, 0.75f) * float(total));
    first.ExtraCount = extra / 2;
    first.RefreshCount();
    UnpackedResourceCard& second = AddCard();
    second.SetInfo(money.Type, total - first.Count);
    // An extra of 5 leaves 2 on the first card and puts 3 here, so rounding loses nothing.
    second.ExtraCount = extra - first.ExtraCount;
    second.RefreshCount();
    return true;
}
