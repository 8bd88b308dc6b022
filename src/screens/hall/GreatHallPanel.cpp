#include "screens/hall/GreatHallPanel.h"

#include "app/sound/SoundManager.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "protocol/metagame/CharacterCommands.h"
#include "ui/boards/UIMessageBoard.h"

DESCRIBE(GreatHallPanel, Base<BuildingPanel>)

void GreatHallPanel::OnInit() {
    BuildingPanel::OnInit();
    m_subscriptions.Add(ZR_MultiplayerCore::CmdBuyCharacterAnswer::EventExecute,
                        [](const auto& answer) { WelcomeHero(ToCharacterType(answer->CharacterInfo.Character.Type)); });
}

/// Some bring their story with them.
void GreatHallPanel::WelcomeHero(CharacterType type) {
    auto& sounds = SoundManager::Instance();
    sounds.PlayAudioClip(SoundLevel::InterfaceLevel, "gh_hire_character", nullptr, false, nullptr);
    sounds.PlayBuySound();
    if (!IsPremium(type) || !HasComics(ToPremiumCharacterType(type))) return;
    const std::string story = TextProvider::GetComicsBundleName(ToComicsBundleType(ToPremiumCharacterType(type)));
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ComicsBundleBought,
                                           {.Args = {story, std::string(TextProvider::GetCharacterName(type))}});
}
