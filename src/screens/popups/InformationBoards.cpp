/*
 * Fills three boards that inform the player: maintenance, news and buildings that aren't
 * available. For the last two, ReadArguments first turns the untyped arguments into fields of the
 * settings, and SetSettings of the board then casts the settings back to that type and displays
 * the fields.
 */
#include "screens/popups/InformationBoards.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "game/data/records/NewsRecords.h"

using ZR_Core::NewsContentMessageBoard;
using ZR_Core::NewsLocalizedDesc;

DESCRIBE(ZRMaintenanceMessageBoard, Base<ZRMessageBoardPanel>, m_socialSceneObjects)
DESCRIBE(ZRNewsMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, BodyText, Title)
DESCRIBE(ZRNewsMessageBoard, Base<ZRMessageBoardPanel>)
DESCRIBE(ZRBuildingUnavailableMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, VillageBuildingType,
         TaskDescription, CompleteTaskToAccess)
DESCRIBE(ZRBuildingUnavailableMessageBoard, Base<ZRMessageBoardPanel>, m_spriteBuildindg)

void ZRMaintenanceMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                            const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    // Set whenever the board is filled, in both directions, so objects hidden earlier appear again
    // once SocialEnable is true.
    for (const auto& object : m_socialSceneObjects) object->SetActive(MainManager::SocialEnable);
}

// ---- News

void ZRNewsMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    // `content` refers to data held by `news`, so `news` stays in a local variable until both
    // strings are copied. Content of another type makes the cast throw.
    const auto news = arguments.PopFirst<NewsLocalizedDesc>();
    const auto& content = dynamic_cast<const NewsContentMessageBoard&>(*news.NewsContent);
    BodyText = content.Body;
    Title = content.Header;
}

void ZRNewsMessageBoard::SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    // Runs after the base class, so this text and title are the ones that remain.
    const auto& boardSettings = dynamic_cast<const ZRNewsMessageBoardSettings&>(settings);
    SetMessage(boardSettings.BodyText);
    SetTitle(boardSettings.Title);
}

// ---- Unavailable buildings

void ZRBuildingUnavailableMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    // The caller must pass the building, the flag and the task's description in this order. The
    // flag has to be read before the message is built, because it selects the text: true gives
    // MessageBoard_CompleteTaskToAccessBuilding.
    VillageBuildingType = arguments.At<::VillageBuildingType>(0);
    CompleteTaskToAccess = arguments.At<bool>(1);
    TaskDescription = arguments.At<std::string>(2);
    Message = StringExt::SetMessageArgs(StringExt::Translate(LabelBuildingTypeToMsgTranslate()),
                                        TextProvider::Get(VillageBuildingType), TaskDescription);
}

void ZRBuildingUnavailableMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                                    const MessageBoardArgs& arguments) {
    const auto& boardSettings = dynamic_cast<const ZRBuildingUnavailableMessageBoardSettings&>(settings);
    SetSprite(m_spriteBuildindg, AssetPathProvider::BuildingUpgradeIcon(boardSettings.VillageBuildingType, 1));
    ZRMessageBoardPanel::SetSettings(settings, arguments);
}

void ZRBuildingUnavailableMessageBoard::HideFinish() {
    // The hidden board keeps no reference to the building's icon. SetSettings assigns a new one
    // the next time.
    m_spriteBuildindg->Sprite = nullptr;
    ZRMessageBoardPanel::HideFinish();
}
