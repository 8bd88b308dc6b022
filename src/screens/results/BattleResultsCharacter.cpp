/*
 * Fills a character's row and animates the valor it gained. SetInfo must run first, since it
 * stores the list's viewport that the scrolling and the visibility check start from. PlayAnimation
 * then waits frame by frame until the row is in view and sets AnimationIsPlaying, which the panel
 * polls for its sound.
 */
#include "screens/results/BattleResultsCharacter.h"

#include "app/assets/AssetPathProvider.h"
#include "app/singletons/EngineAsync.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "game/data/records/CharacterRecords.h"
#include "ui/measures/RectUtils.h"
#include "ui/scrollviews/ScrollRectExtensions.h"
#include "ui/touch/Control.h"

DESCRIBE(BattleResultsCharacter, Base<UIBehaviourBase>, _nameText, _characterImage,
         _characterValorProgressAnimationController)

void BattleResultsCharacter::OnInit() {
    m_area = GetObject().Get<engine::Rectangle>();
    m_subscriptions.Add(Control()->EventHoverIn, Method<&BattleResultsCharacter::ScrollIntoView>(this));
}

/// Scrolls the list when the player points at a character at its edge, or selects it with a gamepad.
void BattleResultsCharacter::ScrollIntoView() {
    const auto list = _viewport->GetObject().Get<engine::ScrollView>();
    // A viewport without a ScrollView on its object leaves the list null, and nothing scrolls.
    if (list && !ScrollRectExtensions::TargetInsideViewport(*list, *m_area))
        ScrollRectExtensions::ScrollTo(*list, *m_area);
}

void BattleResultsCharacter::SetInfo(const base::Ref<ZR_Core::CharacterDesc>& character,
                                     const ZR_Core::CharacterValorChangeData& change, int32_t burntValor, Area viewport,
                                     const engine::Handle<engine::SceneObject>& needUpgradeDrakkar) {
    _viewport = std::move(viewport);
    _nameText->SetText(TextProvider::GetCharacterName(*character));
    SetSprite(_characterImage, AssetPathProvider::CharacterIcon(character->Type));
    // To show the progress from before the battle, the controller subtracts all earned valor. That includes the burnt
    // valor, which the character never received.
    _characterValorProgressAnimationController->SetInfo(character->Valor + burntValor, change.BaseValor,
                                                        change.BonusValor, character, needUpgradeDrakkar);
}

bool BattleResultsCharacter::InViewport(const engine::Rectangle& outerViewport) const {
    // Within the list, only the horizontal position counts.
    return RectUtils::ContainsByX(*_viewport, *m_area) && RectUtils::Contains(outerViewport, *m_area);
}

Duskel::Async::Task<> BattleResultsCharacter::PlayAnimation(Token token, Area outerViewport) {
    token.ThrowIfCancellationRequested();
    // Leaves before the wait below. Otherwise, a row without an animation that is never scrolled
    // into view would keep the panel's combined task from completing.
    if (!_characterValorProgressAnimationController->HasAnimation()) co_return;
    while (!InViewport(*outerViewport)) {
        co_await EngineAsync::Update();
        // The player may never scroll to this row, so cancellation is the only other way out of
        // the loop.
        token.ThrowIfCancellationRequested();
    }
    AnimationIsPlaying = true;
    co_await _characterValorProgressAnimationController->PlayAnimationAsync(token);
    AnimationIsPlaying = false;
}
