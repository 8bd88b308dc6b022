/*
 * Turns presses on the emote board into events: a chosen recipient, emote or command is handed to
 * the subscribers, and nothing is sent from here. Recipients and emotes are filled in from
 * outside, while commands set themselves up in OnInit according to the arena. The button for the
 * board keeps no open or closed state of its own. It asks the player's input and then tells the
 * board in the battle header to show or hide.
 */
#include "client/hud/emotes/BoardWidgets.h"

#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/hud/emotes/BattleSmileyBoard.h"
#include "client/hud/header/UIBattleHeader.h"
#include "client/input/InputController.h"
#include "engine/template/Instantiate.h"
#include "engine/text/MarkedText.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/data/kinds/Arenas.h"
#include "ui/manager/UIManager.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"

using ZR_Core::MessageRecipientType;

DESCRIBE(SmileyRecipient, Base<UIBehaviourBase>, m_type, _friendly, m_avatar, m_name, m_selection)
DESCRIBE(BattleSmileyScrollItem, Base<ZRScrollListItem>, m_smileyTag, OPERATION(OnClick))
DESCRIBE(BattleSmileyCommandBehaviour, Base<UIBehaviourBase>, m_type, _text, _desaturationValue)
DESCRIBE(BattleSmileyButtonBehaviour, Base<UIBehaviourBase>, m_animation)

// ---- Recipients

void SmileyRecipient::OnInit() {
    m_subscriptions.Add(Control()->EventClick, [this] { EventSelected.SafeInvoke(*this); });
    ResetSelection();
}

void SmileyRecipient::SetRecipient(SessionInfoPlayer& player) {
    // Stored before the type is checked, because the buttons for the team and for everybody need
    // it too. They have no avatar or name to fill in.
    RecipientInfo = base::Ref(&player);
    GetObject().SetActive(true);
    if (m_type != MessageRecipientType::Player) return;
    const auto& avatar = GameProgram().Session()->PlayersGameplayInfo[player.AccountID]->Avatar;
    m_avatar->SetAvatar(avatar.Type, avatar.Url);
    m_name->SetText(engine::ParsedText::Escape(player.Name()));
}

// ---- Emotes

void BattleSmileyScrollItem::OnDeInit() {
    if (const auto emote = std::exchange(m_battleSmiley, nullptr)) engine::Destroy(emote->GetObject());
    ZRScrollListItem::OnDeInit();
}

void BattleSmileyScrollItem::SetSmiley(const engine::SceneObject& emote) {
    m_battleSmiley = engine::Instantiate(emote, {.Parent = m_smileyTag}).Get<BattleSmiley>();
}

void BattleSmileyScrollItem::SetDesaturation(bool isDesaturated) {
    m_desaturated = isDesaturated;
    SetGrey(GetObject(), isDesaturated);
}

void BattleSmileyScrollItem::OnClick() {
    if (!m_desaturated && m_battleSmiley) EventSmileySelected.SafeInvoke(m_battleSmiley->Type());
}

// ---- Commands

bool CommandTypeUtils::IsSupportedInArena(CommandType command, ArenaType arena) {
    switch (arena) {
    // Keys are ruled out here, but torches are not: CarryingTorch is supported in Trollheim and
    // not in Nemeton.
    case ArenaType::Trollheim: return command != CommandType::CarryingKey;
    case ArenaType::Breendalen:
    case ArenaType::Nemeton: return command != CommandType::CarryingTorch && command != CommandType::CarryingKey;
    default: return true;
    }
}

void BattleSmileyCommandBehaviour::OnInit() {
    m_subscriptions.Add(Control()->EventClick, Method<&BattleSmileyCommandBehaviour::OnClick>(this));
    // Must be read before SetEnable, which overwrites the colour of the text.
    TextColor = _text->Style().Color;
    DesaturatedColor = CalculateDesaturatedColor(TextColor);
    SetEnable(CommandTypeUtils::IsSupportedInArena(m_type, GameProgram().Session()->ArenaType()));
}

void BattleSmileyCommandBehaviour::SetEnable(bool isEnabled) {
    _text->SetStyleColor(isEnabled ? TextColor : DesaturatedColor);
    Control()->GetObject().SetActive(isEnabled);
}

engine::Color BattleSmileyCommandBehaviour::CalculateDesaturatedColor(engine::Color color) const {
    // The strongest channel counts as the brightness, and scaling the three channels by one factor
    // keeps the hue. With 0.5 wanted, {0.8, 0.4, 0.2} gets the factor 0.625 and becomes {0.5,
    // 0.25, 0.125}. The opacity stays the same.
    const float brightness = std::max({color.Red, color.Green, color.Blue}), wanted = _desaturationValue;
    // Black can't be scaled, as the division below would be by zero, so it becomes a grey of the
    // wanted brightness.
    if (brightness <= 0) return {wanted, wanted, wanted, color.Opacity};
    const float change = wanted / brightness;
    return color * engine::Color{change, change, change, 1};
}

// ---- The button that opens the board

void BattleSmileyButtonBehaviour::OnInit() {
    m_subscriptions.Add(Control()->EventClick, Method<&BattleSmileyButtonBehaviour::OnClick>(this));
}

void BattleSmileyButtonBehaviour::OnClick() {
    if (m_animation) {
        m_animation->Rewind();
        m_animation->Play();
    }
    const auto* header = UIManager::UIBattleHeader.As<UIBattleHeader>();
    const auto board = header ? header->GetSmileyBoard() : nullptr;
    // Without a battle header there is no board, and a press does no more than play the animation.
    if (!board) return;
    PlayerInput().BattleSmileyBoardVisible() ? board->HideSmileyBoard() : board->ShowSmileyBoard();
}
