#pragma once

#include "engine/animation/Animation.h"
#include "engine/render/ParticleSystem.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/VillagePanel.h"
#include "screens/shared/prices/Prices.h"
#include "screens/shared/stage/BezierCurveController.h"
#include "screens/shared/stage/Stage.h"

/// A hero on the carousel. Once the player has looked at him for a while, he shows what he can do.
class CharacterItem final : public BezierCurveItem {
public:
    void OnInit() override;
    void Tick() override;
    /// A CharacterType.
    void SetItem(const std::any& item) override;
    void SetFocused(bool isFocused) override;
    ::CharacterType CharacterType() const noexcept { return m_characterType; }
    RECORD(CharacterItem)

private:
    void OnAppearStart() override { m_animation->Play(m_passiveClip); }
    void UpdateName() const;

    // What designers set. Seconds.
    float _activeAnimationDelay = 1;
    float _activeAnimationBlendTime = 0.2f, _passiveAnimationBlendTime = 0.5f;
    engine::Handle<engine::SceneObject> _checkDummy, _namePlate; // of premium heroes: the player has him, and his name
    engine::Handle<ZRText> _nameLabel;                           // the screen says that of the one in the middle
    engine::Handle<engine::SceneObject> _characterDummy;         // above his model

    ::CharacterType m_characterType{};
    engine::Handle<engine::Animation> m_animation;
    std::string m_passiveClip, m_activeClip;
    float m_activeAnimationDelayLeft = 0;
};

/// Where a hero stands among others.
struct CharacterOrderSettings {
    ::CharacterType CharacterType{};
    int32_t Order = 0;
    RECORD(CharacterOrderSettings)
};

/// All heroes who can be hired stand on a carousel. The one in the middle tells of himself.
class CharactersPanel final : public VillagePanel, public ICharactersPanel {
public:
    engine::Routine<> InitAsync(engine::Handle<engine::Camera> camera) override;
    void InitSync(engine::Handle<engine::Camera> camera) override;
    void Show() override;
    void Hide() override;

    void SetOnDrakkarValue(bool isOnDrakkar) override;
    void SelectCharacter(CharacterType type) override;
    void OnHireButtonClick();
    void OnInfoButtonClick();
    void OnAllButtonClick();
    RECORD(CharactersPanel)

private:
    BXList<CharacterType> CharacterTypes() const;
    void AddCharacter(CharacterType type);
    void UpdateCharacter(CharacterType type);
    void UpdatePrice();
    void UpdateButtons() const;
    void UpdateHighlightEffect() const;

    engine::Handle<Stage> m_stage;
    engine::Handle<BezierCurveController> _characterBezierCurveController;
    base::Ref<engine::SceneObject> _characterItemTemplate;
    BXList<CharacterOrderSettings> _orderSettings; // all others stand by their numbers
    engine::Handle<ZRText> _characterNameLabel, _descriptionLabel;
    engine::Handle<engine::SceneObject> _hireDummy,
        m_owned;                               // the second for a hero whom the player has, and can't have twice
    engine::Handle<engine::SceneObject> m_all; // sells all premium heroes whom the player lacks, unless it is only one
    engine::Handle<ZRText> m_allText;
    engine::Handle<StoreDescCostBehaviour> m_price;
    engine::Handle<engine::ParticleSystem> m_hireEffect; // around whom a task is about

    BXList<BezierCurveController::Item> m_characterItems;
    ZR_Core::StoreCharacterInfo m_offer; // of the hero in the middle
    std::optional<bool> m_isOnDrakkar;   // where who is hired goes; none: aboard, as long as there is room
    std::optional<CharacterType> m_characterToHighlight;
    Subscriptions m_whileShown;
};
