#pragma once

#include "client/avatars/UIAvatar.h"
#include "client/hud/emotes/BattleSmiley.h"
#include "engine/animation/Animation.h"
#include "game/battle/session/SessionInfo.h"
#include "game/data/records/BattleMessages.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/texts/ZRText.h"

// The buttons on the board of emotes, and the button that opens it.

/// Selects who receives a message: one player, the team or everybody.
class SmileyRecipient final : public UIBehaviourBase {
public:
    ActionNative<SmileyRecipient&> EventSelected;
    /// The message's recipient, or the local player if the message is for the team or everybody.
    base::Ref<SessionInfoPlayer> RecipientInfo;

    void OnInit() override;
    ZR_Core::MessageRecipientType Type() const noexcept { return m_type; }
    void SetType(ZR_Core::MessageRecipientType type) noexcept { m_type = type; }
    /// True if the recipient is a single teammate.
    bool Friendly() const noexcept { return _friendly; }

    void SetRecipient(SessionInfoPlayer& player);
    void HideRecipient() { GetObject().SetActive(false); }
    void SetFirstSelection() { m_selection->SetActive(true); } ///< marks the selected recipient
    void ResetSelection() { m_selection->SetActive(false); }
    RECORD(SmileyRecipient)

private:
    ZR_Core::MessageRecipientType m_type{};
    bool _friendly = false;
    engine::Handle<engine::SceneObject> m_selection;
    // Only used if the recipient is one player.
    engine::Handle<UIAvatar> m_avatar;
    engine::Handle<ZRText> m_name;
};

/// One of the player's emotes.
class BattleSmileyScrollItem final : public ZRScrollListItem {
public:
    ActionNative<SmileyType> EventSmileySelected;

    void OnDeInit() override;
    void SetSmiley(const engine::SceneObject& emote);
    /// Greys out the button, which then can't be pressed.
    void SetDesaturation(bool isDesaturated);
    void OnClick();
    RECORD(BattleSmileyScrollItem)

private:
    engine::Handle<engine::SceneObject> m_smileyTag; // parent of the emote
    engine::Handle<BattleSmiley> m_battleSmiley;
    bool m_desaturated = false;
};

struct CommandTypeUtils {
    /// False for commands about torches or keys if the arena has none.
    static bool IsSupportedInArena(CommandType command, ArenaType arena);
};

/// A button for a short command, such as "Help!".
class BattleSmileyCommandBehaviour : public UIBehaviourBase {
public:
    ActionNative<CommandType> EventCommandSelected;
    engine::Color TextColor, DesaturatedColor;

    void OnInit() override;
    void SetEnable(bool isEnabled);
    /// Returns the colour with the brightness that designers have set for disabled commands.
    engine::Color CalculateDesaturatedColor(engine::Color color) const;
    virtual void OnClick() { EventCommandSelected.SafeInvoke(m_type); }
    RECORD(BattleSmileyCommandBehaviour)

private:
    CommandType m_type{};
    engine::Handle<ZRText> _text;
    float _desaturationValue = 0.5f;
};

/// Opens and closes the board.
class BattleSmileyButtonBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(BattleSmileyButtonBehaviour)

private:
    void OnClick();

    engine::Handle<engine::Animation> m_animation;
};
