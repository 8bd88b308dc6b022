#pragma once

#include "engine/ui/Image.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/screens/Subpanel.h"
#include "ui/texts/ZRText.h"

/// An option in a list: its description, and either a button that selects it or a mark that it is selected.
class ChoiceItem final : public ZRScrollListItemOf<ChoiceItem> {
public:
    ActionNative<ChoiceItem&> EventChosen;           ///< the player has pressed the select button
    ActionNative<ChoiceItem&> EventDetailsRequested; ///< the player has pressed the details button, if there is one

    int32_t Value = 0; ///< identifies the option

    void OnInit() override;
    /// If the path is empty, the picture stays as it is in the template.
    void SetLook(const std::string& picturePath, const std::string& name, const std::string& description);
    /// `hasMore` shows the details button.
    void SetChosen(bool isChosen, bool canBeChosen = true, bool hasMore = false);
    void SetHighlighted(bool isHighlighted) { m_selection->SetActive(isHighlighted); }
    void SetFirstSelected() override { SetHighlighted(true); }
    void ResetSelection() override { SetHighlighted(false); }
    RECORD(ChoiceItem)

private:
    using Part = engine::Handle<engine::SceneObject>;
    using Button = engine::Handle<BX::Core::Engine::UILegacy::Control>;

    engine::Handle<engine::Image> m_icon;
    engine::Handle<ZRText> m_typeName, m_typeDescription;
    Button m_selectControl, m_moreControl;
    Part m_alreadySelectedDummy, m_selection;
};

/// A page where the player selects one of several options. The list is created when the page is first shown.
class ChoicesSubpanel : public Subpanel {
public:
    void Show() override;
    void Hide() override;
    const BXList<engine::Handle<ChoiceItem>>& Items() const noexcept { return m_items; }
    RECORD(ChoicesSubpanel)

protected:
    void CleanUp() override;

    virtual BXList<int32_t> GetChoices() const = 0;
    virtual void InitItem(ChoiceItem& item) const = 0;
    /// Shows whether the option is selected and which buttons are available.
    virtual void UpdateItem(ChoiceItem& item) const = 0;
    virtual void Choose(int32_t value) = 0;
    virtual void ShowDetails(ChoiceItem& item) {}
    /// Called when the player clicks the row outside of its buttons.
    virtual void OnItemClick(ChoiceItem& item);

    void UpdateItems() const;

private:
    void AddItem(int32_t value);

    engine::Handle<ZRScrollList> m_scrollList;
    std::string m_scrollItemPath;

    BXList<engine::Handle<ChoiceItem>> m_items;
    engine::Handle<ChoiceItem> m_lastSelected; // highlighted
};
