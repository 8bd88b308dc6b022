#pragma once

#include "base/Guid.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Toggle.h"
#include "ui/boards/ClanEmblems.h"
#include "ui/boards/ZRMessageBoardPanel.h"
#include "ui/toggles/UIButtonWithDesaturation.h"

// Message boards on which the player selects one of several values. The callback of the first button reads the choice:
//
//     if (const auto* board = dynamic_cast<SelectMessageBoard*>(UIMessageBoard::Instance().CurrentMessage().Get()))
//         SetCountry(board->Index());

struct SelectMessageBoardSettings : ZRMessageBoardPanelSettings {
    int32_t DefaultIndex = 0; ///< initially selected
    BXList<std::string> Values;
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(SelectMessageBoardSettings)
};

struct SelectWithButtonsMessageBoardSettings : SelectMessageBoardSettings {
    bool RoundValues = false;    ///< continue with the first value after the last one
    bool MessageByIndex = false; ///< show a different message for each value
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(SelectWithButtonsMessageBoardSettings)
};

struct SelectEmblemMessageBoardSettings : ZRMessageBoardPanelSettings {
    base::Guid CurrentEmblemGuid; ///< initially selected
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(SelectEmblemMessageBoardSettings)
};

class SelectMessageBoard : public ZRMessageBoardPanel {
public:
    BXList<std::string> Values;

    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    /// The index of the selected value.
    virtual int32_t Index() const = 0;
    RECORD(SelectMessageBoard)
};

/// Shows one value at a time. The message's localisation key is the title's key with "_msg" appended, or "_msg_0",
/// "_msg_1" and so on if each value has its own message.
class SelectWithButtonsMessageBoard final : public SelectMessageBoard {
public:
    bool RoundValues = false;

    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    int32_t Index() const override { return _index; }
    void OnLeftButtonClick() { Refresh(Index() - 1); }
    void OnRightButtonClick() { Refresh(Index() + 1); }
    RECORD(SelectWithButtonsMessageBoard)

private:
    using UIButtonWithDesaturation = ZR_Client::UI::Common::UIButtonWithDesaturation;
    void Refresh(int32_t index);

    TextAdapter _text;
    engine::Handle<UIButtonWithDesaturation> _leftButton, _rightButton;

    int32_t _index = 0;
    bool _messageByIndex = false;
    std::string _titleKey;
};

/// Shows all values as a list.
class SelectFromListMessageBoard : public SelectMessageBoard {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    void HideFinish() override;
    int32_t Index() const override; ///< -1 if nothing is selected
    RECORD(SelectFromListMessageBoard)

protected:
    /// Replaces the current choices.
    void ShowChoices(int32_t count, int32_t chosenIndex);
    /// Updates the toggle to show the value.
    virtual void UpdateToggle(engine::Toggle& toggle, int32_t index) = 0;
    virtual void OnChosen(int32_t /*index*/) {}

private:
    void SetUpGamepad(engine::Toggle& toggle);
    void Clear();

    engine::Handle<engine::Toggle> _prototype; // inactive
    engine::Handle<engine::ScrollView> _scroll;
    engine::Handle<engine::ToggleGroup> _toggleGroup; // the parent of the copies
    BXList<engine::Handle<engine::Toggle>> _toggles;
};

class SelectStringMessageBoard final : public SelectFromListMessageBoard {
    void UpdateToggle(engine::Toggle& toggle, int32_t index) override;
    RECORD(SelectStringMessageBoard)
};

/// Lets the player design a clan emblem: lists the pictures for one of its elements at a time, and shows a preview.
class SelectEmblemMessageBoard final : public SelectFromListMessageBoard {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    base::Guid SelectedEmblemGuid() const {
        return ZR_Client::Clans::GuidConverter::IndexesToGuid(_selectedElementIndexes);
    }
    void NextElementButtonClick() { ShowElement(_currentElementIndex + 1); }
    void PreviousElementButtonClick() { ShowElement(_currentElementIndex - 1); }
    RECORD(SelectEmblemMessageBoard)

private:
    void ShowElement(int32_t index);
    void UpdateToggle(engine::Toggle& toggle, int32_t index) override;
    void OnChosen(int32_t index) override;

    engine::Handle<ZR_Client::UI::Village::ClanEmblemVisualizer> _clanEmblem;
    TextAdapter _elementLabel;

    base::Ref<ZR_Client::ClanEmblemSettings> _clanEmblemSettings;
    ZR_Client::Clans::GuidConverter::Indexes _selectedElementIndexes{}; // the chosen picture of each element
    int32_t _currentElementIndex = 0;                                   // the element whose pictures are listed
};
