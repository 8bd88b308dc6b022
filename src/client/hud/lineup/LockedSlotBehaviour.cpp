#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/input/InputController.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "ui/panels/Panel.h"
#include "ui/texts/ZRText.h"

/// Fills the position of the second hero while a new player chooses their only one, and says when they get another.
class LockedSlotBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override {
        const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
        const int64_t battles = GameProgram().Session()->LocalPlayerGameplayInfo().PlayerTotalBattles;
        // Experienced players also have a single slot if a new player is in the battle.
        const bool isClosed = !GameProgram().IsReplay() && LocalPlayerInfo().CharacterSlotCount() < 2 &&
                              balance.ShouldUseSingleCharacterSlot(battles);
        GetObject().SetActive(isClosed && PlayerInput().AISelection()); // only while the player chooses
        if (!isClosed) return;
        m_subscriptions.Add(PlayerInput().EventAISelectionChanged,
                            [this](bool isChoosing) { GetObject().SetActive(isChoosing); });
        const int64_t noviceBattles = balance.LastNoviceLeague->Value.MaxCount;
        m_text->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_second_hero"), noviceBattles - battles));
    }
    RECORD(LockedSlotBehaviour)

private:
    engine::Handle<ZRText> m_text;
};
DESCRIBE(LockedSlotBehaviour, Base<UIBehaviourBase>, m_text)
