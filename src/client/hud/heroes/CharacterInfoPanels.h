/*
 * Declares the common interface of the panels about a hero and its three implementations. An owner
 * can hold any of them as IBattleCharacterInfoPanel, give it a hero, and show or hide it without
 * knowing which one it is. The two list panels share their scroll list and row helpers through
 * CharacterListSubpanel, while the model panel has its own camera and follows touches and the
 * hero's state.
 */
#pragma once

#include "client/presentation/village/CameraVillageCharacter.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/world/Drakar.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/navigation/GamepadWidgets.h"

/// A panel with information about one of the player's heroes.
struct IBattleCharacterInfoPanel {
    virtual ~IBattleCharacterInfoPanel() = default;
    // Replaces the hero shown before. It doesn't make the panel visible; that is up to Show.
    virtual void SetCharacter(DrakarCharacter& character) = 0;
    virtual void Show() = 0;
    virtual void Hide() = 0;
};

/// The hero's model, which the player can rotate.
class BattleCharacter3dViewSubpanel final : public UIBehaviourBase,
                                            public IBattleCharacterInfoPanel,
                                            public ZR_Client::UI::Common::ICharacterRotate {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;
    void SetCharacter(DrakarCharacter& character) override;
    void Show() override;
    void Hide() override;
    // Swipes in Tick take this same path, so a caller's delta acts like a swipe of that length.
    void RotateCharacter(float delta) override;
    RECORD(BattleCharacter3dViewSubpanel)

private:
    // Must not be called while m_character is null.
    void ShowDeathState();

    base::Ref<engine::SceneObject> m_characterCamera; // the template of the camera
    engine::Handle<engine::SceneObject> m_deadCharacterBackground;

    // The instance made from the template in OnInit; OnDeInit destroys it and leaves null here.
    engine::Handle<CameraVillageCharacter> m_characterCameraComponent;
    // True from the press until the release.
    bool m_isSwipeActive = false;
    // The position at the press or at the last Tick of the swipe; it has no meaning while no swipe
    // is active.
    float m_lastSwipePositionX = 0;
    // Null before the first SetCharacter and after OnDeInit; Tick does nothing then.
    base::Ptr<DrakarCharacter> m_character;
    // Holds subscriptions to the current hero alone, apart from those to the touch control, so
    // that they can be dropped when the hero changes.
    ViewSubscriptions m_characterEvents;
};

/// A list with information about the hero.
class CharacterListSubpanel : public UIBehaviourBase, public IBattleCharacterInfoPanel {
public:
    void Show() override { GetObject().SetActive(true); }
    void Hide() override { GetObject().SetActive(false); }
    RECORD(CharacterListSubpanel)

protected:
    // Adds one row and no separator, so the caller decides where the lines go.
    void AddStat(const std::string& name, const std::string& value);
    void AddSeparator(const base::Ref<engine::SceneObject>& separator);

    engine::Handle<ZRScrollList> m_scrollList;
    base::Ref<engine::SceneObject> m_statItem;
};

class BattleCharacterStatsSubpanel final : public CharacterListSubpanel {
public:
    void SetCharacter(DrakarCharacter& character) override;
    RECORD(BattleCharacterStatsSubpanel)

private:
    void AddGlyph(const DrakarCharacter& character);
    // Templates of rows, which the list instantiates; the rows' contents are set per hero.
    base::Ref<engine::SceneObject> m_nameItem, m_glyphItem, m_separatorItem;
};

class BattleCharacterAbilitiesSubpanel final : public CharacterListSubpanel {
public:
    void SetCharacter(DrakarCharacter& character) override;
    RECORD(BattleCharacterAbilitiesSubpanel)

private:
    // The level selects the balance values, so the same type gives other numbers at another level.
    void AddAbility(CharacterEffectType type, int32_t level);
    base::Ref<engine::SceneObject> m_abilityItem, m_abilitiesSeparatorItem, m_statsSeparatorItem;
};
