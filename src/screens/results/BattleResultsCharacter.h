#pragma once

#include "engine/ui/Rectangle.h"
#include "game/data/records/BattleRecords.h"
#include "screens/results/ValorProgressAnimationControllers.h"

/// A hero whose valor has grown in a battle.
class BattleResultsCharacter final : public UIBehaviourBase {
public:
    using Token = base::CancellationToken;
    using Area = engine::Handle<engine::Rectangle>;

    void OnInit() override;
    /// He has earned `change`, but `lost` of it to the limit of the ship. `viewport` is that of the list in which he
    /// stands.
    void SetInfo(const base::Ref<ZR_Core::CharacterDesc>& character, const ZR_Core::CharacterValorChangeData& change,
                 int32_t lost, Area viewport, const engine::Handle<engine::SceneObject>& needUpgradeDrakkar);
    /// Waits until the player can see him.
    Duskel::Async::Task<> PlayAnimation(Token token, Area outerViewport);
    bool InViewport(const engine::Rectangle& outerViewport) const;

    bool AnimationIsPlaying = false;
    RECORD(BattleResultsCharacter)

private:
    void ScrollToHim();

    engine::Handle<ZRText> _nameText;
    engine::Handle<engine::Image> _characterImage;
    engine::Handle<CharacterValorProgressAnimationController> _characterValorProgressAnimationController;

    Area _viewport, m_area;
};
