/*
 * Fills the ring, emote and character that a battle pass season can offer. The three are
 * independent: a null pointer from the season hides that reward and its label, so one object can
 * show different seasons in turn.
 */
#include "screens/shared/rewards/SeasonReward.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "game/data/balance/BattlePass.h"
#include "game/data/records/RewardContents.h"

DESCRIBE(BattlePassUniqueRewardBehaviour, Base<LoadableUIBehaviour>, _ringReward, _smileyReward, _characterReward,
         _ringText, _smileyText, _characterText)

static void Write(const engine::Handle<ZRText>& label, bool isShown, const std::string& text) {
    // Labels are optional, so a layout may leave any of them out; the reward objects themselves
    // are used without such a test.
    if (!label) return;
    label->GetObject().SetActive(isShown);
    label->SetText(text);
}
template <class T> static std::string TextOf(const char* key, T type) {
    // The enum text is put in lower case before it joins the key, so translation keys must end in
    // lower case.
    return StringExt::Translate(key + base::ToLower(base::EnumText(type)));
}

void BattlePassUniqueRewardBehaviour::SetInfo(const ZR_Core::BattlePassSeasonBalanceDesc& season) {
    const auto* const ring = season.SeasonRing();
    _ringReward->GetObject().SetActive(ring);
    if (ring) _ringReward->SetInfo(ring->RingType);
    Write(_ringText, ring, ring ? "+ " + std::string(TextProvider::GetVIPRingName(ring->RingType)) : "");

    const auto* const smiley = season.SeasonSmiley();
    _smileyReward->GetObject().SetActive(smiley);
    // Runs even when the season has no emote, before any new one is set.
    _smileyReward->Clean();
    if (smiley) _smileyReward->SetInfo(smiley->SmileyType);
    Write(_smileyText, smiley, smiley ? TextOf("lbl_battle_pass_reward_smiley_", smiley->SmileyType) : "");

    const auto* const hero = season.SeasonCharacter();
    _characterReward->GetObject().SetActive(hero);
    if (hero) SetSprite(_characterReward, AssetPathProvider::CharacterBigIcon(hero->CharacterType));
    Write(_characterText, hero, hero ? TextOf("lbl_battle_pass_reward_character_", hero->CharacterType) : "");
}
