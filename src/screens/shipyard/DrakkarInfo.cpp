#include "screens/shipyard/DrakkarInfo.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/SmallBuildings.h"
#include "village/heroes/Arsenal.h"

DESCRIBE(DrakkarInfoBehaviour, Base<UIBehaviourBase>, m_level, m_maxCharacterLevel, m_drakkarImage, m_comingSoonImage)
DESCRIBE(DrakkarInfo, Base<UIBehaviourBase>, m_nextLevelInfo, m_level, m_capacityDesc, m_maxCharacterLevelDesc)
DESCRIBE(HeadInfo, Base<UIBehaviourBase>, m_header, m_description)
DESCRIBE(SquadInfo, Base<UIBehaviourBase>, m_persCount, m_notPumpedCount)

template <class... A> static std::string ShipText(const char* key, const A&... args) {
    return StringExt::SetMessageArgs(StringExt::Translate(key), args...);
}

void DrakkarInfoBehaviour::SetDrakkar(int32_t level) {
    const auto* const ship = Balance().Drakkars.Find(level);
    m_level->GetObject().SetActive(ship);
    if (!ship) {
        m_maxCharacterLevel->SetText(ShipText("lbl_drakkar_max_level_reached"));
        m_drakkarImage->Sprite = m_comingSoonImage;
        return;
    }
    m_level->SetText(ShipText("lbl_level", level));
    m_maxCharacterLevel->SetText(ShipText("lbl_drakkar_max_character_level_full", (*ship)->MaxCharacterLevel));
    SetSprite(m_drakkarImage, AssetPathProvider::DrakkarIcon(level));
}

// ---- Inside the building

ZR_Core::BalanceRecord<ZR_Core::DrakkarHeadBalanceDesc> GetDrakkarHead() {
    const auto& currentHead = Village().Drakkar().CurrentHead();
    return currentHead ? currentHead : FindRecord(Balance().DrakkarHeads, [](const auto& head) {
        return head.Type == DrakkarHeadType::Default;
    });
}

void DrakkarInfo::OnInit() {
    m_subscriptions.Add(Village().Drakkar().EventUpgradeFinished,
                        [this](VillageBuilding&, bool) { UpdateDrakkarInfo(); });
    UpdateDrakkarInfo();
}

void DrakkarInfo::UpdateDrakkarInfo() {
    const int32_t level = Village().Drakkar().Level() + (m_nextLevelInfo ? 1 : 0);
    const auto* const ship = Balance().Drakkars.Find(level);
    GetObject().SetActive(ship);
    if (!ship) return;
    m_level->SetText(ShipText("lbl_level", level));
    // The capacity doesn't depend on the level.
    m_capacityDesc->SetText(ShipText("lbl_drakkar_capacity_desc", Village().Arsenal().DrakkarCharacterSlotsCount()));
    m_maxCharacterLevelDesc->SetText(ShipText("lbl_drakkar_max_character_level", (*ship)->MaxCharacterLevel));
}

void HeadInfo::OnAppearStart() {
    const auto head = GetDrakkarHead();
    GetObject().SetActive(bool(head));
    if (!head) return;
    m_header->SetText(ShipText("lbl_drakkar_head_name", TextProvider::GetDrakkarHeadName(head->Type)));
    m_description->SetText(TextProvider::GetDrakkarHeadFullDescription(*head));
}

void SquadInfo::UpdateSquadInfo() { UpdateSquadInfo(Village().Arsenal().DrakkarCharacters().Values()); }

void SquadInfo::UpdateSquadInfo(const BXList<base::Ref<ZR_Core::CharacterDesc>>& characters) {
    const int32_t placeCount = Village().Arsenal().DrakkarPlacesCount();
    // Characters with dice to throw for a new level.
    const auto notPumpedCount =
        std::ranges::count_if(characters, [](const auto& character) { return IsNotPumpedCharacter(*character); });
    m_persCount->SetText(ShipText("lbl_warriors_count", characters.Count(), placeCount));
    m_notPumpedCount->SetText(ShipText("lbl_leveled_up", int32_t(notPumpedCount), placeCount));
}

bool SquadInfo::IsNotPumpedCharacter(const ZR_Core::CharacterDesc& character) {
    return character.CanIncreaseParamsCount > 0;
}
