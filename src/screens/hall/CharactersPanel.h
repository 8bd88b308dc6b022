#pragma once

#include "engine/animation/Animation.h"
#include "engine/render/ParticleSystem.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/ReturnState.h"
#include "screens/shared/VillagePanel.h"
#include "screens/shared/prices/Prices.h"
#include "screens/shared/stage/BezierCurveController.h"
#include "screens/shared/stage/Stage.h"

/// A character on the carousel. After the player has looked at it for a while, it demonstrates its ability.
class CharacterItem final : public BezierCurveItem {
public:
    void OnInit() override;
    void Tick() override;
    /// Expects a CharacterType.
    void SetItem(const std::any& item) override;
    void SetFocused(bool isFocused) override;
    ::CharacterType CharacterType() const noexcept { return m_characterType; }
    RECORD(CharacterItem)

private:
    void OnAppearStart() override { m_animation->Play(m_passiveClip); }
    void UpdateName() const;

    // Set by designers. Times are in seconds.
    float _activeAnimationDelay = 1;
    float _activeAnimationBlendTime = 0.2f, _passiveAnimationBlendTime = 0.5f;
    engine::Handle<engine::SceneObject> _checkDummy, _namePlate; // for premium characters: hired mark, name's frame
    engine::Handle<ZRText> _nameLabel;                           // hidden in the middle, where the panel shows the name
    engine::Handle<engine::SceneObject> _characterDummy;         // parent of the model

    ::CharacterType m_characterType{};
    engine::Handle<engine::Animation> m_animation;
    std::string m_passiveClip, m_activeClip;
    float m_activeAnimationDelayLeft = 0;
};

/// The position of a character in the order.
struct CharacterOrderSettings {
    ::CharacterType CharacterType{};
    int32_t Order = 0;
    RECORD(CharacterOrderSettings)
};

/// A carousel with all characters that can be hired. Shows details of the one in the middle.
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
    /// The player's choices on this screen.
    struct Choice {
        CharacterType Character;
        std::optional<bool> IsOnDrakkar;
    };

    BXList<CharacterType> CharacterTypes() const;
    void AddCharacter(CharacterType type);
    /// Returns null if this character can't be hired.
    const BezierCurveController::Item* FindItem(CharacterType type) const;
    void UpdateCharacter(CharacterType type);
    void UpdatePrice();
    void UpdateButtons() const;
    void UpdateHighlightEffect() const;

    engine::Handle<Stage> m_stage;
    engine::Handle<BezierCurveController> _characterBezierCurveController;
    base::Ref<engine::SceneObject> _characterItemTemplate;
    BXList<CharacterOrderSettings> _orderSettings; // the Order of unlisted characters is the number of their type
    engine::Handle<ZRText> _characterNameLabel, _descriptionLabel;
    engine::Handle<engine::SceneObject> _hireDummy;
    engine::Handle<engine::SceneObject> m_owned; // shown instead of _hireDummy for a premium character that is hired
    engine::Handle<engine::SceneObject> m_all;   // sells all missing premium characters; shown if there are several
    engine::Handle<ZRText> m_allText;
    engine::Handle<StoreDescCostBehaviour> m_price;
    engine::Handle<engine::ParticleSystem> m_hireEffect; // highlights the character that a task requires

    BXList<BezierCurveController::Item> m_characterItems;
    ZR_Core::StoreCharacterInfo m_offer; // for the character in the middle
    std::optional<bool> m_isOnDrakkar;   // whether hired characters go to the ship; nullopt: only if it has space
    std::optional<CharacterType> m_characterToHighlight;
    Subscriptions m_shownSubscriptions;
    static inline ReturnState<Choice> s_lastChoice;
};
