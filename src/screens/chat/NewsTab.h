#pragma once

#include "engine/ui/Image.h"
#include "game/data/records/NewsRecords.h"
#include "ui/items/Counters.h"
#include "ui/kit/PieceStates.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/texts/ZRText.h"
#include "ui/toggles/UITabBehaviour.h"

/// One of the news.
class NewsScrollItem : public ZRScrollListItem {
public:
    virtual void SetNews(const ZR_Core::NewsLocalizedDesc& news);
    ZR_Core::NewsType Type() const noexcept { return m_type; }
    RECORD(NewsScrollItem)

private:
    engine::Handle<ZRText> m_text;
    engine::Handle<ZRText> m_header; // or none

    ZR_Core::NewsType m_type{};
};

/// What the makers of the game think. The player can tell what he thinks of it.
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

/// With a picture, and maybe a button that leads into a building or into the web.
class PromotionScrollItem final : public NewsScrollItem {
public:
    void OnInit() override;
    void SetNews(const ZR_Core::NewsLocalizedDesc& news) override;
    RECORD(PromotionScrollItem)

private:
    engine::Handle<engine::Image> m_image;
    engine::Handle<ZRText> m_buttonMoveText;                                        // these are there or not
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_moveButton, m_linkButton; // the same
    std::string m_value;                                                            // where the button leads
};

/// When the servers will be gone for a while.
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

/// All news, by their kinds and the latest first.
class NewsTab final : public UITabBehaviour {
public:
    bool KeepFocusOnReleaseNotes = false; ///< until the screen hides

    void OnInit() override;
    /// Scrolls to them.
    void FocusOnReleaseNotes();
    RECORD(NewsTab)

private:
    void OnAppearStart() override;
    void OnHideStart() override;
    void ViewNews();

    engine::Handle<PieceStates> _states; // around the list
    engine::Handle<ZRScrollList> _scrollList;
    BXList<ZR_Core::NewsType> _sortingTypes; // others aren't shown
    base::Ref<engine::SceneObject> _inPlansItemPrototype, _philosophyItemPrototype, _promotionItemPrototype,
        _promotionWithButtonItemPrototype, _releaseNotesItemPrototype, _maintenancePrototype;
    ZR_Client::UI::Common::ViewedBehaviour _viewedBehaviour;
};
