/*
 * Finds texts that become outdated while a screen stays open. For each screen, the test opens it,
 * changes resources, items, tasks, trophies and cards in the village, and reads the labels. Then
 * it opens the same screen again and reads them once more. A text that only the first reading has
 * is an old value that the screen has failed to update. The village isn't reset between screens,
 * so the changes add up.
 */
#include "client/village/BattlePassControllerClient.h"
#include "client/village/LeagueControllerClient.h"
#include "protocol/metagame/CardCommands.h"
#include "screens/AllPages.h"
#include "village/cards/CardsHelper.h"
#include "village/tasks/Task.h"

namespace {

/// A player who leaves a screen open while many things happen in the village.
struct OpenScreensTest : AllPages {
    using Texts = std::vector<std::string>;

    void ChangeVillage(const engine::Handle<Panel>& openScreen) {
        VillageControllerClient& village = Village();
        village.ChangeResourceCount(ResourceType::Silver, 1'111, ResourceChangeReason::BattleReward);
        village.ChangeResourceCount(ResourceType::Premium, 7, ResourceChangeReason::BattleReward);
        village.AddBattlePoints(10);
        village.AddVIPPoints(1);
        village.Knorr().SetMaterialsSackCount(village.Knorr().MaterialsSackCount() + 1);
        village.Knorr().SetRunesSackCount(village.Knorr().RunesSackCount() + 1);
        for (const MaterialQuality quality : {MaterialQuality::Trash, MaterialQuality::Ordinary})
            village.InventoryJunk->AddMaterials(MaterialType::Wood, quality, 3);
        village.InventoryJunk->AddRunes(RuneType::Ordinary, 2);
        for (const auto& [id, hero] : village.Arsenal().DrakkarCharacters()) village.Arsenal().AddValor(id, 5);
        for (const auto* tasks : {&PlayerTasks().GeneralTasks(), &PlayerTasks().DailyTasks()})
            for (const auto& [id, task] : *tasks)
                if (task->CurrentScore() + 1 < task->GoalScore()) task->AddScore(1);
        PlayerLeague().HackAddTrophies(3);
        PlayerBattlePass().AddMedals(2, MedalsGainReason::BattleReward);
        const auto& card = *ZR_Core::Managers::BalanceManager::Instance().CardsSettings[0];
        // The card comes as a message from the host, as the client would receive it in the game.
        // The counter goes on from screen to screen, so each card has a new ID, from 70'001 on.
        Host->SendToClient<ZR_MultiplayerCore::CmdAddCardToPlayerDesc>([&](auto& message) {
            message.Cards.Add(CardsHelper::CreateCard(++m_lastCard, card.ID, card.Qualities.begin()->Key));
        });
        for (int frame = 0; frame < 100; ++frame) { // some numbers take a while to count up
            // The screen can close during any of these frames, so the handle is checked each time.
            if (openScreen) openScreen->Tick();
            RunWithHost(1);
        }
    }
    /// Opens the screen again, as a player would see it now.
    Panel& OpenAgain(const std::string& path) {
        HideAll();
        UIManager::VillageHeader.Free(); // Open creates a new one
        // HideAll can leave the screen at `path` open. Opening another one closes it.
        Open("templates/scripts/ui/panels/UIVillageFrontend/" +
             std::string(path.ends_with("/ShipyardPanel") ? "MainVillagePanel" : "ShipyardPanel"));
        Panel& screen = Open(path);
        // Texts of popups would otherwise get into the comparison.
        HidePopups(/*areHidden*/ true);
        RunWithHost(60);
        return screen;
    }
    static Texts ReadTexts(const Panel& screen) {
        Texts texts;
        for (const auto& label : screen.GetObject().GetAllInChildren<ZRText>())
            if (label->IsActiveAndEnabled() && !label->Text().empty()) texts.push_back(label->Text());
        // RemoveTexts needs sorted lists, and the order of labels in the scene doesn't matter for
        // the comparison.
        std::ranges::sort(texts);
        return texts;
    }
    // Both lists must be sorted. Repeated texts are counted: {"5", "5", "7"} without {"5"} leaves
    // {"5", "7"}.
    static Texts RemoveTexts(const Texts& texts, const Texts& others) {
        Texts left;
        std::ranges::set_difference(texts, others, std::back_inserter(left));
        return left;
    }

private:
    int32_t m_lastCard = 70'000;
};

TEST_F(OpenScreensTest, ShowTheCurrentState) {
    for (const std::string& path : AllScreens()) {
        if (path.find("/VillageHeader/") != path.npos || path.find("/VillageOverlayUpperContainer/") != path.npos)
            continue; // these screens count up new values, or show past events
        // A handle and not a reference, because the screen may be gone after the changes.
        const engine::Handle<Panel> screen = OpenAgain(path);
        ChangeVillage(screen);
        if (!screen) continue; // the screen has closed by itself
        // The order matters: the shown texts are read first, as OpenAgain closes the screen. Texts
        // that only the new screen has don't fail the test; they just appear in the message as a
        // hint.
        const Texts shownTexts = ReadTexts(*screen), currentTexts = ReadTexts(OpenAgain(path));
        EXPECT_THAT(RemoveTexts(shownTexts, currentTexts), testing::IsEmpty())
            << path << " should show " << testing::PrintToString(RemoveTexts(currentTexts, shownTexts));
    }
}

}
