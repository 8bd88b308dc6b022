#pragma once

#include "screens/shrine/GlyphView.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/texts/ZRText.h"
#include "ui/toggles/UITabBehaviour.h"

namespace ZR_Client::UI::Village {

/// A kind of glyph, and how many the player has.
class ShrineGlyphScrollItem final : public ZRScrollListItemOf<ShrineGlyphScrollItem> {
public:
    void OnInit() override;

    void SetData(CharacterEffectType glyph);
    CharacterEffectType Data() const noexcept { return m_glyph; }
    /// The shrine is high enough.
    bool IsAvailable() const { return Village::IsAvailable(m_glyph); }

    void SetFirstSelected() override { SetChosen(true); }
    void ResetSelection() override { SetChosen(false); }
    void PerformClick() override;
    RECORD(ShrineGlyphScrollItem)

private:
    void SetChosen(bool isChosen);
    void UpdateInfo();

    engine::Handle<GlyphView> m_view;
    engine::Handle<ZRText> _name; // or the shrine that it needs

    CharacterEffectType m_glyph = NoEffect;
    bool m_isChosen = false;
};

/// All kinds of glyphs: those that are used in battle, and those for items.
class ShrineGlyphSelectionView final : public UIBehaviourBase {
public:
    ActionNative<CharacterEffectType> EventGlyphSelected;

    /// Once the panel has its widgets.
    void ShowGlyphs();

    /// None before the first one.
    CharacterEffectType SelectedGlyph() const { return m_selected ? m_selected->Data() : NoEffect; }
    GlyphActivity SelectedActivity() const { return GlyphActivity(m_tabs->SelectedIndex()); }
    /// False when the shrine is too low for it. Its tab is shown all the same.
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
