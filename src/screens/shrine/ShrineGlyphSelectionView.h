#pragma once

#include "screens/shrine/GlyphView.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/texts/ZRText.h"
#include "ui/toggles/UITabBehaviour.h"

namespace ZR_Client::UI::Village {

/// A glyph, and how many of it the player has.
class ShrineGlyphScrollItem final : public ZRScrollListItemOf<ShrineGlyphScrollItem> {
public:
    void OnInit() override;

    void SetData(CharacterEffectType glyph);
    CharacterEffectType Data() const noexcept { return m_glyph; }
    /// True if the level of the shrine is high enough.
    bool IsAvailable() const { return Village::IsAvailable(m_glyph); }

    void SetFirstSelected() override { SetChosen(true); }
    void ResetSelection() override { SetChosen(false); }
    void PerformClick() override;
    RECORD(ShrineGlyphScrollItem)

private:
    void SetChosen(bool isChosen);
    void UpdateInfo();

    engine::Handle<GlyphView> m_view;
    engine::Handle<ZRText> _name; // m_view's label: the glyph's name, or the shrine level that it requires

    CharacterEffectType m_glyph = NoEffect;
    bool m_isChosen = false;
};

/// All glyphs: active ones for battles, and passive ones for items.
class ShrineGlyphSelectionView final : public UIBehaviourBase {
public:
    ActionNative<CharacterEffectType> EventGlyphSelected;

    /// Called when the panel's widgets are initialised.
    void ShowGlyphs();

    /// NoEffect if nothing is selected yet.
    CharacterEffectType SelectedGlyph() const { return m_selected ? m_selected->Data() : NoEffect; }
    GlyphActivity SelectedActivity() const { return GlyphActivity(m_tabs->SelectedIndex()); }
    /// Returns false if the level of the shrine is too low. The glyph's tab is opened in any case.
    bool ForceSelect(CharacterEffectType glyph);
    void ForceSelectActiveTab() { ShowTab(GlyphActivity::Active); }
    void ForceSelectPassiveTab() { ShowTab(GlyphActivity::Passive); }
    RECORD(ShrineGlyphSelectionView)

private:
    void ShowTab(GlyphActivity activity);
    void UpdateScrollRect();
    void OnGlyphSelected(ShrineGlyphScrollItem& item);

    engine::Handle<ZRScrollList> m_list;
    base::Ref<engine::SceneObject> _scrollItemPrototype;
    engine::Handle<UITabGroupBehaviour> m_tabs; // one for each GlyphActivity

    BXList<engine::Handle<ShrineGlyphScrollItem>> m_items;
    engine::Handle<ShrineGlyphScrollItem> m_selected;
};

}
