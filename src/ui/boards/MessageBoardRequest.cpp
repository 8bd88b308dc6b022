/*
 * Builds the settings a board is shown with from a table row and the caller's request. The row
 * decides which settings class is created; the common properties are filled in first, and the
 * virtual ReadArguments then takes the class's own values from the front of Args.
 */
#include "ui/boards/MessageBoardRequest.h"

#include "app/texts/StringExt.h"
#include "base/RecordType.h"
#include "logging/Debug.h"

namespace ZR_Client::UI {

static base::Ref<ZRMessageBoardPanelSettings> NewSettings(UIMessageBoardType type, const BoardType& row) {
    const std::string name = row.SettingsClass();
    if (name.empty()) return base::Make<ZRMessageBoardPanelSettings>();
    if (const auto* found = base::RecordType::Find(name))
        return base::Ref<ZRMessageBoardPanelSettings>::Adopt(found->New<ZRMessageBoardPanelSettings>());
    Debug::LogError("The message board " + base::EnumText(type) + " can't be shown without " + name + ".");
    return nullptr;
}

base::Ref<ZRMessageBoardPanelSettings> MessageBoardRequest::MakeSettings(UIMessageBoardType type, const BoardType& row,
                                                                         const Handler<>& hide) {
    auto settings = NewSettings(type, row);
    if (!settings) return nullptr;
    settings->MessageType = type;
    settings->Priority = row.Priority;
    // Only one board with the same subject is shown.
    settings->Subject = base::EnumText(type);
    // The same type with other arguments is a different subject. This has to run before
    // ReadArguments, which removes arguments from the list.
    for (size_t i = 0; i < Args.Count(); ++i) settings->Subject += "\n" + Args.TextAt(i);
    settings->EscapeButtonIndex = row.EscapeButton;
    settings->TitleLocalizationKey = Args.Fill(row.Title);
    settings->Message = StringExt::Translate("MessageBoard_" + base::EnumText(type));
    using enum MessageBoardButtonType;
    constexpr std::array Answers{Yes, No, Cancel};
    // Stops at the first missing text: two texts give Yes and No, and a text after a gap isn't
    // used.
    for (size_t i = 0; i < Answers.size() && row.Buttons[i]; ++i)
        settings->ButtonsSettings.Add({StringExt::Translate(row.Buttons[i]), Answers[i]});

    // The hide handler is a fallback, not an addition: a callback from the caller takes its place,
    // so the one in AskAsync calls HideAnswered itself.
    settings->FirstButtonCallback += FirstButtonCallback ? FirstButtonCallback : hide;
    settings->SecondButtonCallback += SecondButtonCallback ? SecondButtonCallback : hide;
    settings->ThirdButtonCallback += ThirdButtonCallback ? ThirdButtonCallback : hide;
    settings->DefaultCallback = DefaultCallback;
    settings->PanelHideCallback = PanelHideCallback;
    settings->ReadArguments(Args);
    return settings;
}

}
