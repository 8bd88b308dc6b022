/*
 * Fills the message boards about leagues and seasons from their settings and from the player's
 * current state. The reward board does more: SetSettings stores the reward and creates its items,
 * and then either the end of an advert or the collect button claims it. The stored reward and the
 * advert flag together decide who claims, so their order of change matters. HideFinish removes the
 * items before the board is used again.
 */
#include "screens/rankings/LeagueBoards.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/Numbers.h"
#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "base/RecordJson.h"
#include "client/battle/session/HostLog.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/RewardActions.h"
#include "engine/template/Instantiate.h"
#include "protocol/metagame/SeasonCommands.h"
#include "screens/rankings/PartyMetascore.h"
#include "screens/shared/HeaderPanel.h"
#include "ui/manager/UIManager.h"
#include "village/trade/AdsController.h"
#include "village/trade/AdvertisementReward.h"

DESCRIBE(LeagueRewardMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, LeagueRewardDesc)
DESCRIBE(LeagueRewardMessageBoard, Base<ZRMessageBoardPanel>, _rewardItemPrototype, _rewardItemRunePrototype,
         m_rootObject, m_leagueIcons, m_leagueNumberText, m_leagueTitleText, m_leagueText, _watchAddButtonDummy,
         OPERATION(OnCollectButtonClicked), OPERATION(OnWatchAddButtonClicked))
DESCRIBE(ZRLeagueChangedMessageBoard, Base<ZRMessageBoardPanel>, _title, _leagueNumber, _leagueIcon)
DESCRIBE(LeagueStartMessageBoard, Base<ZRMessageBoardPanel>, _seasonNumber, _seasonName, _seasonDescription,
         _rewardBehaviour, _place, _resetValue, _resetDummy)
DESCRIBE(LeagueResetMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, Silver)
DESCRIBE(LeagueResetMessageBoard, Base<ZRMessageBoardPanel>, _metascore, _trophies, _silver, _leagueNumber, _leagueName,
         _leagueIcon)

static void Write(const engine::Handle<ZRText>& label, int32_t number) {
    label->SetText(Numbers::FormatGrouped(number));
}

// ---- League reward

void LeagueRewardMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    LeagueRewardDesc = arguments.PopFirst<ZR_Core::LeagueRewardDesc>();
}

void LeagueRewardMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                           const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    m_reward = dynamic_cast<const LeagueRewardMessageBoardSettings&>(settings).LeagueRewardDesc;
    m_isAdViewed = false;
    const int32_t league = m_reward->LeagueNumber;
    // Switches all icons off first, because the board may have shown another league before. The
    // league number is used directly as an index, so the list needs an icon at that position.
    for (const auto& icon : m_leagueIcons) icon->SetActive(false);
    m_leagueIcons[league]->SetActive(true);
    Write(m_leagueNumberText, league);
    m_leagueTitleText->SetText(TextProvider::GetLeagueName(league));
    // The number is padded to two digits, so the key for league 7 ends in 07.
    m_leagueText->SetText(StringExt::Translate(base::Format("lbl_league_message_board_title_{0:00}", league)));
    CreateRewards();
    // Must follow CreateRewards, because it goes through the items created there.
    UpdateExtra();
}

/// Merges equal stacks and sorts them, the best first.
template <class T, class Key, class Add>
static std::vector<T> MergeStacks(const BXList<T>& stacks, Key keyOf, Add add) {
    // Keeps one stack for each key and adds later stacks to it. For example, 2 of A, 5 of B and 3
    // of A become 5 of A and 5 of B. The linear search is enough for short lists.
    std::vector<T> merged;
    for (const T& stack : stacks) {
        const auto same = std::ranges::find(merged, keyOf(stack), keyOf);
        if (same == merged.end())
            merged.push_back(stack);
        else
            add(*same, stack);
    }
    // Sorts by descending key. The keys are unique by now, so no two stacks compete for a place.
    std::ranges::stable_sort(merged, std::ranges::greater(), keyOf);
    return merged;
}

void LeagueRewardMessageBoard::CreateRewards() {
    using ZR_Core::MaterialDesc;
    using ZR_Core::RuneDesc;
    if (m_reward->Silver > 0)
        Create(*_rewardItemPrototype, m_reward->ExtraSilver).SetInfo(ResourceType::Silver, m_reward->Silver);
    // Quality comes first in the pair, so it outweighs the type: quality 3 with type 1 is placed
    // before quality 2 with type 9.
    const auto keyOfMaterial = [](const MaterialDesc& stack) { return std::pair(stack.Quality, stack.Type); };
    const auto addMaterial = [](MaterialDesc& sum, const MaterialDesc& stack) {
        sum.Count += stack.Count;
        sum.ExtraCount += stack.ExtraCount;
    };
    for (const MaterialDesc& material : MergeStacks(m_reward->Materials, keyOfMaterial, addMaterial))
        Create(*_rewardItemPrototype, material.ExtraCount).SetInfo(material);
    const auto keyOfRune = [](const RuneDesc& stack) { return stack.Type; };
    const auto addRune = [](RuneDesc& sum, const RuneDesc& stack) {
        sum.Count += stack.Count;
        // There is no sum if one of them has no extra count.
        sum.ExtraCount =
            sum.ExtraCount && stack.ExtraCount ? std::optional(*sum.ExtraCount + *stack.ExtraCount) : std::nullopt;
    };
    // A rune without an extra count gets 0, because the item takes a plain number.
    for (const RuneDesc& rune : MergeStacks(m_reward->Runes, keyOfRune, addRune))
        Create(*_rewardItemRunePrototype, rune.ExtraCount.value_or(0)).SetInfo(rune);
}

// Creates an item under the root and remembers it for UpdateExtra. The caller sets the content
// with SetInfo, and the display mode follows once all items exist.
UIRewardItemExtra& LeagueRewardMessageBoard::Create(const UIRewardItemExtra& prototype, int32_t extraCount) {
    auto& item = engine::Instantiate(prototype, {.Parent = m_rootObject});
    item.ExtraCount = extraCount;
    item.HideAdditionalBackground();
    m_rewards.Add(item);
    return item;
}

// Read anew on each call, so the items and the button follow the number in the current session.
static bool HasExtraRewards() { return PlayerSession().PlayerDesc.AdsDesc.DailyExtraLeagueRewards > 0; }

void LeagueRewardMessageBoard::UpdateExtra() {
    using enum UIRewardItemExtra::DisplayMode;
    for (const auto& item : m_rewards) {
        // Without extra rewards no extra part is shown. Otherwise it is inactive until the advert
        // has been watched and active afterwards. The mode is set before UpdateCount so that the
        // count is written for the new mode.
        item->ExtraRewardDisplayMode = !HasExtraRewards() ? None : m_isAdViewed ? Active : Inactive;
        item->UpdateCount();
    }
}

void LeagueRewardMessageBoard::Show() {
    ZRMessageBoardPanel::Show();
    _watchAddButtonDummy->SetActive(HasExtraRewards());
}

void LeagueRewardMessageBoard::HideFinish() {
    while (m_rootObject->ChildCount() > 0) engine::DestroyNow(m_rootObject->Child(0));
    // Drops the handles to the destroyed items, so that the next UpdateExtra meets only new ones.
    m_rewards.Clear();
    ZRMessageBoardPanel::HideFinish();
}

void LeagueRewardMessageBoard::LogAdvert(const char* action) const {
    using namespace ZR_Core::Analytics;
    // After collection there is no reward left to describe, for example when an advert ends late.
    if (!m_reward) return;
    HostLog::SendLogEventToHost("modern_advertisement",
                                {{"type", base::EnumText(AnalyticsAdType::League)},
                                 {"details", base::ToJson(AdvertisementRewardDetails(*m_reward))},
                                 {"action", action}});
}

void LeagueRewardMessageBoard::OnWatchAddButtonClicked() {
    LogAdvert("Begin");
    UIManager::ShowAd(Method<&LeagueRewardMessageBoard::OnAdViewed>(this));
}

void LeagueRewardMessageBoard::OnAdViewed() {
    LogAdvert("End");
    // Set first: UpdateExtra reads it to choose the active mode, and OnCollectButtonClicked reads
    // it to avoid a second claim.
    m_isAdViewed = true;
    // Runs before the claim, so HasExtraRewards still sees the number from before it.
    UpdateExtra();
    _watchAddButtonDummy->SetActive(false);
    // Doesn't wait for OnCollectButtonClicked, because the player may close the game first.
    if (m_reward) PlayerActions::ClaimLeagueReward(*m_reward, /*isAdvertViewed*/ true);
}

void LeagueRewardMessageBoard::OnCollectButtonClicked() {
    if (!m_reward) return;
    // Empties m_reward at once, so a second click stops at the check above and an advert that ends
    // later claims nothing. The copy serves the rest of the method.
    const ZR_Core::LeagueRewardDesc reward = *std::exchange(m_reward, {});
    // If the advert was watched, OnAdViewed has already claimed the reward, and only the animation
    // remains.
    if (!m_isAdViewed) PlayerActions::ClaimLeagueReward(reward, /*isAdvertViewed*/ false);

    HeaderPanel* const header = HeaderPanel::Current();
    // The animation needs a header to play in and some silver, plain or extra.
    if (!header || (reward.Silver <= 0 && reward.ExtraSilver <= 0)) return;
    BXDictionary<ResourceAnimationType, HeaderPanel::ObjectHandle> from;
    from.Add(ResourceAnimationType::Silver, _watchAddButtonDummy);
    header->PlayRewardAnimations(from);
}

// ---- New league

void ZRLeagueChangedMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                              const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    // The league is read from the player's state and not from the settings, so the state must
    // already hold the new league when the board opens.
    const int32_t league = PlayerLeague().LeagueNumber();
    _title->SetText(TextProvider::GetLeagueName(league) + "!");
    SetSprite(_leagueIcon, AssetPathProvider::LeaderLeagueIcon(league));
    Write(_leagueNumber, league);
}

// ---- New season

void LeagueStartMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                          const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    const auto& pass = PlayerBattlePass();
    Write(_seasonNumber, pass.SeasonNumber());
    const auto fill = [](const char* text, const std::string& name) {
        return StringExt::SetMessageArgs(StringExt::Translate(text), name);
    };
    _seasonName->SetText(fill("lbl_league_start", TextProvider::GetSeasonName(pass.SeasonID)));
    _seasonDescription->SetText(fill("lbl_league_start_desc", TextProvider::GetSeasonRewardName()));
    _rewardBehaviour->SetInfo(pass.SeasonBalanceDesc());

    // Only players of a legendary league see the part about the reset. For others it is switched
    // off and its labels are not filled.
    const bool isLegend = PlayerLeague().League()->IsLegendary();
    _resetDummy->SetActive(isLegend);
    if (!isLegend) return;
    Write(_place, PlayerSeason().PreviousSeasonPlace);
    // The lower bound of the league's trophy range.
    Write(_resetValue, PlayerLeague().League()->Value.MinCount);
}

// ---- League reset

void LeagueResetMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                          const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    const int32_t league = PlayerLeague().LeagueNumber();
    // Only the silver arrives with the settings, and settings of another type make the cast throw.
    // The other values come from the player's state, so they show whatever league and trophies it
    // holds when the board is set up.
    Write(_silver, dynamic_cast<const LeagueResetMessageBoardSettings&>(settings).Silver);
    Write(_trophies, PlayerLeague().Trophies());
    Write(_leagueNumber, league);
    _leagueName->SetText(TextProvider::GetLeagueName(league));
    SetSprite(_leagueIcon, AssetPathProvider::LeaderLeagueIcon(league));
    Write(_metascore, PartyMetascore());
}
