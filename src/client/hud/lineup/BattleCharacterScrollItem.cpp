/*
 * Shows one hero of the player's line-up as an item in a list. SetCharacter binds the item to a
 * hero and fills in texts, colours and portrait. From then on his state-change event refreshes the
 * marks for dead, fighting and waiting, while Tick adds the respawn countdown. A click is passed
 * to the container of the list, and button A of a gamepad asks the same container to spawn the
 * hero.
 */
#include "client/hud/lineup/BattleCharacterScrollItem.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/presentation/utils/PictureUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/respawn/RespawnController.h"
#include "ui/manager/UIManager.h"

using ZR_Core::Managers::BalanceManager;

DESCRIBE(BattleCharacterScrollItem, Base<ZRScrollListItem>, m_characterIcon, m_isFigure, m_name, m_type, m_level,
         m_abilities, m_levelIcon, m_firstSelection, m_secondSelection, m_deadIcon, m_deadFrame, m_inGameIcon,
         m_respawnTimer, m_keys)

static void SetActive(const engine::Handle<engine::SceneObject>& object, bool isActive) {
    // Parts switched through here may be missing. m_name, m_type, m_level, m_characterIcon and
    // m_respawnTimer are used without a check and must exist.
    if (object) object->SetActive(isActive);
}

/// True if no other hero can join: the player and all companions are fighting.
static bool IsPartyComplete() {
    const SessionInfoPlayer& player = LocalPlayerInfo();
    const auto fights = [](const SessionInfo& info) {
        const auto character =
            info.CharacterValid()
                ? GameProgram().BattleController()->CharacterManager->TryGetCharacterHuman(info.CharacterUID())
                : nullptr;
        return character && !character->Dead();
    };
    // Without companions, all_of is true and the player alone decides. With two companions, one
    // dead is enough to make the party incomplete.
    return fights(player) &&
           std::ranges::all_of(player.AIs(), [&](const auto& companion) { return fights(*companion); });
}

void BattleCharacterScrollItem::OnInit() {
    ZRScrollListItem::OnInit();
    m_subscriptions.Add(Control()->EventClick, [this] {
        if (m_scrollItemsContainer) m_scrollItemsContainer->ItemSelected(*this);
    });
}

void BattleCharacterScrollItem::OnDeInit() {
    // The subscription goes before the pointer, because RefreshCharacterState uses m_character
    // without a check.
    m_characterEvents.Clear();
    m_character = nullptr;
    m_scrollItemsContainer = nullptr;
    ZRScrollListItem::OnDeInit();
}

void BattleCharacterScrollItem::Tick() {
    ZRScrollListItem::Tick();
    // Only a waiting hero gets a countdown, and one that is already showing isn't started again.
    if (!m_character || m_character->State() != DrakarCharacterState::Wait || m_respawnTimer->IsShowing()) return;
    const BattleSessionBase& session = *GameProgram().Session();
    // The time is asked for by account, so it doesn't depend on which hero the item shows.
    const float secondsLeft = session.RespawnController()->GetMinRemainingRespawnTimerTime(session.AccountID());
    constexpr float UpdateInterval = 0.5f;
    if (secondsLeft > 0) m_respawnTimer->SetTimer(secondsLeft, UpdateInterval);
}

void BattleCharacterScrollItem::SetCharacter(DrakarCharacter& character) {
    // The item may have shown another hero before, whose events must no longer refresh it. His
    // selection marks are removed below for the same reason.
    m_characterEvents.Clear();
    m_character = &character;
    m_characterEvents.Add(character.EventStateChanged, [this](DrakarCharacterState) { RefreshCharacterState(); });
    ResetSelection();

    m_name->SetText(TextProvider::GetCharacterName(character.Desc));
    m_type->SetText(TextProvider::Get(character.Type()));
    if (m_abilities) {
        const auto balance = BalanceManager::Instance().GetCharacterBalance(character.Type());
        m_abilities->SetText(TextProvider::Get(balance->Ability1) + ", " + TextProvider::Get(balance->Ability2));
    }
    m_level->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_level"), character.Level()));
    // The colour depends on the hero's level and the player's DrakarLevel; the text and the icon
    // share it.
    const engine::Color color = UIManager::Instance().ColorSettings().GetCharacterLevel(
        character.Level(), GameProgram().Session()->LocalPlayerGameplayInfo().DrakarLevel);
    m_level->SetStyleColor(color);
    if (m_levelIcon) m_levelIcon->Color = color;
    ShowLooks();
    RefreshCharacterState();
}

/// Every second hero of a class has another portrait or, if the icon shows the whole body, faces the other way.
void BattleCharacterScrollItem::ShowLooks() {
    const CharacterViewType type = m_character->Type();
    const std::string face = HeroPortrait(LocalPlayerInfo().AccountID, m_character->DBID(), type);
    if (!m_isFigure) return SetSprite(m_characterIcon, face);
    SetSprite(m_characterIcon, AssetPathProvider::CharacterBigIcon(type));
    // The portrait's path serves as the test: if it is the standard icon of the class, the figure
    // keeps its side; with another portrait, an X scale of -1 mirrors it.
    const float side = face == AssetPathProvider::CharacterIcon(type) ? 1 : -1;
    m_characterIcon->GetObject().SetLocalScale({side, 1, 1});
}

void BattleCharacterScrollItem::RefreshCharacterState() {
    const DrakarCharacterState state = m_character->State();
    SetActive(m_deadIcon, state == DrakarCharacterState::Dead);
    SetActive(m_deadFrame, state == DrakarCharacterState::Dead);
    SetActive(m_inGameIcon, state == DrakarCharacterState::InBattle);
    // Grey marks a waiting hero for whom the party has no free place. The state is tested first,
    // so the party is looked through only for waiting heroes.
    ImageUtils::EnabledDesaturation(*m_characterIcon, state == DrakarCharacterState::Wait && IsPartyComplete());
}

// ---- Selection

void BattleCharacterScrollItem::SetKey(int32_t number) {
    // Shows one key at most: of three keys, number 1 leaves only the second. A number outside the
    // list, such as -1, hides them all.
    for (int32_t i = 0; i < m_keys.Count(); i++) m_keys[i]->SetActive(i == number);
}
void BattleCharacterScrollItem::SetFirstSelection() { SetActive(m_firstSelection, true); }
void BattleCharacterScrollItem::SetSecondSelection() { SetActive(m_secondSelection, true); }
void BattleCharacterScrollItem::ResetSelection() {
    SetActive(m_firstSelection, false);
    SetActive(m_secondSelection, false);
}
void BattleCharacterScrollItem::OnButtonUp(const std::string& buttonName) {
    // Only an item that carries the first selection reacts; one without that mark ignores the
    // button.
    if (buttonName == GamepadAxis::ButtonA && m_firstSelection && m_firstSelection->IsActive())
        m_scrollItemsContainer->SpawnByGamepad(*this);
}
