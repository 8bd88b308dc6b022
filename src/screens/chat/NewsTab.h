#pragma once

#include "engine/ui/Image.h"
#include "game/data/records/NewsRecords.h"
#include "ui/items/Counters.h"
#include "ui/kit/PieceStates.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/texts/ZRText.h"
#include "ui/toggles/UITabBehaviour.h"

/// A news item.
class NewsScrollItem : public ZRScrollListItem {
public:
    virtual void SetNews(const ZR_Core::NewsLocalizedDesc& news);
    ZR_Core::NewsType Type() const noexcept { return m_type; }
    RECORD(NewsScrollItem)

private:
    engine::Handle<ZRText> m_text;
    engine::Handle<ZRText> m_header; // optional

    ZR_Core::NewsType m_type{};
};

/// The thoughts of the developers. The "rate" button opens the support page, where players can answer.
class PhilosophyScrollItem final : public NewsScrollItem {
public:
    void OnInit() override;
    void SetNews(const ZR_Core::NewsLocalizedDesc& news) override;
    RECORD(PhilosophyScrollItem)

private:
    void Rate();
    void UpdateRateButton();

    engine::Handle<ZRText> m_sign;
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_rateControl;
};

/// A news item with a picture and optionally a button that opens a building or a web page.
class PromotionScrollItem final : public NewsScrollItem {
public:
    void OnInit() override;
    void SetNews(const ZR_Core::NewsLocalizedDesc& news) override;
    RECORD(PromotionScrollItem)

private:
    engine::Handle<engine::Image> m_image;
    engine::Handle<ZRText> m_buttonMoveText;                                        // optional
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_moveButton, m_linkButton; // optional
    std::string m_value;                                                            // the button's target
};

/// Announces when the servers will be down for maintenance.
class MaintenanceScrollItem final : public NewsScrollItem {
public:
    void SetNews(const ZR_Core::NewsLocalizedDesc& news) override;
    void Tick() override;
    RECORD(MaintenanceScrollItem)

private:
    void UpdateTimeLabel();

    engine::Handle<ZRText> _maintenanceTimeLabel;
    float _updateTime = 10; // seconds

    base::DateTime m_start;
    float m_updateTimeLeft = 0;
};

/// All news, grouped by type, the latest first.
class NewsTab final : public UITabBehaviour {
public:
    bool KeepFocusOnReleaseNotes = false; ///< until the screen is hidden

    void OnInit() override;
    /// Scrolls to the release notes.
    void FocusOnReleaseNotes();
    RECORD(NewsTab)

private:
    void OnAppearStart() override;
    void OnHideStart() override;
    void Refill();
    void ViewNews();

    engine::Handle<PieceStates> _states; // shows the list, or why there is none
    engine::Handle<ZRScrollList> _scrollList;
    BXList<ZR_Core::NewsType> _sortingTypes; // other types aren't shown
    base::Ref<engine::SceneObject> _inPlansItemPrototype, _philosophyItemPrototype, _promotionItemPrototype,
        _promotionWithButtonItemPrototype, _releaseNotesItemPrototype, _maintenancePrototype;
    ZR_Client::UI::Common::ViewedBehaviour _viewedBehaviour;
};
