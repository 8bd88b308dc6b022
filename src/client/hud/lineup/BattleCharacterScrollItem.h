#pragma once

#include "core/events/ViewSubscriptions.h"
#include "engine/ui/Image.h"
#include "game/battle/world/Drakar.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/navigation/Navigable.h"
#include "ui/panels/Panel.h"
#include "ui/texts/ZRText.h"
#include "ui/timers/UITimerBehaviour.h"

class BattleCharacterScrollItem;

/// A list of the player's heroes.
struct IBattleCharacterPanel {
    virtual ~IBattleCharacterPanel() = default;
    virtual void ItemSelected(BattleCharacterScrollItem& item) = 0;
    virtual void SpawnByGamepad(BattleCharacterScrollItem& item) = 0;
};

/// One of the heroes in the player's ship.
class BattleCharacterScrollItem final : public ZRScrollListItem,
                                        public IInputableGamepadItem,
                                        public IInputableGamepadButtonUpListener {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    /// Null until a hero is assigned.
    const base::Ptr<DrakarCharacter>& Desc() const noexcept { return m_character; }
    void SetCharacter(DrakarCharacter& character);
    void RefreshCharacterState();
    /// `panel` is notified of clicks.
    void SetScrollItemsContainer(base::Ptr<IBattleCharacterPanel> panel) { m_scrollItemsContainer = panel; }

    /// Shows the key that selects the hero: key 1 for number 0, and so on. For higher numbers, shows no key.
    void SetKey(int32_t number);
    void SetFirstSelection();  ///< marks the selected hero
    void SetSecondSelection(); ///< shows another mark, which isn't used at the moment
    void ResetSelection() override;
    void OnButtonUp(const std::string& buttonName) override;
    RECORD(BattleCharacterScrollItem)

private:
    void ShowLooks();

    engine::Handle<engine::Image> m_characterIcon;
    bool m_isFigure = false; // the icon shows the whole body
    engine::Handle<ZRText> m_name, m_type, m_level;
    engine::Handle<ZRText> m_abilities; // may be null
    engine::Handle<engine::Image> m_levelIcon;
    engine::Handle<engine::SceneObject> m_firstSelection, m_secondSelection;
    engine::Handle<engine::SceneObject> m_deadIcon, m_deadFrame, m_inGameIcon;
    engine::Handle<UITimerBehaviour> m_respawnTimer;
    BXList<engine::Handle<engine::SceneObject>> m_keys;

    base::Ptr<DrakarCharacter> m_character;
    base::Ptr<IBattleCharacterPanel> m_scrollItemsContainer;
    ViewSubscriptions m_characterEvents;
};
