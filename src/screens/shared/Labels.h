#pragma once

#include "screens/shared/BuildingPanel.h"
#include "ui/lists/UIScrollList.h"
#include "ui/texts/SpriteText.h"

namespace ZR_Client::UI::Village {

/// Several texts at once, each for its label. Labels without one keep what they say. No template has one yet.
class TextLabelsBehaviour : public UIBehaviourBase {
public:
    void SetLabels(const BXList<std::string>& texts);
    RECORD(TextLabelsBehaviour)

private:
    BXList<engine::Handle<ZRText>> m_labels;
};

/// The same for an entry of a list. Its template lays the labels out below each other, so that long texts push down
/// those that follow: see templates/ui/kit/text_rows.
class TextLabelsScrollItem : public ZRScrollListItem {
public:
    void SetLabels(const BXList<std::string>& texts);
    RECORD(TextLabelsScrollItem)

private:
    BXList<engine::Handle<ZRText>> m_labels;
};

/// An entry that does something when it is clicked.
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

/// What a building offers. It is empty again as soon as there is something new of the building.
class UnlockScrollList : public WidgetOfBuilding<UIScrollList> {
public:
    /// Fills lists that know by themselves what belongs there.
    virtual void FillScrollList() {}
    RECORD(UnlockScrollList)

protected:
    void OnBuildingChanged(IBuildingPanel&) override;
};

/// Keeps a group of sprite texts in the middle of a place, however long they are. On a canvas an Arrangement does that.
/// No template has one yet.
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
