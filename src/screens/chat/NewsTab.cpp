/*
 * Fills the news tab and remembers which news the player has seen. Refill rebuilds the whole list
 * from PlayerNews whenever the tab appears or the news changes: it picks a prototype by news type,
 * and each entry fills itself in SetNews. Opening the tab marks the news as viewed in the
 * settings, and the count of unseen news is based on that list. The entries react to their own
 * buttons, and a maintenance entry counts down in Tick.
 */
#include "screens/chat/NewsTab.h"

#include "app/profile/Profile.h"
#include "app/texts/StringUtils.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/village/NewsModel.h"
#include "client/village/PlayersVillage.h"
#include "engine/resources/Resources.h"
#include "engine/routine/Time.h"
#include "engine/web/Links.h"
#include "logging/AotLog.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shared/SubpanelsContainer.h"
#include "services/support/HTTPUtils.h"
#include "ui/touch/Control.h"
#include "village/session/GameTime.h"

using ZR_Client::Utils::StringUtils;
using ZR_Core::NewsType;
using News = ZR_Core::NewsLocalizedDesc;

DESCRIBE(NewsScrollItem, Base<ZRScrollListItem>, m_text, m_header)
DESCRIBE(PhilosophyScrollItem, Base<NewsScrollItem>, m_sign, m_rateControl)
DESCRIBE(PromotionScrollItem, Base<NewsScrollItem>, m_image, m_buttonMoveText, m_moveButton, m_linkButton)
DESCRIBE(MaintenanceScrollItem, Base<NewsScrollItem>, _maintenanceTimeLabel, _updateTime)
DESCRIBE(NewsTab, Base<UITabBehaviour>, _states, _scrollList, _sortingTypes, _inPlansItemPrototype,
         _philosophyItemPrototype, _promotionItemPrototype, _promotionWithButtonItemPrototype,
         _releaseNotesItemPrototype, _maintenancePrototype, _viewedBehaviour)

static MiscSettings& NewsSettings() { return Profile::Instance().MiscSettings; }

// ---- List

void NewsTab::OnInit() {
    UITabBehaviour::OnInit();
    SubscribeToPanel();
    // Repeats the scrolling once the panel has appeared, if OpenNewsSubpanel asked for it.
    m_subscriptions.Add(Panel()->EventAppearFinish, [this] {
        if (KeepFocusOnReleaseNotes) FocusOnReleaseNotes();
    });
    // The event also comes when the tab is switched off, which must not count as viewing.
    m_subscriptions.Add(EventToggle, [this](UIToggleBehaviour&) {
        if (Toggled()) ViewNews();
    });
}

void NewsTab::OnAppearStart() {
    // Filled before subscribing, since the event only tells of later changes.
    Refill();
    m_shownSubscriptions.Add(PlayerNews().EventNewsUpdated, Method<&NewsTab::Refill>(this));
}

void NewsTab::Refill() {
    _scrollList->Clear();
    // A new news type needs a row here and an entry in _sortingTypes; without the latter its news
    // is never listed.
    const std::pair<NewsType, base::Ref<engine::SceneObject>> prototypes[] = {
        {NewsType::InPlans, _inPlansItemPrototype},
        {NewsType::Philosophy, _philosophyItemPrototype},
        {NewsType::Promotion, _promotionItemPrototype},
        {NewsType::PromotionWithButton, _promotionWithButtonItemPrototype},
        {NewsType::ReleaseNotes, _releaseNotesItemPrototype},
        {NewsType::Maintenance, _maintenancePrototype}};
    auto news = PlayerNews().News();
    // The highest ID comes first within a type, but the order of _sortingTypes goes before that.
    // If Promotion precedes InPlans there, then 9 (InPlans), 7 (Promotion) and 5 (InPlans) are
    // listed as 7, 9, 5.
    std::ranges::stable_sort(news, std::greater(), &News::ID);
    _states->Show(news.empty() ? PieceState::Empty : PieceState::Ready);
    for (const NewsType type : _sortingTypes) {
        const auto* const row = std::ranges::find(prototypes, type, [](const auto& each) { return each.first; });
        // A type without a row or with an unset prototype is skipped, and the remaining types are
        // still listed.
        if (row == std::end(prototypes) || !row->second) {
            BX::Core::Engine::Assert::Throw("Type: \"" + base::EnumText(type) + "\" is not found!"); // only logs
            continue;
        }
        for (const News& item : news)
            if (item.NewsType() == type)
                _scrollList->AddItems<NewsScrollItem>(*row->second, 1,
                                                      [&](NewsScrollItem& entry) { entry.SetNews(item); });
    }
    // Clearing the list lost the position, so a lasting request has to be carried out again.
    if (KeepFocusOnReleaseNotes) FocusOnReleaseNotes();
    // While the tab is open, news that just arrived counts as seen. Otherwise the counter shows
    // how many are not in ViewedNews.
    if (Toggled()) return ViewNews();
    _viewedBehaviour.SetCountNotViewed(PlayerNews().GetNewsCount(/*excludedNewsId*/ NewsSettings().ViewedNews));
}

void NewsTab::OnHideStart() {
    // Ends the request of OpenNewsSubpanel, so the next visit doesn't scroll by itself.
    KeepFocusOnReleaseNotes = false;
    _scrollList->Clear();
}

void NewsTab::ViewNews() {
    // Marks all current news, even entries that were never scrolled into view. This runs at each
    // opening and refill, so the check keeps IDs from piling up in the settings.
    for (const News& item : PlayerNews().News())
        if (!NewsSettings().ViewedNews.Contains(item.ID)) NewsSettings().ViewedNews.Add(item.ID);
    _viewedBehaviour.SetViewed();
}

void NewsTab::FocusOnReleaseNotes() {
    const auto& items = _scrollList->Items();
    // Stops at the first match, which is the release note with the highest ID because of the order
    // in Refill. Without release notes nothing moves.
    for (int32_t i = 0; i < items.Count(); ++i)
        if (items[i]->GetObject().Get<NewsScrollItem>()->Type() == NewsType::ReleaseNotes)
            return _scrollList->ScrollIntoView(*_scrollList->GetItem(i));
}

// ---- News items

void NewsScrollItem::SetNews(const News& news) {
    m_type = news.NewsType();
    m_text->SetText(news.NewsContent->Body);
    // The header is optional in a prototype; entries without one show only the body.
    if (!m_header) return;
    if (const auto* plan = dynamic_cast<const ZR_Core::NewsContentInPlan*>(news.NewsContent.Get()))
        m_header->SetText(plan->Header);
    if (const auto* philosophy = dynamic_cast<const ZR_Core::NewsContentPhilosophy*>(news.NewsContent.Get()))
        m_header->SetText(philosophy->Header);
    // Hides the header object when there is no text for it.
    m_header->GetObject().SetActive(!m_header->Text().empty());
}

void PhilosophyScrollItem::OnInit() {
    NewsScrollItem::OnInit();
    // Rate only records the click and opens the page. The button disappears through the release
    // handler.
    m_subscriptions.Add(m_rateControl->EventClick, Method<&PhilosophyScrollItem::Rate>(this));
    m_subscriptions.Add(m_rateControl->EventRelease, Method<&PhilosophyScrollItem::UpdateRateButton>(this));
}

void PhilosophyScrollItem::SetNews(const News& news) {
    NewsScrollItem::SetNews(news);
    // The cast to a reference throws for any other content, so this prototype may only be paired
    // with news that has philosophy content.
    m_sign->SetText(dynamic_cast<const ZR_Core::NewsContentPhilosophy&>(*news.NewsContent).Sign);
    UpdateRateButton();
}

void PhilosophyScrollItem::Rate() {
    NewsSettings().DidPlayerAlreadyRateUs = true;
    engine::OpenLink(HTTPUtils::SupportUrl()); // where the developers read the players' feedback
}
void PhilosophyScrollItem::UpdateRateButton() {
    // Either answer, kept in the settings, hides the button in every entry that is updated
    // afterwards.
    m_rateControl->GetObject().SetActive(!NewsSettings().DidPlayerAlreadyRateUs &&
                                         !NewsSettings().DidPlayerChooseNoThanks);
}

void PromotionScrollItem::OnInit() {
    NewsScrollItem::OnInit();
    // The class serves promotions with and without buttons, and m_moveButton tells them apart. A
    // prototype that has it must have m_linkButton and m_buttonMoveText too, as these are used
    // unchecked.
    if (!m_moveButton) return;
    m_subscriptions.Add(m_moveButton->EventClick, [this] {
        // m_value is read at the click, so it belongs to the news set last. Parsing relies on
        // SetNews showing this button only for the name of an existing building.
        BuildingPanel::Enter(base::ParseEnum<VillageBuildingType>(m_value), /*then*/ nullptr);
    });
    m_subscriptions.Add(m_linkButton->EventClick, [this] { engine::OpenLink(m_value); });
}

void PromotionScrollItem::SetNews(const News& news) {
    using Buttons = ZR_Core::NewsContentPromotionWithButtons;
    NewsScrollItem::SetNews(news);
    const auto& promotion = dynamic_cast<const ZR_Core::NewsContentPromotion&>(*news.NewsContent);
    m_image->Sprite = engine::Resources::Load<engine::Sprite>(promotion.TextureLink);
    m_image->GetObject().SetActive(bool(m_image->Sprite)); // an older version of the game may not have the picture
    if (!m_moveButton) return;
    // Null for a promotion without buttons; m_value is then empty and both buttons are hidden.
    const auto* const buttons = dynamic_cast<const Buttons*>(&promotion);
    m_value = buttons ? buttons->ActionValue : "";
    const auto isBuilding = [this] {
        const auto buildings = base::EnumValues<VillageBuildingType>();
        return std::ranges::any_of(buildings, [this](auto building) { return base::EnumText(building) == m_value; });
    };
    // An action type this program doesn't know is reported, but the entry stays in the list with
    // both buttons hidden.
    if (buttons && base::EnumName(buttons->Type).empty())
        BX::Core::Engine::Assert::Throw("Unknown news content type " + base::EnumText(buttons->Type));
    // A value with any other scheme, or none, leaves the link button hidden.
    const bool isLink = m_value.starts_with("https://") || m_value.starts_with("http://");
    const bool canMove = buttons && buttons->Type == Buttons::ActionType::Move && isBuilding();
    m_moveButton->GetObject().SetActive(canMove);
    m_linkButton->GetObject().SetActive(buttons && buttons->Type == Buttons::ActionType::Link && isLink);
    // The building's name completes the key, so every building that news can lead to needs its own
    // text.
    if (canMove) m_buttonMoveText->SetText(StringExt::Translate("lbl_newsButton_" + m_value));
}

void MaintenanceScrollItem::SetNews(const News& news) {
    NewsScrollItem::SetNews(news);
    m_start = news.EndTime; // the announcement ends when the maintenance starts
    // Shows the time at once instead of waiting for the first Tick.
    UpdateTimeLabel();
}

void MaintenanceScrollItem::Tick() {
    // With _updateTime at 1 and frames of 0.4, the rest goes 0.6, 0.2, -0.2, and the third frame
    // refreshes the label. The overshoot isn't carried over.
    m_updateTimeLeft -= engine::Time::RealFrameTime();
    if (m_updateTimeLeft <= 0) UpdateTimeLabel();
}

void MaintenanceScrollItem::UpdateTimeLabel() {
    // Restarting the interval here covers calls from both SetNews and Tick.
    m_updateTimeLeft = _updateTime;
    // Turns negative once the start has passed, which is also below a minute, so the label stays
    // at "starting soon". Exactly one minute still shows a duration.
    const base::TimeSpan left = m_start - GameTime();
    _maintenanceTimeLabel->SetText(
        left < std::chrono::minutes(1)
            ? StringExt::Translate("lbl_news_maintenance_starting_soon")
            : StringExt::SetMessageArgs(StringExt::Translate("lbl_news_maintenance_starting_in_time_format"),
                                        StringUtils::Duration(left)));
}
