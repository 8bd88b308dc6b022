#pragma once

#include "screens/shared/BuildingPanel.h"
#include "ui/lists/UIScrollList.h"
#include "ui/texts/SpriteText.h"

namespace ZR_Client::UI::Village {

/// Sets several labels at once. If there are fewer texts than labels, the remaining labels stay unchanged. Not used by
/// any template yet.
class TextLabelsBehaviour : public UIBehaviourBase {
public:
    void SetLabels(const BXList<std::string>& texts);
    RECORD(TextLabelsBehaviour)

private:
    BXList<engine::Handle<ZRText>> m_labels;
};

/// A list entry with several labels. If its template extends templates/ui/kit/text_rows, the labels are below each
/// other, and long texts push down the following ones.
class TextLabelsScrollItem : public ZRScrollListItem {
public:
    void SetLabels(const BXList<std::string>& texts);
    RECORD(TextLabelsScrollItem)

private:
    BXList<engine::Handle<ZRText>> m_labels;
};

/// A list entry with a click callback. Not used by any template yet.
class CallbackScrollItem : public ZRScrollListItem {
public:
    void OnInit() override;
    void OnDeInit() override;
    void SetCallback(Handler<> callback) { m_callback = std::move(callback); }
    RECORD(CallbackScrollItem)

private:
    void OnClick() { m_callback.SafeInvoke(); }

    Handler<> m_callback;
};

/// A list of what a building offers. Cleared whenever the building changes. Not used by any template yet.
class UnlockScrollList : public BuildingWidget<UIScrollList> {
public:
    /// Derived classes can override this to fill their list, and have to call it themselves.
    virtual void FillScrollList() {}
    RECORD(UnlockScrollList)

protected:
    void OnBuildingChanged(IBuildingPanel&) override;
};

/// Keeps a group of sprite texts centred, regardless of their length. On a canvas, use an Arrangement instead. Not used
/// by any template yet.
class BoundsGroupAnchor : public UIBehaviourBase {
public:
    void OnInit() override;
    void ExternalUpdateAnchor() { UpdateAnchor(); }
    RECORD(BoundsGroupAnchor)

private:
    void OnAppearStart() override { UpdateAnchor(); }
    void OnTextChanged(SpriteText&) { UpdateAnchor(); }
    void UpdateAnchor();

    engine::Handle<engine::SceneObject> m_center;
    bool m_useY = false;
};

}

using ZR_Client::UI::Village::CallbackScrollItem;
using ZR_Client::UI::Village::TextLabelsScrollItem;
using ZR_Client::UI::Village::UnlockScrollList;
