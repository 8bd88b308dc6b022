/*
 * Writes texts into groups of labels, connects list clicks to callbacks, empties a list when the
 * building changes and recentres groups of texts. Both SetLabels methods share Fill. UpdateAnchor
 * runs when the panel starts to appear and when a text found in OnInit changes.
 */
#include "screens/shared/Labels.h"

#include "base/Describe.h"
#include "ui/measures/UIRendererBoundsHelper.h"

namespace ZR_Client::UI::Village {

DESCRIBE(TextLabelsBehaviour, Base<UIBehaviourBase>, m_labels)
DESCRIBE(TextLabelsScrollItem, Base<ZRScrollListItem>, m_labels)
DESCRIBE(CallbackScrollItem, Base<ZRScrollListItem>)
DESCRIBE(UnlockScrollList, Base<UIScrollList>)
DESCRIBE(BoundsGroupAnchor, Base<UIBehaviourBase>, m_center, m_useY)

/// Throws ArgumentOutOfRangeException if there are more texts than labels.
static void Fill(const BXList<engine::Handle<ZRText>>& labels, const BXList<std::string>& texts) {
    for (int32_t i = 0; i < texts.Count(); ++i) labels[i]->SetText(texts[i]);
}

void TextLabelsBehaviour::SetLabels(const BXList<std::string>& texts) { Fill(m_labels, texts); }

void TextLabelsScrollItem::SetLabels(const BXList<std::string>& texts) {
    Fill(m_labels, texts);
    // New texts can change the item's size, so its list has to update the bounds. Without a
    // UIScrollList as owner, this is skipped.
    if (const auto list = engine::As<UIScrollList>(Owner())) list->UpdateItemsBounds();
}

void CallbackScrollItem::OnInit() {
    ZRScrollListItem::OnInit();
    m_subscriptions.Add(Control()->EventClick, Method<&CallbackScrollItem::OnClick>(this));
}
void CallbackScrollItem::OnDeInit() {
    m_callback = nullptr;
    ZRScrollListItem::OnDeInit();
}

void UnlockScrollList::OnBuildingChanged(IBuildingPanel&) {
    if (!IsEmpty()) Clear();
}

void BoundsGroupAnchor::OnInit() {
    SubscribeToPanel();
    // Includes inactive texts, which may be shown and changed later, although UpdateAnchor
    // measures only active ones.
    for (const auto& text : GetObject().GetAllInChildren<SpriteText>(engine::Inactive::Included))
        m_subscriptions.Add(text->EventTextChanged, Method<&BoundsGroupAnchor::OnTextChanged>(this));
}

void BoundsGroupAnchor::UpdateAnchor() {
    using BX::Core::Engine::UILegacy::UIRendererBoundsHelper;
    // The way from the centre of the visible content to m_center: from 3 to 5 on an axis, the
    // group moves by 2.
    Vector3f offset =
        m_center->Position() - UIRendererBoundsHelper::GetBounds(GetObject(), /*includeInactive*/ false).Center;
    if (!m_useY) offset.Y = 0;
    GetObject().SetPosition(GetObject().Position() + offset);
}

}
