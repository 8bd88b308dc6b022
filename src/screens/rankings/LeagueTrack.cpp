/*
 * Shows a league with the player's values and a vertical track of marks for its rewards.
 * LeagueBehaviour::SetInfo is the entry: it fills the texts, then ShowTrack derives the distance
 * between marks, adjusts their number and gives each mark its value and its section of the
 * progress bar. A mark looks its reward up in the player's state and claims it on request. The
 * track is rebuilt when the trophies change, while the marks refresh themselves when the league
 * data does. The player's marker uses the same half step as the marks, so both must be computed
 * together.
 */
#include "screens/rankings/LeagueTrack.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "async/TaskFunctions.h"
#include "base/Describe.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/SeasonActions.h"
#include "core/diagnostics/Assert.h"
#include "engine/template/Instantiate.h"
#include "game/data/records/Stacks.h"
#include "screens/rankings/PartyMetascore.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "screens/shared/rewards/EarnedRewards.h"
#include "screens/shared/rewards/RewardLook.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/panels/ShowEither.h"
#include "ui/screens/PanelType.h"
#include "ui/scrollviews/ScrollRectExtensions.h"
#include "ui/touch/Control.h"

using ZR_Client::Utils::StringUtils;
using ZR_Core::ILeagueSettings;
using ZR_Core::LeagueRewardCommandDesc;
using ZR_Core::LeagueSettingsDesc;
using ZR_Core::RewardApplyDesc;

DESCRIBE(LeagueInfo, Base<UIBehaviourBase>, _leagueIcon, _leagueNumbers, _leagueNames, _leagueTrophies,
         _leagueMetascore, _trophiesIcon)
DESCRIBE(LeagueIntermediateRewardBehaviour, Base<UIBehaviourBase>, _valueText, _progressTopParent,
         _progressBottomParent, _currentValueTop, _currentValueBottom, _maxValueTop, _maxValueBottom, m_reached,
         m_usualLook, m_readyLook, _rewardTakenIcon, _rewardImage, _rewardText, _selectedRewardText, _takeRewardButton,
         _takeRewardSound)
DESCRIBE(CurrentLeagueValueBehaviour, Base<UIBehaviourBase>, _text)
DESCRIBE(LeagueBehaviour, Base<UIBehaviourBase>, _leagueInfo, _currentTrophies, _currentMetascore, _bonusesButton,
         _ordinaryColor, _highlightColor, _scrollRect, _infoDummy, _infocContextMenuOpener, _rewardHolder,
         _rewardPrototype, _resetSeasonDummy, _resetTimer, _resetValue, _currentLeagueValueBehaviour, _trophiesIcon)

static std::string Grouped(int32_t number) { return StringUtils::FormatNumberByDigitNumber(number, 3); }
static std::string FormatText(const char* text, const std::string& value) {
    return StringExt::SetMessageArgs(StringExt::Translate(text), value);
}

// ---- League name

void LeagueInfo::SetInfo(const ILeagueSettings& league) {
    SetSprite(_leagueIcon, AssetPathProvider::LeaderLeagueIcon(league.Number));
    for (const auto& label : _leagueNumbers) label->SetText(base::ToText(league.Number));
    std::string name = TextProvider::GetLeagueName(league.Number);
    // Only the player's own league gets the addition to its name.
    if (league.Number == PlayerLeague().LeagueNumber()) name += " " + StringExt::Translate("lbl_is_my_league");
    for (const auto& label : _leagueNames) label->SetText(name);

    // The cast gives null for a league of another type. Such a league has no metascore here and
    // shows its upper limit, where a regular one shows its lower limit.
    const auto* const regular = dynamic_cast<const LeagueSettingsDesc*>(&league);
    _trophiesIcon->SetActive(regular);
    _leagueMetascore->GetObject().SetActive(regular);
    if (!regular)
        return _leagueTrophies->SetText(FormatText("lbl_league_novice_count", Grouped(league.Value.MaxCount)));
    _leagueTrophies->SetText(FormatText("lbl_league_trophies", Grouped(league.Value.MinCount)));
    _leagueMetascore->SetText(FormatText("lbl_league_metascore", Grouped(regular->Metascore.MinCount)));
}

// ---- Mark on the track

void LeagueIntermediateRewardBehaviour::OnInit() {
    m_subscriptions.Add(_takeRewardButton->EventClick,
                        Method<&LeagueIntermediateRewardBehaviour::OnRewardTakeClicked>(this));
    m_subscriptions.Add(PlayerLeague().EventOnRefresh, [this] {
        if (m_league) UpdateInfo(); // a reward was claimed, or the rewards have changed
    });
}

// The index must exist in the current list, because the mark's value is read from the reward.
void LeagueIntermediateRewardBehaviour::SetRewardInfo(const League& league, int32_t rewardIndex, float from, float to) {
    m_league = league;
    m_rewardIndex = rewardIndex;
    UpdateInfo();
    UpdateProgress(Reward()->Value, from, to);
}

void LeagueIntermediateRewardBehaviour::SetEmptyInfo(const League& league, int32_t value, float from, float to) {
    m_league = league;
    // With -1, Reward returns null and CanClaim returns false, so the mark shows only its value
    // and the progress.
    m_rewardIndex = -1;
    UpdateInfo();
    UpdateProgress(value, from, to);
}

/// Looks up the reward each time, because each answer of the host replaces the list.
const LeagueRewardCommandDesc* LeagueIntermediateRewardBehaviour::Reward() const {
    const auto* const rewards = PlayerLeague().LeagueRewards.Find(m_league->Number);
    // Null for an empty mark, and also if a new list is too short for the index. The pointer is
    // for immediate use and must not be kept.
    return rewards && m_rewardIndex >= 0 && m_rewardIndex < rewards->Count() ? &(*rewards)[m_rewardIndex] : nullptr;
}

static bool CanClaim(int32_t league, int32_t rewardIndex) {
    const auto* const rewards = PlayerLeague().LeagueRewards.Find(league);
    // The bounds are checked first, so that CanTakeReward never receives the -1 of an empty mark.
    return rewards && rewardIndex >= 0 && rewardIndex < rewards->Count() &&
           PlayerLeague().CanTakeReward(league, rewardIndex) == LeagueError::NoError;
}

void LeagueIntermediateRewardBehaviour::UpdateInfo() {
    const LeagueRewardCommandDesc* const reward = Reward();
    const bool isReady = CanClaim(m_league->Number, m_rewardIndex);
    // At most one look is active: the ready one for a reward that can be claimed now, the usual
    // one for any other reward, and neither for an empty mark.
    m_usualLook->SetActive(reward && !isReady);
    m_readyLook->SetActive(isReady);
    _rewardImage->GetObject().SetActive(reward);
    _rewardTakenIcon->SetActive(reward && reward->Taken);
    if (!reward) return;
    SetSprite(_rewardImage, "gui/" + RewardLook::Of(*reward->Reward).Picture);
    const std::string name = TextProvider::GetLeagueRewardName(*reward->Reward);
    for (const auto& label : {_rewardText, _selectedRewardText}) label->SetText(name);
}

void LeagueIntermediateRewardBehaviour::UpdateProgress(int32_t value, float from, float to) {
    const float middle = float(value);
    const float currentValue = float(PlayerLeague().GetValue(*m_league)),
                bestValue = float(PlayerLeague().GetMaxValue(*m_league));
    _valueText->SetText(Grouped(value));
    m_reached->SetActive(currentValue >= middle);
    const auto fill = [&](const auto& bar, const auto& current, const auto& highest, float start, float end) {
        // The lowest mark has nothing below it and the highest nothing above it. There the start
        // equals the end, and the return below also avoids a division by zero.
        bar->SetActive(start < end);
        if (!bar->IsActive()) return;
        current->Fill = Mathf::Clamp01((currentValue - start) / (end - start));
        highest->Fill = Mathf::Clamp01((bestValue - start) / (end - start));
    };
    fill(_progressBottomParent, _currentValueBottom, _maxValueBottom, from, middle);
    fill(_progressTopParent, _currentValueTop, _maxValueTop, middle, to);
}

// ---- Collecting the reward

void LeagueIntermediateRewardBehaviour::TakeReward(int32_t leagueNumber, int32_t rewardIndex) {
    // Asked again at this moment, because the state may have changed since the mark was drawn.
    if (!CanClaim(leagueNumber, rewardIndex)) return;
    // A copy, because the list can be replaced while the player is still choosing.
    const ZR_Core::RewardDesc reward = *PlayerLeague().LeagueRewards[leagueNumber][rewardIndex].Reward;
    EarnedRewards::Offer(reward, [=, self = engine::Handle(*this)](std::optional<int32_t> choice) {
        // The mark may have been destroyed by ResizeMarks before the answer arrives, so the
        // callback holds a handle and tests it. The league and index are captured by value and
        // still mean the offered reward if the mark has been given another one.
        if (self && self->Panel()) self->Claim(leagueNumber, rewardIndex, reward, choice);
    });
}

/// Called when the player has confirmed.
void LeagueIntermediateRewardBehaviour::Claim(int32_t leagueNumber, int32_t rewardIndex,
                                              const ZR_Core::RewardDesc& reward, std::optional<int32_t> choice) {
    _takeRewardSound.TryPlay(*this, GetObject());
    const auto take = [=] { return PlayerActions::ClaimTrophyReward(leagueNumber, rewardIndex, choice); };
    // Not awaited, so the claim below starts without waiting for the cards.
    Duskel::Async::Ignore(EarnedRewards::ShowRandomCards({reward}));
    // The earned reward is shown from the result of the claim, not from the offer alone.
    PanelExtentions::DoOnceAsync<RewardApplyDesc>(
        *Panel(), take, [reward](const RewardApplyDesc& applied) { EarnedRewards::Show(reward, applied); });
}

// ---- Player's position

void CurrentLeagueValueBehaviour::SetInfo(const ILeagueSettings& league, float halfStep) {
    // Each league has a marker, but only the one in the player's league is visible.
    const bool isCurrent = league.Number == PlayerLeague().LeagueNumber();
    GetObject().SetActive(isCurrent);
    if (!isCurrent) return;
    const int32_t value = PlayerLeague().GetValue(league);
    _text->SetText(
        FormatText(league.IsNovice() ? "lbl_current_league_battles" : "lbl_current_league_trophies", Grouped(value)));
    // For a league from 100 to 200 with a half step of 10, the value 150 gives (50 + 10) / (20 +
    // 100) = 0.5. A value above the maximum is capped, so 250 stands level with the last mark at
    // 110 / 120.
    const auto [min, max] = league.Value;
    // The first and last mark take up half a step of space beyond the range of the league.
    const float height = (float(std::min(value, max) - min) + halfStep) / (2 * halfStep + float(max) - float(min));
    const auto rectangle = GetObject().Get<engine::Rectangle>();
    rectangle->SetAnchorMin({0, height});
    // Equal anchors tie the marker to a point at that height, without stretching it.
    rectangle->SetAnchorMax({0, height});
}

// ---- League

void LeagueBehaviour::OnInit() {
    m_subscriptions.Add(_bonusesButton->EventClick, Method<&LeagueBehaviour::OnBonusesButtonClick>(this));
    m_subscriptions.Add(PlayerLeague().EventTrophiesChanged, [this] {
        if (m_league) SetInfo(m_league);
    });
}

// The marks were created here and added to the panel, so they are taken out of both.
void LeagueBehaviour::OnDeInit() { ResizeMarks(0); }

void LeagueBehaviour::SetInfo(const League& league) {
    // Stored first, because the methods below read the league from the field.
    m_league = league;
    _leagueInfo->SetInfo(*league);
    RefreshCurrentValues();
    ShowReset();
    _trophiesIcon->SetActive(!league->IsNovice());
    ShowTrack();
}

void LeagueBehaviour::RefreshCurrentValues() {
    const auto* const league = dynamic_cast<const LeagueSettingsDesc*>(m_league.Get());
    // Hidden first, so that each early return below leaves the warning off.
    _infoDummy->SetActive(false);
    if (!league) return;
    const int32_t trophies = PlayerLeague().Trophies(), metascore = PartyMetascore();
    // Players whose heroes are too weak for the next league stop one trophy below it.
    const bool isCloseToNextLeague = trophies >= league->Value.MaxCount - 1 && !league->IsLegendary();
    // In a league from 1000 to 1500 trophies, the upper metascore limit applies from 1499 trophies
    // and the lower one before that. A legendary league uses its lower limit throughout.
    const int32_t needed = isCloseToNextLeague ? league->Metascore.MaxCount : league->Metascore.MinCount;
    const auto show = [this](const auto& label, int32_t value, bool isEnough) {
        label->SetText(Grouped(value));
        label->SetStyleColor(isEnough ? _ordinaryColor : _highlightColor);
    };
    show(_currentTrophies, trophies, trophies >= league->Value.MinCount);
    show(_currentMetascore, metascore, metascore >= needed);
    // The warning concerns the player's own league only, although the values above are shown for
    // the others too.
    if (league->Number != PlayerLeague().LeagueNumber()) return;
    _infoDummy->SetActive(metascore < needed);
    _infocContextMenuOpener->Text() = FormatText("lbl_trophies_warning", Grouped(needed));
}

void LeagueBehaviour::ShowReset() {
    _resetSeasonDummy->SetActive(m_league->IsLegendary());
    if (!m_league->IsLegendary()) return;
    _resetValue->SetText(Grouped(m_league->Value.MinCount));
    _resetTimer->SetFinishTime(PlayerLeague().FinishSeasonTime());
}

/// Returns the distance between marks. Every reward and both ends of the league need a mark.
static int32_t FindMarkStep(const MinMaxCount& range, const BXList<LeagueRewardCommandDesc>& rewards) {
    // Finds the smallest gap between neighbours, from the lower end through the rewards to the
    // upper end. A league from 0 to 500 with rewards at 100, 200 and 400 has gaps of 100, 100, 200
    // and 100, so the step is 100.
    int32_t step = std::numeric_limits<int32_t>::max(), previous = range.MinCount;
    const auto add = [&](int32_t value) {
        // Equal neighbours, such as a reward at the very start of the league, are skipped. A step
        // of 0 would break the division below.
        if (value != previous) step = std::min(step, std::abs(value - previous));
        previous = value;
    };
    for (const LeagueRewardCommandDesc& reward : rewards) add(reward.Value);
    add(range.MaxCount);
    // The smallest gap may not divide the range: with a gap of 30 in a range of 100, the marks
    // would miss one end.
    if ((range.MaxCount - range.MinCount) % step != 0)
        throw BX::Core::AssertionException(
            {}, "The number of trophies in the league should be divided by the distance between the awards");
    return step;
}

void LeagueBehaviour::ShowTrack() {
    const auto* const rewards = PlayerLeague().LeagueRewards.Find(m_league->Number);
    if (!rewards || rewards->empty()) { // not received from the host yet
        ResizeMarks(0);
        return _currentLeagueValueBehaviour->GetObject().SetActive(false);
    }
    const auto [min, max] = m_league->Value;
    const int32_t step = FindMarkStep(m_league->Value, *rewards);
    const float halfStep = float(step) * 0.5f;
    // One more than the number of steps, because both ends have a mark: 0 to 500 in steps of 100
    // needs six.
    ResizeMarks((max - min) / step + 1);
    // The marks run from the maximum downwards, so the rewards are taken from the end of their
    // list. This relies on the list being in ascending order of value.
    int32_t next = rewards->Count() - 1;
    for (int32_t i = 0; i < _rewardsBehaviour.Count(); ++i) {
        const int32_t value = max - step * i;
        // Neighbouring marks meet halfway between their values. At the ends of the league the
        // section is cut off at the limit.
        const float from = std::max(float(value) - halfStep, float(min)),
                    to = std::min(float(value) + halfStep, float(max));
        // The next reward lies further down or none is left, so this mark stays empty and the
        // reward keeps waiting.
        if (next < 0 || (*rewards)[next].Value < value) {
            _rewardsBehaviour[i]->SetEmptyInfo(m_league, value, from, to);
            continue;
        }
        // The check in FindMarkStep doesn't cover this case. Rewards at 20 and 50 in a league from
        // 0 to 100 give a step of 20, which divides the range, but the mark at 40 still finds the
        // reward for 50 waiting.
        if ((*rewards)[next].Value != value) throw base::Exception("Wrong balance!"); // a reward between marks
        _rewardsBehaviour[i]->SetRewardInfo(m_league, next--, from, to);
    }
    _currentLeagueValueBehaviour->SetInfo(*m_league, halfStep);
}

// Keeps existing marks and only adds or removes the difference. It doesn't matter which ones go,
// because ShowTrack fills all that remain.
void LeagueBehaviour::ResizeMarks(int32_t count) {
    while (_rewardsBehaviour.Count() > count) {
        engine::SceneObject& mark = _rewardsBehaviour[0]->GetObject();
        _rewardsBehaviour.RemoveAt(0);
        // The panel must let go of the behaviours while the object still exists, so this comes
        // before the destruction.
        Panel()->TryRemoveBehavioursImmediate(mark);
        engine::DestroyNow(mark);
    }
    while (_rewardsBehaviour.Count() < count) {
        auto& mark = engine::Instantiate(*_rewardPrototype, {.Parent = _rewardHolder});
        // The counterpart of the removal above: the panel has to know the behaviours of a mark
        // created at run time.
        Panel()->AddBehaviours(mark.GetObject());
        _rewardsBehaviour.Add(mark);
    }
}

void LeagueBehaviour::ToPlayerPosition() {
    const auto& marker = _currentLeagueValueBehaviour->GetObject();
    // The marker is inactive if this isn't the player's league or the rewards haven't arrived, and
    // then there is no position to scroll to.
    if (marker.IsActive()) ScrollRectExtensions::ScrollTo(*_scrollRect, *marker.Get<engine::Rectangle>(), 1);
}

void LeagueBehaviour::OnBonusesButtonClick() { VillageOverlayUpperContainer::OpenLeagueBonuses(m_league); }
