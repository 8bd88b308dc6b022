/*
 * Lets the player pick one of several values, either by stepping through them with two buttons or
 * from a list of toggles. The settings take their values from the arguments in a fixed order, and
 * SetSettings passes them on to the board. List boards rebuild their toggles in ShowChoices, which
 * calls UpdateToggle to fill each one; a later pick by the player arrives in OnChosen. The emblem
 * board reuses this list for one element at a time and keeps the choices for the others in its own
 * index array.
 */
#include "ui/boards/SelectBoards.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "engine/template/Instantiate.h"
#include "ui/scrollviews/ScrollRectExtensions.h"
#include "ui/texts/ZRText.h"
#include "ui/touch/Control.h"

DESCRIBE(SelectMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, DefaultIndex, Values)
DESCRIBE(SelectWithButtonsMessageBoardSettings, Base<SelectMessageBoardSettings>, RoundValues, MessageByIndex)
DESCRIBE(SelectEmblemMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, CurrentEmblemGuid)
DESCRIBE(SelectMessageBoard, Base<ZRMessageBoardPanel>)
DESCRIBE(SelectWithButtonsMessageBoard, Base<SelectMessageBoard>, _text, _leftButton, _rightButton,
         OPERATION(OnLeftButtonClick), OPERATION(OnRightButtonClick))
DESCRIBE(SelectFromListMessageBoard, Base<SelectMessageBoard>, _prototype, _scroll, _toggleGroup)
DESCRIBE(SelectStringMessageBoard, Base<SelectFromListMessageBoard>)
DESCRIBE(SelectEmblemMessageBoard, Base<SelectFromListMessageBoard>, _clanEmblem, _elementLabel,
         OPERATION(NextElementButtonClick), OPERATION(PreviousElementButtonClick))

void SelectMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    // Arguments are positional: callers pass the index first, then the list. Swapping these two
    // lines would read the wrong types.
    DefaultIndex = arguments.PopFirst<int32_t>();
    Values = arguments.PopFirst<BXList<std::string>>();
}
void SelectWithButtonsMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    // The inherited values come first in the arguments, so the two flags follow the index and the
    // list.
    SelectMessageBoardSettings::ReadArguments(arguments);
    RoundValues = arguments.PopFirst<bool>();
    MessageByIndex = arguments.PopFirst<bool>();
}
void SelectEmblemMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    CurrentEmblemGuid = arguments.PopFirst<base::Guid>();
}

void SelectMessageBoard::SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    // The cast throws std::bad_cast if the settings are of another class, so a board derived from
    // this one needs matching settings.
    Values = dynamic_cast<const SelectMessageBoardSettings&>(settings).Values;
}

// ---- Selection with buttons

void SelectWithButtonsMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                                const MessageBoardArgs& arguments) {
    SelectMessageBoard::SetSettings(settings, arguments);
    const auto& boardSettings = dynamic_cast<const SelectWithButtonsMessageBoardSettings&>(settings);
    RoundValues = boardSettings.RoundValues;
    _messageByIndex = boardSettings.MessageByIndex;
    _titleKey = boardSettings.TitleLocalizationKey;
    // Comes last because Refresh reads Values and all the fields set above.
    Refresh(boardSettings.DefaultIndex);
}

void SelectWithButtonsMessageBoard::Refresh(int32_t index) {
    const int32_t count = Values.Count();
    // Wraps by one round at most, which is enough for steps of one: with 3 values, -1 becomes 2
    // and 3 becomes 0.
    if (RoundValues) index += index < 0 ? count : index >= count ? -count : 0;
    _leftButton->SetButtonState(RoundValues || index > 0);
    _rightButton->SetButtonState(RoundValues || index < count - 1);
    // Without rounding, an index outside the list ends at the nearest value: with 3 values, 7
    // becomes 2 and -1 becomes 0.
    _index = std::max(std::min(index, count - 1), 0);
    _text.SetText(Values[_index]);
    SetMessage(StringExt::Translate(_titleKey + "_msg" + (_messageByIndex ? "_" + std::to_string(_index) : "")));
}

// ---- Selection from a list

void SelectFromListMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                             const MessageBoardArgs& arguments) {
    SelectMessageBoard::SetSettings(settings, arguments);
    ShowChoices(Values.Count(), dynamic_cast<const SelectMessageBoardSettings&>(settings).DefaultIndex);
}

void SelectFromListMessageBoard::ShowChoices(int32_t count, int32_t chosenIndex) {
    // The emblem board calls this again for each element it shows, so the toggles of the previous
    // one have to go first.
    Clear();
    for (int32_t i = 0; i < count; ++i) {
        engine::Toggle& copy = engine::Instantiate(
            *_prototype, {.Parent = _toggleGroup->GetObject(), .Keep = engine::Keep::LocalTransform});
        // The prototype is inactive, and so are its copies until now.
        copy.GetObject().SetActive(true);
        copy.SetGroup(_toggleGroup);
        UpdateToggle(copy, i);
        // The toggle that loses the selection also reports a change, with false; only the newly
        // chosen one counts. The index is captured by value, so each toggle keeps its own.
        copy.EventChanged += [this, i](bool isOn) {
            if (isOn) OnChosen(i);
        };
        _toggles.Add(copy);
        SetUpGamepad(copy);
    }
    // This also covers an empty list, where no index is in range.
    if (chosenIndex < 0 || chosenIndex >= count) return; // no initial selection
    const auto chosen = _toggles[chosenIndex];
    // Raising the event here would call OnChosen although the player hasn't chosen anything.
    chosen->SetCheckedWithoutEvent(true);
    (void)ScrollRectExtensions::ScrollToTarget(_scroll, chosen->GetObject().Get<engine::Rectangle>());
}

void SelectFromListMessageBoard::HideFinish() {
    // From here on Index returns -1, so the choice has to be read before the board has finished
    // hiding.
    Clear();
    SelectMessageBoard::HideFinish();
}

/// Lets gamepads press the toggle.
void SelectFromListMessageBoard::SetUpGamepad(engine::Toggle& toggle) {
    AddBehaviours(toggle.GetObject());
    const auto control = toggle.GetObject().Get<BX::Core::Engine::UILegacy::Control>();
    // Sets the toggle instead of flipping it, so a second press doesn't undo the choice. Unlike
    // the initial selection, this raises the event and so reaches OnChosen.
    control->EventClick += [&toggle] { toggle.SetChecked(true); };
}

void SelectFromListMessageBoard::Clear() {
    // Empties the list before the objects are destroyed, so _toggles holds no handles to them.
    for (const auto& toggle : std::exchange(_toggles, {})) {
        RemoveBehavioursImmediate(toggle->GetObject());
        engine::Destroy(toggle->GetObject());
    }
}

// ShowChoices adds the toggles in order, so a toggle's position is the index of its value. On the
// emblem board this is only the picture of the listed element; SelectedEmblemGuid gives the whole
// choice.
int32_t SelectFromListMessageBoard::Index() const {
    const auto chosen = std::ranges::find_if(_toggles, [](const auto& toggle) { return toggle->IsChecked(); });
    return chosen == _toggles.end() ? -1 : int32_t(chosen - _toggles.begin());
}

void SelectStringMessageBoard::UpdateToggle(engine::Toggle& toggle, int32_t index) {
    toggle.GetObject().GetInChildren<ZRText>()->SetText(Values[index]);
}

// ---- Selection of pictures

void SelectEmblemMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                           const MessageBoardArgs& arguments) {
    // Skips the SetSettings of both classes in between, because they cast to
    // SelectMessageBoardSettings, from which the emblem settings aren't derived. Values therefore
    // isn't set on this board.
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    _clanEmblemSettings = ZR_Client::ClanEmblemSettings::Current();
    const auto& boardSettings = dynamic_cast<const SelectEmblemMessageBoardSettings&>(settings);
    _selectedElementIndexes = ZR_Client::Clans::GuidConverter::GuidToIndexes(boardSettings.CurrentEmblemGuid);
    _clanEmblem->SetEmblem(SelectedEmblemGuid());
    ShowElement(0);
}

void SelectEmblemMessageBoard::ShowElement(int32_t index) {
    const int32_t count = _clanEmblemSettings->ElementsCount();
    // Adding the count first keeps the remainder from being negative: with 5 elements, -1 becomes
    // 4 and 5 becomes 0. Has to be set before ShowChoices, since UpdateToggle reads it.
    _currentElementIndex = (index + count) % count;
    _elementLabel.SetText(StringExt::Translate(_clanEmblemSettings->GetElementNameKey(_currentElementIndex)));
    const int32_t pictureCount = _clanEmblemSettings->GetElementSprites(_currentElementIndex).Count();
    const int32_t chosen = _selectedElementIndexes[_currentElementIndex];
    // Use the first picture if the chosen one doesn't exist.
    ShowChoices(pictureCount, chosen < pictureCount ? chosen : 0);
}

void SelectEmblemMessageBoard::UpdateToggle(engine::Toggle& toggle, int32_t index) {
    toggle.GetObject().Find("picture")->Get<engine::Image>()->Sprite =
        _clanEmblemSettings->GetElementSprites(_currentElementIndex)[index];
}

void SelectEmblemMessageBoard::OnChosen(int32_t index) {
    // Replaces only the listed element's picture; the preview is then rebuilt from the choices for
    // all elements.
    _selectedElementIndexes[_currentElementIndex] = uint16_t(index);
    _clanEmblem->SetEmblem(SelectedEmblemGuid());
}
