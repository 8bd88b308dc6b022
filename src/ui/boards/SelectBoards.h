#pragma once

#include "base/Guid.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Toggle.h"
#include "ui/boards/ClanEmblems.h"
#include "ui/boards/ZRMessageBoardPanel.h"
#include "ui/toggles/UIButtonWithDesaturation.h"

// Boards on which the player picks one of several values. Whoever asks reads it in the callback of the first button:
//
//     if (const auto* board = dynamic_cast<SelectMessageBoard*>(UIMessageBoard::Instance().CurrentMessage().Get()))
//         SetCountry(board->Index());

struct SelectMessageBoardSettings : ZRMessageBoardPanelSettings {
    int32_t DefaultIndex = 0; ///< is chosen at first
    BXList<std::string> Values;
    void TakeFrom(MessageBoardArgs& arguments) override;
    RECORD(SelectMessageBoardSettings)
};

struct SelectWithButtonsMessageBoardSettings : SelectMessageBoardSettings {
    bool RoundValues = false;    ///< behind the last comes the first
    bool MessageByIndex = false; ///< each value has a message of its own
    void TakeFrom(MessageBoardArgs& arguments) override;
    RECORD(SelectWithButtonsMessageBoardSettings)
};

struct SelectEmblemMessageBoardSettings : ZRMessageBoardPanelSettings {
    base::Guid CurrentEmblemGuid; ///< is chosen at first
    void TakeFrom(MessageBoardArgs& arguments) override;
    RECORD(SelectEmblemMessageBoardSettings)
};

class SelectMessageBoard : public ZRMessageBoardPanel {
public:
    BXList<std::string> Values;

    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    /// The place of the value that is chosen.
    virtual int32_t Index() const = 0;
    RECORD(SelectMessageBoard)
};

/// Steps through the values. Its texts are called as its title, with "_msg" behind it.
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
    int32_t Index() const override; ///< -1 when none is chosen
    RECORD(SelectFromListMessageBoard)

protected:
    /// Shows these choices in place of those before.
    void ShowChoices(int32_t count, int32_t chosen);
    /// Makes it show the value.
    virtual void UpdateToggle(engine::Toggle& toggle, int32_t index) = 0;
    virtual void OnChosen(int32_t /*index*/) {}

private:
    void ServeGamepads(engine::Toggle& toggle);
    void Clear();

    engine::Handle<engine::Toggle> _prototype; // is switched off
    engine::Handle<engine::ScrollView> _scroll;
    engine::Handle<engine::ToggleGroup> _toggleGroup; // the copies lie below it
    BXList<engine::Handle<engine::Toggle>> _toggles;
};

class SelectStringMessageBoard final : public SelectFromListMessageBoard {
    void UpdateToggle(engine::Toggle& toggle, int32_t index) override;
    RECORD(SelectStringMessageBoard)
};

/// Puts a clan's emblem together: a list of pictures for each of its elements, and what it looks like.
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
    ZR_Client::Clans::GuidConverter::Indexes _selectedElementIndexes{};
    int32_t _currentElementIndex = 0;
};
