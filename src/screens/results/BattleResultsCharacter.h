#pragma once

#include "engine/ui/Rectangle.h"
#include "game/data/records/BattleRecords.h"
#include "screens/results/ValorProgressAnimationControllers.h"

/// A character that has gained valor in the battle.
class BattleResultsCharacter final : public UIBehaviourBase {
public:
    using Token = base::CancellationToken;
    using Area = engine::Handle<engine::Rectangle>;

    void OnInit() override;
    /// The character has earned `change`, but `burntValor` wasn't added because of the ship's level limit.
    /// `needUpgradeDrakkar` is shown once the character is at this limit. `viewport` belongs to the list that
    /// contains this row.
    void SetInfo(const base::Ref<ZR_Core::CharacterDesc>& character, const ZR_Core::CharacterValorChangeData& change,
                 int32_t burntValor, Area viewport, const engine::Handle<engine::SceneObject>& needUpgradeDrakkar);
    /// Starts as soon as the character is visible in its list and within `outerViewport`, that of the whole screen.
    Duskel::Async::Task<> PlayAnimation(Token token, Area outerViewport);
    bool InViewport(const engine::Rectangle& outerViewport) const;

    bool AnimationIsPlaying = false;
    RECORD(BattleResultsCharacter)

private:
    void ScrollIntoView();

    engine::Handle<ZRText> _nameText;
    engine::Handle<engine::Image> _characterImage;
    engine::Handle<CharacterValorProgressAnimationController> _characterValorProgressAnimationController;

    Area _viewport, m_area;
};
